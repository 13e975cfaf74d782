#pragma once
#include "engine/object/Component.h"

// To be built: darkens the edges of the picture.
class VignetteController : public Engine::Component {
public:
    int battleIntensity = 0;  // in percent
    void SetVignetteIntensityOverSeconds(int /*percent*/, float /*seconds*/) {}
    // Each area has its own.
    void SetVignetteIntensityToPlayerArea(float /*seconds*/) {}

    REFLECTED
};
