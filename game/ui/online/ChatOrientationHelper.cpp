/*
 * Has ChatView work out its placement anew, once at the end of the first frame and then whenever
 * OnScreenChanged is dispatched. The kind of change is ignored, since UpdateOrientation asks for
 * the screen's shape itself.
 */
#include "game/ui/online/ChatOrientationHelper.h"

#include "engine/object/Reflect.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/online/ChatView.h"

REFLECT(UI::Chat::ChatOrientationHelper, Engine::Component)
    FIELD(_chatView)
END

namespace UI::Chat {

using ::Core::Signals::Signals;

void ChatOrientationHelper::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&ChatOrientationHelper::OnScreenChanged>(this));
    StartRoutine(UpdateAfterFirstFrame());
}

Engine::Routine ChatOrientationHelper::UpdateAfterFirstFrame() {
    co_await Engine::EndOfFrame();
    _chatView->UpdateOrientation();
}

void ChatOrientationHelper::OnScreenChanged(::Util::ScreenChangeType) { _chatView->UpdateOrientation(); }

}
