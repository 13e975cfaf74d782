#pragma once
#include "engine/object/Component.h"

#include <span>

class CharacterTrigger;
namespace Engine {
class Collider;
}

namespace World {

// Lies with a collider over the picture of somebody, or of a thing taller than the place from which it is used. Whoever taps there is led
// before it, not behind it; where he stands there already, he does what can be done.
class TapArea : public Engine::Component {
public:
    // Of all that a tap has met, the one in front; none when there is none.
    static Engine::Ref<TapArea> In(std::span<const Engine::Ref<Engine::Collider>> touched);

    const Engine::Ref<CharacterTrigger>& Trigger() const { return _characterTrigger; }
    Engine::Vector2 PlaceFor(Engine::Vector2 comingFrom) const;

private:
    Engine::Ref<CharacterTrigger> _characterTrigger;  // from where it is used
    Engine::Vector2 _before{0, -0.6f};                // where he is led to, if he comes from the east; else mirrored

    REFLECTED
};

}
