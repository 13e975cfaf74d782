/*
 * Plays an attack movement and lets its consequences happen at the right moments of it. The data
 * object carries the fighters, the result decided beforehand and optional replacements for the
 * usual effects. Enter() looks up the timings and starts the movement; the Update() routine then
 * compares the animator's progress with them every frame, triggering dodge, hit and extra
 * callbacks, and finally completes the state. Flags reset in Enter() keep dodge and hit to one
 * time per run.
 */
#include "game/character/statemachine/BattleAttackState.h"

#include "engine/animate/Animator.h"
#include "engine/animate/AnimatorController.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/presentation/PuppetController.h"
#include "game/util/FloatExtensions.h"

REFLECT(Character::StateMachine::Battle::BattleAttackStateData, Character::StateMachine::StateData)
END
REFLECT(Character::StateMachine::Battle::BattleAttackState, Character::StateMachine::State)
END

namespace Character::StateMachine::Battle {

using ::Battles::BattleController;
using ::Core::Signals::Signals;
using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo;

void BattleAttackStateData::SetData(const StateData& copyFrom) {
    // Data of another type is ignored without a word, and the present values stay.
    if (const auto* other = dynamic_cast<const BattleAttackStateData*>(&copyFrom)) *this = *other;
}

// Fills all fields in one go and returns the object itself, so that the call can be passed
// straight on. The list of moments is shared with the caller, not copied.
Engine::Shared<BattleAttackStateData> BattleAttackStateData::SetData(Engine::Ref<::Character::Character> from,
    Engine::Ref<::Character::Character> at, ::Util::AttackResult result, ::Battles::AttackAnimation movement,
    std::shared_ptr<std::vector<AttackAnimationCallback>> moments, std::function<void()> onDodgeOrBlock, std::function<void()> onAttack) {
    source = from;
    target = at;
    attackResult = std::move(result);
    animation = movement;
    callbacks = std::move(moments);
    overrideOnDodgeOrBlock = std::move(onDodgeOrBlock);
    overrideOnAttack = std::move(onAttack);
    return Engine::SharedFromThis(this);
}

// Gives an empty reference if the character or its puppet is missing, which Update() treats like a
// figure without the movement.
static Engine::Ref<Engine::Animator> AnimatorOf(const Engine::Ref<::Character::Character>& character) {
    const auto puppet = character ? character->PuppetController() : Engine::Ref<PuppetController>();
    return puppet ? puppet->FrontAnimator() : Engine::Ref<Engine::Animator>();
}

void BattleAttackState::Enter() {
    CompletableState::Enter();
    _performedAttack = _performedDodge = _triggeredBleed = false;
    // Remembered so that Update() can let this frame pass. Until then the animator may still
    // report the previous movement, whose different hash would make the blow land at once.
    _enteredFrame = Engine::Time::FrameNumber();
    _stateHash = ::Battles::AttackAnimationExtensions::GetAnimationStateHash(_data->animation);
    const auto animator = AnimatorOf(_data->source);
    const auto fight = BattleController::Instance;
    const auto settings = fight ? fight->AttackAnimationSettings() : Engine::Asset<::Battles::AttackAnimationSettings>();
    const auto controller = animator ? animator->Controller() : Engine::Asset<Engine::AnimatorController>();
    // Without settings the timings keep their default values; the lookup needs no animator, as the
    // controller may be empty.
    const auto timings = settings ? settings->GetTimings(_data->animation, controller) : ::Battles::AttackAnimationTimings();
    _dodgeNormalizedTime = timings.DodgeTime;
    _hitNormalizedTime = timings.HitTime;
    _finishedNormalizedTime = timings.FinishTime;
    if (animator) animator->Play(_stateHash);
}

void BattleAttackState::OnEnable() { _updateRoutine = ::Util::CoroutineManager::CoroutineManager::StartRoutine(Update()); }
void BattleAttackState::OnDisable() { ::Util::CoroutineManager::CoroutineManager::StopRoutine(_updateRoutine); }

// Whoever waits for the end of the blow mustn't wait for ever because of an error in it.
template <class Action>
static void Do(const Action& action) {
    Engine::Guard(action, [] { return "BattleAttackState"; });
}

Engine::Routine BattleAttackState::Update() {
    constexpr double BreathAfterBleed = 1.5;
    // The figure begins to move in the next frame.
    while (Engine::Time::FrameNumber() == _enteredFrame) co_await Engine::NextFrame();
    // Each pass looks at one frame. The checks run in the order dodge, hit, callbacks, end, so a
    // slow frame skips nothing: if progress jumps from 0.2 to 1.0 with times of 0.3, 0.5 and 0.9,
    // dodge and hit both happen in this pass, in that order, before the loop ends.
    for (bool isOver = false; !isOver;) {
        // Fetched anew every frame, as the puppet or its animator may be gone or replaced by now.
        const auto animator = AnimatorOf(_data->source);
        const auto state = animator ? animator->CurrentState() : Engine::Animator::State();
        if (animator && state.Hash == _stateHash) {
            const auto hasPassed = [&state](float time) { return ApproximatelyGreaterThanOrEqualTo(state.NormalizedTime, time); };
            if (hasPassed(_dodgeNormalizedTime)) PerformDodgeOrBlock();
            if (hasPassed(_hitNormalizedTime)) PerformAttack();
            // The local copy of the pointer keeps the list alive while its callbacks run, even if
            // one of them changes _data.
            if (const auto callbacks = _data->callbacks)
                for (AttackAnimationCallback& moment : *callbacks)
                    if (!moment.hasBeenCalled && hasPassed(moment.normalizedTime)) {
                        // Set before the call, so a callback that throws isn't tried again in the
                        // next frame. The flag lives in the shared list, and Enter() doesn't reset
                        // it.
                        moment.hasBeenCalled = true;
                        if (moment.callback) Do(moment.callback);
                    }
            isOver = hasPassed(_finishedNormalizedTime);
        } else {
            // A figure without this movement strikes all the same.
            PerformAttack();
            // Also reached when the animator has moved on to another movement before the finish
            // time. If the blow has already landed, the call above does nothing.
            isOver = true;
        }
        if (!isOver) co_await Engine::NextFrame();
    }
    if (_triggeredBleed) co_await Engine::RealSeconds(BreathAfterBleed);
    OnComplete();
}

void BattleAttackState::PerformDodgeOrBlock() {
    // The flag is set before anything happens, so later frames, and calls made from within the
    // action, return here.
    if (std::exchange(_performedDodge, true)) return;
    if (_data->overrideOnDodgeOrBlock) return Do(_data->overrideOnDodgeOrBlock);
    Do([this] { BattleController::Instance->PerformDodgeOrBlockFromAttackResult(_data->source, _data->target, _data->attackResult); });
}

// Can be reached both at the hit time and from the branch without a movement; the flag lets only
// the first call through. A replacement action runs without the bleed listener, so it never causes
// the pause at the end.
void BattleAttackState::PerformAttack() {
    if (std::exchange(_performedAttack, true)) return;
    if (_data->overrideOnAttack) return Do(_data->overrideOnAttack);
    const auto listener = Engine::Bind<&BattleAttackState::OnBleedProc>(this);
    auto& bursts = Signals::Get<::Core::Signals::OnBleedProc>();
    // Listens only for the length of this one call, so bursts caused elsewhere in the fight don't
    // prolong this attack. Do() keeps errors inside, so the listener is removed after a failed
    // attack too.
    bursts.AddListener(listener);
    Do([this] { BattleController::Instance->PerformAttackFromAttackResult(_data->source, _data->target, _data->attackResult); });
    bursts.RemoveListener(listener);
}

void BattleAttackState::OnBleedProc(Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BleedBuildup>) {
    _triggeredBleed = true;
}

}
