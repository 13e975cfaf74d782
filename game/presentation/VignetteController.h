#pragma once
#include "engine/object/Component.h"

// Darkens the edges of the picture.
class VignetteController : public Engine::Component {
public:
    REFLECTED
};
