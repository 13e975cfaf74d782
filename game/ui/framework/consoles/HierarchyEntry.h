/*
 * Declares a tree row that keeps the rows it has made for its object's children, so that folding
 * can destroy them again.
 */
#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

#include <vector>

namespace Engine {
class Toggle;
class UiText;
}

namespace UI::Cheats {

// An object of the running scene, with those below it when it is unfolded.
class HierarchyEntry : public Engine::Component {
public:
    Engine::Ref<Engine::Object> GameObject;

    void SetGameObject(Engine::Ref<Engine::Object> gameObject, const Engine::Asset<Engine::Template>& prototype,
        Engine::Callback<void()> expandCollapseCallback);
    void Expand();
    void Collapse();
    void Toggle();
    void OnToggleValueChanged(bool isActive);
    void UpdateTextColor();
    void InspectGameObject();
    const std::vector<Engine::Ref<HierarchyEntry>>& ChildEntries() const { return _childEntries; }

private:
    Engine::Ref<Engine::Object> _collapsedArrow, _expandedArrow;
    Engine::Ref<Engine::UiText> _text;
    Engine::Ref<Engine::Toggle> _toggle;
    Engine::Ref<Engine::Object> _childrenEntriesParent;
    Engine::Asset<Engine::Template> _prototype;
    // Filled by Expand and emptied by Collapse; holds direct children only, each of which keeps
    // its own list.
    std::vector<Engine::Ref<HierarchyEntry>> _childEntries;
    bool _isExpanded = false;
    // Runs at the end of Expand and Collapse and is passed on to child rows, so a change at any
    // depth reaches the same receiver.
    Engine::Callback<void()> _expandCollapseCallback;

    REFLECTED
};

}
