/*
 * The source vanishes in smoke, appears behind his target, strikes one or more times with his
 * right hand and returns the same way. The number of blows is rolled in GenerateAbilityData,
 * before anything is performed, and is kept in AmbushAbilityData as a list of ordinary weapon
 * attacks. PerformAbilityRoutine only plays that list: it takes all positions first, then awaits
 * Vanish, LookAt and each blow in turn, and finally Vanish and LookAt again for the way back.
 * Death in between cancels the remaining blows, but not the return.
 */
#include "game/skills/abilities/AmbushAbility.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/sound/SoundTrigger.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/character/Character.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/IdleLookState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/character/statemachine/TimedIdleLookState.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/skills/passives/InstancePassive.h"

REFLECT(Skills::Abilities::Physical::AmbushAbility, Skills::Abilities::Ability)
    FIELD(_weaponDamageModifier)
    FIELD(_chanceToAttackAgain)
    FIELD(_maxNumberOfAttacks)
    FIELD(_skillVisual)
    FIELD(_timeToWaitBetweenFirstSmokeAndSecondSmoke)
    FIELD(_timeToWaitAfterSecondSmokeToTeleport)
    FIELD(_timeAfterTeleportToAttack)
END

namespace Skills::Abilities::Physical {

using namespace ::Character::StateMachine;
using ::Battles::BattleController;

struct AmbushInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Ambush; }
    float _weaponDamageModifier = 1.25f, _chanceToAttackAgain = 0.7f;
    int _maxNumberOfAttacks = 5;
};

// The blows of one use, in the order in which they are struck.
struct AmbushAbilityData : AbilityData {
    std::vector<Engine::Shared<RegularWeaponAttackAbilityData>> Attacks;
};

::Battles::AttackAnimation AmbushAbility::GetAttackAnimation(std::optional<bool>) const { return {}; }

std::string AmbushAbility::GetDescription(Who, int) const {
    return Description().Get(_weaponDamageModifier * 100, _chanceToAttackAgain * 100, _maxNumberOfAttacks);
}

std::string AmbushAbility::GetBattleDescription(Who character, int) const {
    const auto [damage, type] = DescribeBlow(character, HeldInHand::Right, _weaponDamageModifier);
    return BattleDescription().Get(damage, type, _chanceToAttackAgain * 100, _maxNumberOfAttacks);
}

Engine::Shared<AbilityData> AmbushAbility::GenerateAbilityData(Who source) const {
    const auto data = Engine::MakeShared<AmbushAbilityData>();
    // Fills only the common part: source, target, price and the like. The call names Ability
    // outright, as a virtual call would come back to this method.
    static_cast<AbilityData&>(*data) = *Ability::GenerateAbilityData(source);
    const auto blow = BlowOf(source, HeldInHand::Right);
    // Each one is followed by a roll, the last one too: the fight's luck must not depend on the limit.
    for (bool goesOn = true; goesOn && static_cast<int>(data->Attacks.size()) < _maxNumberOfAttacks;) {
        const bool isFirst = data->Attacks.empty();
        // Only the first blow comes as a surprise and can be neither dodged nor blocked; later
        // ones can. With rolls of yes, yes, no there are three blows. With a limit of 0 the list
        // stays empty and the ability ends at once when performed.
        data->Attacks.push_back(blow->GenerateAbilityData({.Source = source,
            .Target = data->Target,
            .Hand = HeldInHand::Right,
            .WeaponDamageModifier = _weaponDamageModifier,
            .CanDodge = !isFirst,
            .CanBlock = !isFirst,
            .CanTriggerRage = false}));
        goesOn = Passives::RollInFight(_chanceToAttackAgain, "Ambush");
    }
    return data;
}

void AmbushAbility::ShowSmoke(const Who& source, const Who& target, Engine::Vector3 place, bool isHeard) const {
    const auto smoke = ::Skills::SkillVisual::Show(_skillVisual, source, target, place);
    // Both smokes come from one template, so the second has its sound switched off and the pair is
    // heard once. Show may return nothing, hence the check of smoke.
    if (const auto sound = smoke && !isHeard ? smoke->Get<Engine::SoundTrigger>() : Engine::Ref<Engine::SoundTrigger>())
        sound->SetEnabled(false);
}

