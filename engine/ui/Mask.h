#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// Cuts off what lies outside its rectangle, for the eye and for the finger. The rectangle stands upright on the screen.
class Mask : public UiComponent {
public:
    // How far each side is moved inwards, in canvas units; below 0 outwards.
    struct Inset {
        float Left = 0, Bottom = 0, Right = 0, Top = 0;
    };
    const Inset& Insets() const { return _insets; }
    void SetInsets(const Inset& insets) { _insets = insets; }

protected:
    void Narrow(UiContext& context) const override;

private:
    Inset _insets;

    REFLECTED
};

}
