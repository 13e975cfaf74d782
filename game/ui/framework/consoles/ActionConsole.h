#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
}

namespace UI::Cheats {

class ActionEntry;

// A list of actions for developers, some in categories. Any part of the game may register its own. Players' games have no console:
// whatever is registered there is ignored.
class ActionConsole : public Engine::Component {
public:
    using Action = Engine::Callback<void()>;

    static Engine::Ref<ActionConsole> Instance;  // only in a console that a developer keeps
    void InitActionConsole() { Instance = this; }

    // A name that is listed gets the new action; inside a category it keeps the old one.
    static void RegisterAction(const std::string& name, Action action);
    static void RegisterAction(const std::string& category, const std::string& name, Action action);
    static void UnregisterAction(const std::string& name);
    static void UnregisterAction(const std::string& category, const std::string& name);
    static void Open();
    static void Close();

    const std::vector<Engine::Ref<ActionEntry>>& Entries() const { return _actions; }

private:
    Engine::Ref<ActionEntry> Find(const std::string& name) const;
    Engine::Ref<ActionEntry> AddEntry(const std::string& name, Action action);
    void Remove(const Engine::Ref<ActionEntry>& entry);
    void Arrange();
    void RebuildLayout();

    Engine::Asset<Engine::Template> _actionPrefab;
    Engine::Ref<Engine::RectTransform> _actionsGroup;
    Engine::Ref<Engine::Object> _closeButton;
    std::vector<Engine::Ref<ActionEntry>> _actions;

    REFLECTED
};

}
