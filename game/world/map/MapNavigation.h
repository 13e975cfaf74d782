#pragma once
#include "engine/object/Vector.h"
#include "game/input/PriorityComponent.h"

namespace Map {

// Moves the map under the player's fingers.
class MapNavigation : public ControllerSupport::PriorityComponent {
public:
    virtual void PanCamera(float /*dx*/, float /*dy*/) {}
    virtual void AdjustZoomController(float /*delta*/) {}
    virtual void SmoothPanTo(Engine::Vector3 /*worldPosition*/) {}

    REFLECTED
};

}
