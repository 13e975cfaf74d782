#pragma once
#include "engine/object/Vector.h"
#include "game/skills/abilities/Ability.h"

namespace Engine {
class Template;
}

namespace Skills::Abilities::Physical {

// Vanishes in smoke and strikes from behind, perhaps several times. How often is decided when it is chosen.
class AmbushAbility : public Ability {
public:
    // A puff of smoke, which the world uses, too.
    const Engine::Asset<Engine::Template>& SkillVisual() const { return _skillVisual; }

    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override;
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;
    std::string GetBattleDescription(Engine::Ref<::Character::Character> character, int level) const override;
    Engine::Shared<AbilityData> GenerateAbilityData(Engine::Ref<::Character::Character> source) const override;
    Engine::Routine PerformAbilityRoutine() override;

private:
    using Who = Engine::Ref<::Character::Character>;

    // From smoke to smoke.
    Engine::Routine Vanish(Who source, Who target, Engine::Vector3 from, Engine::Vector3 to, Engine::Vector3 place);
    Engine::Routine LookAt(Who source, Who target);
    void ShowSmoke(const Who& source, const Who& target, Engine::Vector3 place, bool isHeard) const;
    static void TurnTo(const Who& character, const Who& other);

    float _weaponDamageModifier = 1, _chanceToAttackAgain = 0.55f;
    int _maxNumberOfAttacks = 5;
    Engine::Asset<Engine::Template> _skillVisual;
    float _timeToWaitBetweenFirstSmokeAndSecondSmoke = 0, _timeToWaitAfterSecondSmokeToTeleport = 0, _timeAfterTeleportToAttack = 0;

    REFLECTED
};

}
