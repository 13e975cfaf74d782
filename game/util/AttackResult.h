#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

class PersistentItem;
enum class DamageType;
enum class HandHeldMechanicType;
namespace Skills {
enum class SkillID;
}
namespace Skills::Abilities {
// What an ability does; several may hold.
enum class AbilityType { None = 0, Melee = 1, Ranged = 2, Attack = 4, Heal = 8, Buff = 16, Debuff = 32 };
}

namespace Character {

class Character;

// Only direct damage provokes an answer.
enum class DamageSourceType { Unspecified = 0, Direct, Status };

}

namespace Util {

enum class AttackResultType { Hit = 0, Dodged, Blocked };
// How the target's resistance looks beside the damage.
enum class DamageEffectiveness { Neutral = 0, Effective, Ineffective };

// How one attack went. Everyone gets a copy; whoever changes the base damage or makes it critical computes the damage anew.
struct AttackResult {
    ::Skills::SkillID skillId{};
    ::Skills::Abilities::AbilityType abilityType{};
    Engine::Ref<::Character::Character> source, target;
    Engine::Shared<PersistentItem> weapon;
    bool useArmor = false, useResistances = false;
    bool isDodged = false, isBlocked = false, isCrit = false;
    ::Character::DamageSourceType damageSourceType{};
    ::DamageType damageType{};
    float baseDamage = 0;
    int damage = 0;
    DamageEffectiveness damageEffectiveness{};
    // The buildup that the hit adds to its target, without and with resistance, and the weapon damage behind it.
    ::HandHeldMechanicType handHeldMechanicType{};
    float baseHandHeldMechanicBuildup = 0, handHeldMechanicBuildup = 0, handHeldMechanicEffectValue = 0;

    bool IsHit() const { return !isDodged && !isBlocked; }
    Util::AttackResultType AttackResultType() const {
        return isDodged ? Util::AttackResultType::Dodged : isBlocked ? Util::AttackResultType::Blocked : Util::AttackResultType::Hit;
    }
    void RecalculateDamageFromBaseDamage();
};

}
