#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"
#include "game/items/HeldInHand.h"

namespace Character {
class Character;
}

namespace Skills::Abilities {

// Something that a fighter can do in a turn.
class Ability : public Engine::SharedObject {};

// An ability as it will be performed: by whom, on whom, at what price.
struct AbilityData {
    Engine::Ref<::Character::Character> Source, Target;
    ::HeldInHand Hand{};
    int FocusCost = 0, ChargeFocus = 0;
    bool CanDodge = true, CanBlock = true;
    float WeaponDamageFactor = 1;
    bool CanCrit = true, CanTriggerRage = true;
};

// A blow with the weapon of one hand.
class RegularWeaponAttackAbility : public Ability {
public:
    AbilityData GenerateAbilityData(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target,
        ::HeldInHand hand, int focusCost, int chargeFocus, bool canDodge, bool canBlock, float weaponDamageFactor, bool canCrit,
        bool canTriggerRage) const {
        return {source, target, hand, focusCost, chargeFocus, canDodge, canBlock, weaponDamageFactor, canCrit, canTriggerRage};
    }
};

}
