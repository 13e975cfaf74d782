/*
 * Works out the pixels per unit for a screen, and has its canvas fitted again once built or given
 * another resolution.
 */
#include "engine/ui/CanvasScaler.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Canvas.h"

REFLECT(Engine::CanvasScaler, Engine::UiComponent)
    FIELD(_referenceResolution)
    FIELD(_smallestLettersUpright)
END

namespace Engine {

void CanvasScaler::OnBuilt() {
    UiComponent::OnBuilt();
    FitCanvas();
}

void CanvasScaler::SetReferenceResolution(Vector2 resolution) {
    _referenceResolution = resolution;
    FitCanvas();
}

float CanvasScaler::FactorFor(Vector2 screenSize) const {
    if (_referenceResolution.X <= 0 || _referenceResolution.Y <= 0) return 1;
    // The smaller ratio lets the whole area fit: 2560 by 1080 for 1920 by 1080 gives 1. The lower
    // bound keeps divisions by the factor finite.
    return std::max(std::min(screenSize.X / _referenceResolution.X, screenSize.Y / _referenceResolution.Y), 0.001f);
}

float CanvasScaler::SmallestLettersOn(Vector2 screenSize) const {
    // 20 on a screen of 1080 by 1920 at factor 0.5625 are about 35.6 units.
    return screenSize.X < screenSize.Y ? _smallestLettersUpright * screenSize.X / 1080 / FactorFor(screenSize) : 0;
}

void CanvasScaler::FitCanvas() {
    if (const auto canvas = Get<Canvas>()) canvas->FitToScreen();
}

}
