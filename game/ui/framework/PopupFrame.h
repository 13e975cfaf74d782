#pragma once
#include "engine/ui/UiComponent.h"

namespace UI::Util {

// A popup's page: larger on an upright phone where fingers need it, and never larger than the room around it, so that its cross can always
// be reached.
class PopupFrame : public Engine::UiComponent {
protected:
    void OnEnabled() override;
    void OnFrame() override { Fit(); }

private:
    void Fit();

    float _uprightScale = 1;

    REFLECTED
};

}
