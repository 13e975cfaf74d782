/*
 * Rolls the damage of an attack and plays it as one blow. The routine first makes the whole
 * result, from a range that derived classes supply, then gives it to Strike, which puts the
 * source's state machine into its attack state and waits there. The roll, the animation and Strike
 * all read InstanceData(), so it must be filled before the routine starts.
 */
#include "game/skills/abilities/AttackAbility.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleRandom.h"
#include "game/character/Character.h"
#include "game/character/statemachine/BattleAttackState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/presentation/PuppetController.h"
#include "game/util/Formulas.h"

REFLECT(Skills::Abilities::AttackAbility, Skills::Abilities::Ability)
    FIELD(_attackAnimation)
    FIELD(_damageType)
END

REFLECT(Skills::Abilities::SimpleRandomDamageAttackAbility, Skills::Abilities::AttackAbility)
    FIELD(_minDamage)
    FIELD(_maxDamage)
END

namespace Skills::Abilities {

using ::Battles::AttackAnimation;

::Util::AttackResult AttackAbility::GenerateAttackResultFromInstanceData() const {
    const auto& data = InstanceData();
    // Lives until the return, so the damage roll and the work of GetAttackResult both happen
    // inside it.
    const ::Battles::BattleRandom::Scope random;
    const auto [min, max] = GetBaseDamageRange(data->Source);
    // The + 1 lets max itself come up: a range of 3 to 5 is asked for as Range(3, 6).
    const int damage = Engine::Random::Range(min, max + 1);
    return ::Util::Formulas::GetAttackResult(data->Source, data->Target,
        {.SkillID = SkillID(),
            .AbilityType = AbilityType(),
            .Weapon = nullptr,
            .BaseDamage = static_cast<float>(damage),
            .DamageType = _damageType});
}

AttackAnimation AttackAbility::Mirrored(AttackAnimation animation, const AbilityData* data, std::optional<bool> isFlipped) const {
    const auto puppet = data && data->Source ? data->Source->PuppetController() : Engine::Ref<::Character::PuppetController>();
    // A value given by the caller wins over the puppet's own flip. With neither a value nor a
    // puppet, nothing is mirrored.
    const bool isMirrored = isFlipped.value_or(puppet && puppet->IsFlipped());
    return isMirrored ? ::Battles::AttackAnimationExtensions::GetMirroredAnimation(animation) : animation;
}

AttackAnimation AttackAbility::GetAttackAnimation(std::optional<bool> isFlipped) const {
    return Mirrored(_attackAnimation, InstanceData().Get(), isFlipped);
}

Engine::Routine AttackAbility::PerformAbilityRoutine() {
    PlayAbilityAudio();
    co_await Strike(GenerateAttackResultFromInstanceData(), GetAttackAnimation());
}

Engine::Routine AttackAbility::Strike(::Util::AttackResult result, AttackAnimation animation, Moment moment) {
    using namespace ::Character::StateMachine;
    const auto machine = InstanceData()->Source->StateMachine();
    const auto attack = machine->GetState<Battle::BattleAttackState>(true);
    std::shared_ptr<std::vector<Battle::AttackAnimationCallback>> moments;
    // Without a callback the list stays null; with one it holds that single entry.
    if (moment.Happens) {
        moments = std::make_shared<std::vector<Battle::AttackAnimationCallback>>();
        moments->push_back({moment.NormalizedTime, std::move(moment.Happens)});
    }
    attack->SetData(StateDataPool<Battle::BattleAttackStateData>::Get()->SetData(
        InstanceData()->Source, InstanceData()->Target, std::move(result), animation, std::move(moments)));
    // The data must be set before the state is entered. The wait below is on this same state
    // object.
    machine->SetState(attack);
    co_await attack->YieldInstruction();
}

std::pair<int, int> SimpleRandomDamageAttackAbility::GetBaseDamageRange(Engine::Ref<::Character::Character> character) const {
    return ::Util::Formulas::ModifyDamageRange(character, _damageType, _minDamage, _maxDamage);
}

}
