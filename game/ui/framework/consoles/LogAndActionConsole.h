#pragma once
#include "engine/object/Component.h"

namespace UI::Cheats {

class ActionConsole;
class LogConsole;

// The developers' overlay: the log, or the actions. In players' games it takes itself away as soon as it exists.
class LogAndActionConsole : public Engine::Component {
public:
    static Engine::Ref<LogAndActionConsole> Instance;
    // A developer's tool, or a test, keeps it: it gets its instance and starts both consoles.
    static bool IsKept;

    void Open();
    void Close();
    void ToggleOpen();
    void ToggleView();
    void OpenLogConsole();
    void OpenActionConsole();

protected:
    void OnCreated() override;

private:
    void Select(const Engine::Component& console);

    Engine::Ref<LogConsole> _logConsole;
    Engine::Ref<ActionConsole> _actionConsole;
    Engine::Ref<Engine::Object> _activeView;

    REFLECTED
};

}
