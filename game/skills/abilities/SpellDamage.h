#pragma once
#include "engine/object/Ref.h"
#include "game/util/AttackResult.h"

#include <utility>

class PersistentItem;
namespace Character {
class Character;
}

namespace Skills::Abilities {

// What a spell does in the hands of somebody who casts it with this weapon, or with none, and with what his gear adds to spells.
std::pair<int, int> GetSpellDamageRange(const Engine::Ref<::Character::Character>& character, const PersistentItem* weapon,
    float weaponDamageModifier, ::DamageType damageType);
// The ends of a range raised by a share of other ends, each rounded by itself.
std::pair<int, int> Raised(std::pair<int, int> range, std::pair<int, int> of, float share);

}
