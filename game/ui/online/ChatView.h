#pragma once
#include "game/ui/framework/View.h"

namespace UI::Chat {

// The chat, beside the world or over the whole screen.
class ChatView : public UI::Views::View {
public:
    void Toggle() { IsOpen() ? Close() : Open(); }

    REFLECTED
};

}
