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
    // On a phone that is held upright, letters would be too small to be read: there they are at least this large.
    float SmallestLettersOn(Vector2 screenSize) const;

protected:
    void OnBuilt() override;

private:
    void FitCanvas();

    Vector2 _referenceResolution{1920, 1080};
    float _smallestLettersUpright = 0;  // in pixels of a screen that is 1080 wide

    REFLECTED
};

}
