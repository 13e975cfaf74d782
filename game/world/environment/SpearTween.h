#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"

namespace Engine {
class SpriteRenderer;
}

namespace World {

// A spear that thrusts out of the floor each time it is switched on, stays a moment, and goes back.
class SpearTween : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Ref<Engine::SpriteRenderer> _spriteRenderer;
    Engine::Vector3 _fromLocalPosition, _toLocalPosition;
    float _inDuration = 0, _stayDuration = 0, _outDuration = 0;
    Engine::Sequence _sequence;

    REFLECTED
};

}
