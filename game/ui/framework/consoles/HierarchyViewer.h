#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Template.h"

#include <vector>

namespace Engine {
class RectTransform;
class TextField;
}

namespace UI::Cheats {

class HierarchyEntry;
namespace RuntimeInspector {
class GameObjectInspector;
}

// The running scene as a tree, for developers: the objects of the active scene, or those found by name or by type ("t:door").
// Players' games have none.
class HierarchyViewer : public Engine::Component {
public:
    static Engine::Ref<HierarchyViewer> Instance;
    static bool IsKept;  // by a developer's tool, or a test

    void Open();
    void Close();
    void Toggle();
    void RefreshEntries();
    void ClearSearch();
    // 0: none of the listed objects is active, 1: all are, 2: some.
    int GetAllToggleState() const;
    void ToggleAll();
    void UpdateToggleAll();
    void AddEntry(Engine::Ref<Engine::Object> object);
    void ClearEntries();
    void DelayedRebuildLayout();
    void RebuildLayout();
    Engine::Ref<RuntimeInspector::GameObjectInspector> GameObjectInspector() const { return _gameObjectInspector; }
    const std::vector<Engine::Ref<HierarchyEntry>>& Entries() const { return _entries; }

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine RefreshRoutine();
    static std::vector<Engine::Ref<Engine::Object>> FindByType(const std::string& ending);
    static std::vector<Engine::Ref<Engine::Object>> FindByName(const std::string& part);

    Engine::Ref<Engine::Object> _root, _scroll, _loading;
    Engine::Asset<Engine::Template> _prefab;
    Engine::Ref<Engine::Object> _parent;
    Engine::Ref<Engine::RectTransform> _layoutGroup;
    Engine::Ref<Engine::TextField> _searchField;
    Engine::Ref<Engine::Object> _toggleAllCheckmark, _toggleAllLine;
    Engine::Ref<RuntimeInspector::GameObjectInspector> _gameObjectInspector;
    std::vector<Engine::Ref<HierarchyEntry>> _entries;
    bool _isOpen = false;
    Engine::RoutineHandle _refresh;

    REFLECTED
};

}
