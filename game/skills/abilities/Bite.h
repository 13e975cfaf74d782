/*
 * Declares an attack that brings its own damage range and its own roll, and replaces the single
 * strike of its base with a leap. PerformAbilityRoutine awaits Leap, and Leap calls Connect.
 */
#pragma once
#include "engine/routine/Routine.h"
#include "game/skills/abilities/AttackAbility.h"

namespace Engine {
class Template;
}

namespace Skills::Abilities::Defensive {

// One leap right through the enemy. What he drinks heals him for some turns. Nobody dodges it.
class Bite : public AttackAbility {
public:
    // The bare field, before passives and listeners. What a bite really heals comes from
    // GetHealPercent.
    float HealPercent() const { return _healPercent; }
    float GetWeaponDamageModifier(const Engine::Ref<::Character::Character>& character) const;
    // Each turn, after everything that changes it.
    float GetHealPercent(const Engine::Ref<::Character::Character>& character) const;

    std::pair<int, int> GetBaseDamageRange(Engine::Ref<::Character::Character> character) const override;
    ::Util::AttackResult GenerateAttackResultFromInstanceData() const override;
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;
    std::string GetBattleDescription(Engine::Ref<::Character::Character> character, int level) const override;
    Engine::Routine PerformAbilityRoutine() override;

private:
    using Who = Engine::Ref<::Character::Character>;
    class Flight;

    // Hit, the enemy is dragged along.
    Engine::Routine Leap(Who source, Who target, std::shared_ptr<bool> isDragged);
    // Deals the damage and starts or prolongs the healing, so it may run only once for each leap.
    // True means hit.
    bool Connect(const Who& source, const Who& target);

    float _weaponDamageModifier = 0.5f, _healPercent = 0.05f;
    int _healTurns = 5;
    // All in seconds but the landing offset, which is a distance behind the enemy.
    float _waitTimeAfterSheatheBeforeAttackAnimation = 1, _waitTimeAfterAttackAnimationStartBeforeMovement = 0.5f, _timeToHit = 0.5f,
          _horizontalOffsetLandingPos = 2, _timeToWaitAfterSmokeToTeleport = 0.2f, _timeAfterTeleportBackToToUnsheathe = 0.5f,
          _timeToWaitAfterUnsheathe = 0.6f;
    Engine::Asset<Engine::Template> _smokeParticles;

    REFLECTED
};

}
