#pragma once
#include "engine/ui/UiComponent.h"

namespace UI::Util {

// For a page that fills its surroundings, but needs a certain width: where there is less, such as beside the chat on a tablet, all of it is
// drawn smaller.
class LeastWidth : public Engine::UiComponent {
protected:
    void OnEnabled() override;
    void OnRectChanged() override { Fit(); }

private:
    void Fit();

    float _width = 0;

    REFLECTED
};

}
