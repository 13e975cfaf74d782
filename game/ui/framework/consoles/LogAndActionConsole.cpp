/*
 * Shows one of two consoles at a time. OnCreated starts both and makes the action console the
 * current view; the other methods work on _activeView, which must therefore be set before they are
 * called.
 */
#include "game/ui/framework/consoles/LogAndActionConsole.h"

#include "engine/object/Reflect.h"
#include "game/ui/framework/consoles/ActionConsole.h"
#include "game/ui/framework/consoles/LogConsole.h"

REFLECT(UI::Cheats::LogAndActionConsole, Engine::Component)
    FIELD(_logConsole)
    FIELD(_actionConsole)
    OPERATION(Open)
    OPERATION(Close)
    OPERATION(ToggleOpen)
    OPERATION(ToggleView)
    OPERATION(OpenLogConsole)
    OPERATION(OpenActionConsole)
END

namespace UI::Cheats {

Engine::Ref<LogAndActionConsole> LogAndActionConsole::Instance;
bool LogAndActionConsole::IsKept = false;

void LogAndActionConsole::OnCreated() {
    Component::OnCreated();
    // IsKept is read once, at creation, so it has to be set before; otherwise Instance is not
    // assigned and no console is started.
    if (!IsKept) return Owner().Destroy();
    Instance = this;
    if (_logConsole) _logConsole->InitLogConsole();
    if (_actionConsole) _actionConsole->InitActionConsole();
    _activeView = &_actionConsole->Owner();
}

void LogAndActionConsole::Open() { _activeView->SetActive(true); }
void LogAndActionConsole::Close() { _activeView->SetActive(false); }
void LogAndActionConsole::ToggleOpen() { _activeView->SetActive(!_activeView->IsActive()); }

void LogAndActionConsole::Select(const Engine::Component& console) {
    // The old view is hidden before the pointer moves, or it would stay on screen beside the new
    // one.
    Close();
    _activeView = &console.Owner();
    Open();
}

void LogAndActionConsole::ToggleView() {
    if (_activeView == &_logConsole->Owner()) OpenActionConsole();
    else OpenLogConsole();
}
void LogAndActionConsole::OpenLogConsole() { Select(*_logConsole); }
void LogAndActionConsole::OpenActionConsole() { Select(*_actionConsole); }

}
