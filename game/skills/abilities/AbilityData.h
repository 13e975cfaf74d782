#pragma once
#include "engine/object/Shared.h"
#include "game/items/HeldInHand.h"

#include <vector>

class PersistentItem;
namespace Character {
class Character;
}
namespace Skills {
enum class SkillID;
}

namespace Skills::Abilities {

struct AbilityAudio;

// One use of an ability: by whom, on whom, at what price. Abilities that need to know more have a kind of their own.
struct AbilityData : Engine::SharedObject {
    ::Skills::SkillID SkillID{};
    Engine::Ref<::Character::Character> Source, Target;
    int FocusCost = 0;  // what is really paid
    std::vector<AbilityAudio> AdditionalAudio;
};

// How to strike with what a hand holds.
struct WeaponAttack {
    Engine::Ref<::Character::Character> Source, Target;
    ::HeldInHand Hand{};
    int FocusCost = 0, ChargeFocus = 0;
    float WeaponDamageModifier = 1;
    bool CanDodge = true, CanBlock = true, CanCrit = true, CanTriggerRage = true;
};

struct RegularWeaponAttackAbilityData : AbilityData {
    ::HeldInHand Hand{};
    int ChargeFocus = 0;
    float WeaponDamageModifier = 1;
    bool CanDodge = true, CanBlock = true, CanCrit = true, CanTriggerRage = true;
};

struct ConsumeConsumableAbilityData : AbilityData {
    Engine::Shared<PersistentItem> Consumable;
};

}
