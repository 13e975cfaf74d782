#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Util {
enum class ScreenChangeType;
}

namespace UI::Chat {

class ChatView;

// Tells the hub when the phone was turned, also while it is closed.
class ChatOrientationHelper : public Engine::Component {
protected:
    void OnStarted() override;

private:
    Engine::Routine UpdateAfterFirstFrame();
    void OnScreenChanged(::Util::ScreenChangeType change);

    Engine::Ref<ChatView> _chatView;

    REFLECTED
};

}
