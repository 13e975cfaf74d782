#pragma once
#include "engine/object/Vector.h"
#include "engine/routine/Ease.h"
#include "game/util/PooledObject.h"

namespace Battles::UI {

// A small sign that flies from a wound to the bar that it fills.
class FloatingBuildup : public ::Util::Pooling::PooledObject {
public:
    FloatingBuildup() { _returnToPoolOnDisable = false; }
    // From a place in its parent to one on the screen.
    void PerformFloatingBuildup(Engine::Vector2 from, Engine::Vector3 to);

private:
    float _tweenTime = 2;
    Engine::Ease _ease = Engine::Ease::InQuad;

    REFLECTED
};

}