void AmbushAbility::TurnTo(const Who& character, const Who& other) {
    // The direction leads from the character to the other: from X -3 to X 3 it is 6, to the right.
    character->StateMachine()->SetState<Battle::BattleIdleLookState>(
        StateDataPool<LookDirectionStateData>::Get()->SetData(Engine::Vector2(other->Owner().Position() - character->Owner().Position())),
        true);
}

static bool Lives(const Engine::Ref<::Character::Character>& character) { return character && character->Health() > 0; }

// The source stays where he is until both waits are over. By then smoke covers the place he leaves
// and the one where he appears.
Engine::Routine AmbushAbility::Vanish(Who source, Who target, Engine::Vector3 from, Engine::Vector3 to, Engine::Vector3 place) {
    ShowSmoke(source, target, from, true);
    co_await Engine::Seconds(_timeToWaitBetweenFirstSmokeAndSecondSmoke);
    ShowSmoke(source, target, to, false);
    co_await Engine::Seconds(_timeToWaitAfterSecondSmokeToTeleport);
    source->Owner().SetPosition(place);
}

Engine::Routine AmbushAbility::LookAt(Who source, Who target) {
    if (!target) co_return;
    TurnTo(source, target);  // what he falls back to afterwards
    const auto look = source->StateMachine()->GetState<Battle::TimedBattleIdleLookState>(true);
    // The timed look is also the pause before what follows: the routine goes on only when
    // _timeAfterTeleportToAttack has run out.
    look->SetData(StateDataPool<TimedLookDirectionStateData>::Get()->SetData(
        Engine::Vector2(target->Owner().Position() - source->Owner().Position()), _timeAfterTeleportToAttack));
    source->StateMachine()->SetState(look);
    co_await look->YieldInstruction();
}

Engine::Routine AmbushAbility::PerformAbilityRoutine() {
    const auto data = Engine::SharedCast<AmbushAbilityData>(InstanceData());
    if (!data || data->Attacks.empty()) co_return;
    const Who source = data->Source, target = data->Target;
    // As it was chosen, whatever became of his hands since then.
    const auto blow = RegularWeaponAttackAbility::Find(data->Attacks.front()->SkillID);
    const auto puppet = source->PuppetController();
    // The instance is made only to be asked for its offset. The flip is reversed because behind
    // the target he faces the other way; without a puppet he counts as not flipped, so true is
    // passed. If the blow is not found, the offset is 0.
    const float offset = blow ? blow->GetInstance(data->Attacks.front())->GetAttackPositionOffset(!(puppet && puppet->IsFlipped())) : 0;
    // All places are taken before the first Vanish, since afterwards his own position is no longer
    // the one to return to.
    const Engine::Vector3 origin = source->Owner().Position();
    const Engine::Vector3 originSmoke = source->GetTransform(::Character::PuppetTransform::Center)->Position();
    const Engine::Vector3 behind = BattleController::Instance->PositionController()->GetBackstabAttackPosition(source, target, offset);
    // Keeps the smoke at the same height and distance from him: origin (-3, 0), center (-3, 1) and
    // behind (4, 0) give (4, 1).
    const Engine::Vector3 behindSmoke = behind + (originSmoke - origin);

    PlayAbilityAudio();
    co_await Vanish(source, target, originSmoke, behindSmoke, behind);
    co_await LookAt(source, target);
    bool isFirst = true;
    for (const auto& attack : data->Attacks) {
        // Checked before each blow, as the one before may have killed either of them. The loop
        // then runs on without striking.
        if (blow && Lives(source) && Lives(target)) co_await blow->GetInstance(attack)->PerformAbilityRoutine();
        // The exchange stands first, so isFirst is cleared in the first pass whatever the other
        // conditions say. The target turns round once, and only if more blows are to come.
        if (std::exchange(isFirst, false) && data->Attacks.size() > 1 && Lives(target)) TurnTo(target, source);
    }
    // The places are swapped for the way back, and only origin is where he ends up standing.
    co_await Vanish(source, target, behindSmoke, originSmoke, origin);
    // A target that was struck once has not turned yet, and one that did turn now faces the wrong
    // way, so he turns here in both cases.
    if (Lives(target)) TurnTo(target, source);
    co_await LookAt(source, target);
}

}

// Each of these names must also be registered for AmbushAbility. The limit and the chance are used
// while the data is generated, the damage modifier too, since each attack carries it along.
REFLECT(Skills::Abilities::Physical::AmbushInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_weaponDamageModifier)
    FIELD(_chanceToAttackAgain)
    FIELD(_maxNumberOfAttacks)
END
