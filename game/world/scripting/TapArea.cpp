/*
 * Picks the foremost tap area among the colliders that were touched, and works out the place
 * before it to which somebody is led.
 */
#include "game/world/scripting/TapArea.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(World::TapArea, Engine::Component)
    FIELD(_characterTrigger)
    FIELD(_before)
END

namespace World {

Engine::Ref<TapArea> TapArea::In(std::span<const Engine::Ref<Engine::Collider>> touched) {
    Engine::Ref<TapArea> front;
    for (const auto& collider : touched) {
        const auto area = collider->Get<TapArea>();
        // The lower Y is in front: of areas at 2 and -1, the second wins. At equal heights the one
        // met first stays.
        if (area && (!front || area->Owner().Position().Y < front->Owner().Position().Y)) front = area;
    }
    return front;
}

Engine::Vector2 TapArea::PlaceFor(Engine::Vector2 comingFrom) const {
    const Engine::Vector2 place = Owner().Position();
    // With the area at X 3 and _before.X 0.5, somebody coming from 1 is led to 2.5, and somebody
    // from 5, or from exactly 3, to 3.5.
    return place + Engine::Vector2{comingFrom.X < place.X ? -_before.X : _before.X, _before.Y};
}

}
