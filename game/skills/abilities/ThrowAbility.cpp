// Hurls the weapon of one hand. It lies where it fell until it comes back.
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleView.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/BattleAttackState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/LooseWeapon.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/skills/abilities/RunHome.h"
#include "game/util/Formulas.h"
#include "game/util/RigidbodyExtensions.h"

namespace Skills::Abilities::Physical {

using namespace ::Character::StateMachine;
using ::Battles::AttackAnimation, ::Battles::BattleController;
using ::Battles::StatusEffects::AbilityStatusEffects::RecallStatusEffect;
using Who = Engine::Ref<::Character::Character>;

// Its defaults differ from those of ThrowAbility: a modifier of 3 and 6 turns here, 5 and 3 turns
// there.
struct ThrowInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Throw; }
    HeldInHand _hand = HeldInHand::Right;
    float _weaponDamageModifier = 3;
    int _turns = 6;
};

// PerformAbilityRoutine decides whether there is a weapon to throw, Throw plays the flight and the
// hit, and a RecallStatusEffect on the thrower then keeps account of the hand and the turns.
class ThrowAbility : public AttackAbility {
public:
    // The hand is tested first, so GetHandHeld isn't asked about HeldInHand::None.
    bool CanThrowWeapon(const Who& source) const { return _hand != HeldInHand::None && source->GetHandHeld(_hand); }
    // The damage type is left at None here; the attack result and the battle description read it
    // from the weapon itself.
    std::pair<int, int> GetBaseDamageRange(Who character) const override {
        const auto weapon = character->GetHandHeld(_hand);
        return ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(
            character, weapon.Get(), 0, 0, _weaponDamageModifier, ::DamageType::None);
    }
    AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override {
        return Mirrored(_hand == HeldInHand::Right ? _attackAnimation : _leftHandAttackAnimation, InstanceData().Get(), isFlipped);
    }
    ::Util::AttackResult GenerateAttackResultFromInstanceData() const override {
        // Needs a weapon in the hand, since its damage type is read below. PerformAbilityRoutine
        // makes sure of that with CanThrowWeapon before it starts Throw.
        const auto& data = InstanceData();
        const auto weapon = data->Source->GetHandHeld(_hand);
        // Stays open until the method returns, so it covers the roll and also the two calls that
        // build the result.
        const ::Battles::BattleRandom::Scope random;
        const auto [min, max] = GetBaseDamageRange(data->Source);
        // The + 1 lets the upper end itself come up: a range of {10, 20} asks for Range(10, 21).
        const int damage = Engine::Random::Range(min, max + 1);
        auto result = ::Util::Formulas::GetAttackResult(data->Source, data->Target,
            {.SkillID = SkillID(),
                .AbilityType = AbilityType(),
                .Weapon = weapon,
                .BaseDamage = static_cast<float>(damage),
                .DamageType = weapon->GetDamageType()});
        RegularWeaponAttackAbility::AddMechanic(result, data->Source, data->Target, _hand);
        return result;
    }
    Engine::Routine PerformAbilityRoutine() override {
        const Who source = InstanceData()->Source, target = InstanceData()->Target;
        // Both answers are taken before the throw, because the hit may change whether the target
        // is rooted and the recall effect needs the earlier state. Without a weapon the second
        // answer is simply false.
        const bool canThrow = CanThrowWeapon(source), wasTargetRooted = canThrow && target->IsRooted();
        if (canThrow) co_await Throw(source, target);
        else {
            // Without a view there is no notice, but the pause below still takes place.
            if (const auto view = BattleController::View()) view->SetTopLabel(_noWeaponNotification.Get(), true, true, 0);
            co_await Engine::Seconds(_postHitWaitTime);
        }
        // Runs after either branch. The source may be gone after the waits, and a recall already
        // running for this hand is left as it is, so no second one is stacked on it.
        if (source && !RecallStatusEffect::Find(source, _hand))
            source->AddStatusEffect(Engine::MakeShared<RecallStatusEffect>(source, source, _hand, wasTargetRooted, _turns));
    }
    std::string GetDescription(Who, int) const override {
        return Description().Get(static_cast<int>(_hand), _weaponDamageModifier * 100, _turns);
    }
    std::string GetBattleDescription(Who character, int) const override {
        // Must come first: the lines below read the weapon's damage type and need a weapon in the
        // hand.
        if (!CanThrowWeapon(character)) return _noWeaponBattleDescription.Get(_turns);
        const auto type = character->GetHandHeld(_hand)->GetDamageType();
        return BattleDescription().Get(static_cast<int>(_hand), DescribeDamage(character, GetBaseDamageRange(character), type),
            DamageTypeExtensions::GetLocalizedName(type), _turns);
    }

private:
    // Nobody who is held somewhere lets the fight wait for ever.
    static constexpr float LongestWait = 3;

