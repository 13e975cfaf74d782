#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// Lets designers lay a canvas out for one screen size. On every other screen the whole of that area fits, and the canvas is
// longer on the side where the screen has room to spare.
class CanvasScaler : public UiComponent {
public:
    Vector2 ReferenceResolution() const { return _referenceResolution; }
    void SetReferenceResolution(Vector2 resolution);
    float FactorFor(Vector2 screenSize) const;

protected:
    void OnBuilt() override;

private:
    void FitCanvas();

    Vector2 _referenceResolution{1920, 1080};

    REFLECTED
};

}
