#pragma once
#include "engine/object/Object.h"
#include "game/items/HeldInHand.h"

namespace Character {
class Character;
}

namespace Skills::Abilities {

// The weapon leaves the hand, as a thing of its own that falls: the hand is empty from now on, and a Recall brings it back. None, and
// nothing happens, when the hand holds nothing or its owner is no human figure.
Engine::Ref<Engine::Object> DetachWeaponVisual(const Engine::Ref<::Character::Character>& character, HeldInHand hand);

}