    // The result is rolled before the movement begins, and the same one serves both the dodge or
    // block and the hit. With the defaults the weapon leaves the hand at 0.66 of the animation,
    // the dodge follows 0.2 seconds later and the hit another 0.3 seconds after that.
    Engine::Routine Throw(Who source, Who target) {
        const auto result = GenerateAttackResultFromInstanceData();
        PlayAbilityAudio();
        const auto attack = source->StateMachine()->GetState<Battle::BattleAttackState>(true);
        // Shared by the animation callback and the wait below, so it lives as long as either of
        // them holds it.
        const auto isReleased = std::make_shared<bool>(false);
        const auto moments = std::make_shared<std::vector<Battle::AttackAnimationCallback>>();
        moments->push_back({_normalizedThrowTime, [isReleased] { *isReleased = true; }});
        // The state gets its data before it is entered. The two callbacks are empty because this
        // routine itself triggers the dodge and the hit, timed by the flight.
        attack->SetData(StateDataPool<Battle::BattleAttackStateData>::Get()->SetData(
            source, target, result, GetAttackAnimation(), moments, [] {}, [] {}));
        source->StateMachine()->SetState(attack);
        // The second test ends the wait if the attack state completes without the release callback
        // having run; otherwise the routine would hang here.
        co_await Engine::Until([isReleased, attack] { return *isReleased || attack->HasCompleted; });

        const auto fight = BattleController::Instance;
        // Other puppets have no weapon visual to detach here, so the routine ends after a pause,
        // without flight, dodge or hit. The caller still goes on to the recall effect.
        if (!Engine::RefCast<::Character::HumanoidPuppetController>(source->PuppetController())) {
            co_await Engine::Seconds(_postHitWaitTime);
            co_return;
        }
        // If nothing comes loose, or it has no body, the flight isn't shown, but the timing, the
        // dodge and the hit stay the same.
        const auto loose = DetachWeaponVisual(source, _hand);
        if (const auto body = loose ? loose->Get<Engine::Body>() : Engine::Ref<Engine::Body>())
            ::Util::ExtensionMethods::RigidbodyExtensions::ThrowAtTarget(
                *body, target->GetTransform(::Character::PuppetTransform::Center)->Position(), _flyTime);
        Engine::Sound::PlayAt(_throwSound, loose);
        // The flight time is split in two so that the reaction starts before the impact: 0.4 of
        // 0.5 seconds first, the other 0.6 of it afterwards.
        co_await Engine::Seconds(_normalizedDodgeTime * _flyTime);
        fight->PerformDodgeOrBlockFromAttackResult(source, target, result);
        co_await Engine::Seconds((1 - _normalizedDodgeTime) * _flyTime);
        fight->PerformAttackFromAttackResult(source, target, result);
        // Gives the hit a frame to set the target moving; a body still at rest would end the next
        // wait at once.
        co_await Engine::NextFrame();
        co_await WaitUntilHeLiesStill(target);
        RunBack(source, target);
        co_await Engine::Seconds(_postHitWaitTime);
    }

    // Ends when the velocity is exactly zero, or when the target or his body is gone. These are
    // tested anew after every frame, since either may vanish during the wait.
    Engine::Routine WaitUntilHeLiesStill(Who target) {
        for (float passed = 0; target && target->Rigidbody2D() && target->Rigidbody2D()->Velocity() != Engine::Vector2();
            passed += Engine::Time::Delta()) {
            // After LongestWait he is stopped by force, so that he doesn't go on sliding while he
            // is sent home.
            if (passed >= LongestWait) co_return target->Rigidbody2D()->SetVelocity({});
            co_await Engine::NextFrame();
        }
    }

    // Starts the run without waiting for it, so it may still be under way when Throw has finished
    // its last pause.
    void RunBack(const Who& source, const Who& target) {
        const auto stage = BattleController::Instance->PositionController();
        // A target without health stays where he fell.
        if (!stage || !target || target->Health() == 0) return;
        const Engine::Vector3 home = stage->GetBasePosition(target, true), enemy = stage->GetBasePosition(source, false);
        // Measured in two dimensions, so a difference in depth alone doesn't send him running.
        if ((Engine::Vector2(home) - Engine::Vector2(target->Owner().Position())).Length() <= _runBackDistanceThreshold) return;
        ::Util::CoroutineManager::CoroutineManager::StartRoutine(RunHome(target, home, enemy - home));
    }

    AttackAnimation _leftHandAttackAnimation = AttackAnimation::HammerLeft;
    HeldInHand _hand = HeldInHand::Right;
    // _normalizedThrowTime is a fraction of the animation and _normalizedDodgeTime a fraction of
    // _flyTime, while _flyTime and _postHitWaitTime are seconds.
    float _weaponDamageModifier = 5, _normalizedThrowTime = 0.66f, _flyTime = 0.5f, _normalizedDodgeTime = 0.4f, _postHitWaitTime = 1,
          _runBackDistanceThreshold = 0.1f;
    int _turns = 3;
    Engine::Asset<Engine::SoundEvent> _throwSound;
    Engine::LocalizedString _noWeaponBattleDescription, _noWeaponNotification;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Physical::ThrowAbility, Skills::Abilities::AttackAbility)
    FIELD(_leftHandAttackAnimation)
    FIELD(_hand)
    FIELD(_weaponDamageModifier)
    FIELD(_normalizedThrowTime)
    FIELD(_flyTime)
    FIELD(_normalizedDodgeTime)
    FIELD(_postHitWaitTime)
    FIELD(_runBackDistanceThreshold)
    FIELD(_turns)
    FIELD(_throwSound)
    FIELD(_noWeaponBattleDescription)
    FIELD(_noWeaponNotification)
END
REFLECT(Skills::Abilities::Physical::ThrowInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_hand)
    FIELD(_weaponDamageModifier)
    FIELD(_turns)
END
