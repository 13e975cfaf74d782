// Where the fighters stand and run, and how the camera follows them.
#include "engine/animate/Animator.h"
#include "engine/object/Pooled.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/IdleLookState.h"
#include "game/character/statemachine/MoveToPositionOverTimeState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/character/statemachine/TimedIdleLookState.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/abilities/Ability.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/VectorExtensions.h"

namespace Battles {

using namespace ::Character::StateMachine;
using ::Character::CharacterCollisionPreset;
using ::Util::AnimatorStrings;
namespace VectorExtensions = ::Util::ExtensionMethods::VectorExtensions;
using Engine::Vector3;
using Fighter = BattleController::Fighter;

// RunTo uses it both for the run and to time the landing, so a change shifts the two together.
static constexpr float RunDuration = 0.5f;

Engine::Routine BattleController::MoveToAttackPosition(Fighter self, Fighter opponent, Ability ability) {
    ClosePlayerPanels();
    // The target is fixed when the run begins; an opponent who moves during it isn't followed.
    co_await RunTo(self, _battlePositionController->GetFrontalAttackPosition(self, opponent, ability->GetAttackPositionOffset()));
}

static Vector3 StandingPlace(const Fighter& fighter, Vector3 anchor) {
    const auto puppet = fighter->PuppetController();
    // Shifts the anchor along y by the puppet's collider offset, so fighters with different
    // offsets can share one anchor; without a puppet the anchor is taken as it is.
    return anchor + Vector3(0, puppet ? puppet->GetBattleColliderBottomOffset(&fighter->Owner()) : 0, 0);
}

static void LookFrom(const Fighter& fighter, Engine::Vector2 way) {
    fighter->StateMachine()->SetState<Battle::BattleIdleLookState>(StateDataPool<LookDirectionStateData>::Get()->SetData(way), true);
}

// A short turn towards the opponent's base comes first, then the run home, then the same look once
// more, since the run is a state of its own and replaces the first look.
Engine::Routine BattleController::MoveBackToBattlePosition(Fighter self, Fighter opponent) {
    constexpr float TurnDuration = 0.08f;
    // Place and direction are worked out before the first wait, so the opponent isn't needed
    // afterwards.
    const Vector3 place = StandingPlace(self, _battlePositionController->GetBasePosition(self, false));
    const Engine::Vector2 way = _battlePositionController->GetBasePosition(opponent, true) - place;
    const auto turn = self->StateMachine()->GetState<Battle::TimedBattleIdleLookState>(true);
    turn->SetData(StateDataPool<TimedLookDirectionStateData>::Get()->SetData(way, TurnDuration));
    self->StateMachine()->SetState(turn);
    co_await turn->YieldInstruction();
    // The fighter may be gone after a wait, so he is tested before each further step.
    if (self) co_await RunTo(self, place);
    if (self) LookFrom(self, way);
}

Engine::Routine BattleController::RunTo(Fighter self, Vector3 place) {
    constexpr float FlyingDistance = 2;
    // Measured before the run state is set, while the fighter still stands at his starting point;
    // z is left out. A distance of exactly 2 doesn't count as far.
    const bool isFar = Engine::Vector2(place - self->Owner().Position()).Length() > FlyingDistance;
    const auto run = self->StateMachine()->GetState<MoveToPositionOverTimeState>(true);
    run->SetData(StateDataPool<MoveToPositionOverTimeStateData>::Get()->SetData(place, RunDuration, CharacterCollisionPreset::Battle));
    self->StateMachine()->SetState(run);
    co_await Engine::NextFrame();
    if (isFar && self->ShouldFlyInBattle()) {
        constexpr float Landing = 0.1f;
        self->SetAnimatorBool(AnimatorStrings::Flying, true);
        PlayVoice(self, ::Character::CharacterSoundType::TakeFlight);
        // One frame has passed already, so with a frame of 0.02 seconds the wait is 0.5 - 0.1 -
        // 0.02 = 0.38 seconds, and the flag falls about 0.1 seconds before the run ends.
        co_await Engine::Seconds(RunDuration - Landing - Engine::Time::Delta());
        self->SetAnimatorBool(AnimatorStrings::Flying, false);
    }
    co_await run->YieldInstruction();
}

void BattleController::PlayVoice(const Fighter& fighter, ::Character::CharacterSoundType sound) {
    if (!fighter->CharacterSounds()) return;
    const Engine::PooledList<Engine::Asset<Engine::SoundEvent>> sounds;
    fighter->CharacterSounds()->GetSoundEvent(fighter->Gender, sound, *sounds);
    Engine::Sound::PlayAll(*sounds, fighter->GetTransform(::Character::PuppetTransform::Center));
}

void BattleController::MakeContestantsFaceEachOther() {
    for (const Fighter& fighter : {Fighter(Player), Opponent}) {
        const Fighter other = GetOpponentTo(fighter);
        // Someone with no health left keeps the direction he has, but the survivor still turns
        // towards him.
        if (!fighter || !other || fighter->Health() <= 0) continue;
        const auto direction = VectorExtensions::GetLookDirection(other->Owner().Position() - fighter->Owner().Position());
        fighter->SetLookDirection(::Character::LookDirectionExtensionMethods::ForceSouth(direction));
    }
}

// Starts the run and returns at once; OnArrivedAtAnchor does the rest on completion. Callers that
// need the fighter in place must wait themselves, as StartFightRoutine does with one second for a
// run of half a second.
void BattleController::RunToAnchor(const Fighter& fighter, float duration) {
    const bool isPlayer = fighter == Player;
    const Vector3 own = (isPlayer ? _battlePositionController->PlayerAnchor() : _battlePositionController->OpponentAnchor())->Position();
    const auto run = fighter->StateMachine()->GetState<MoveToPositionOverTimeState>(true);
    run->SetData(StateDataPool<MoveToPositionOverTimeStateData>::Get()->SetData(
        StandingPlace(fighter, own), duration, CharacterCollisionPreset::Disabled));
    fighter->StateMachine()->SetState(run);
    run->onStateCompleted.Add(Engine::Bind<&BattleController::OnArrivedAtAnchor>(this));
}

void BattleController::OnArrivedAtAnchor(Engine::Shared<State> run) {
    const Fighter fighter = run->StateMachine->Owner();
    const Vector3 player = _battlePositionController->PlayerAnchor()->Position();
    const Vector3 opponent = _battlePositionController->OpponentAnchor()->Position();
    // The direction comes from the anchors, not from where the two stand at this moment, so it
    // holds even while the other is still running. With anchors at x = -2 and x = 2 the player
    // looks along +4, his opponent along -4.
    LookFrom(fighter, fighter == Player ? opponent - player : player - opponent);
    fighter->CharacterUnsheatheWeaponsStart();
}

// --- the camera ---

static void ShowStage(float duration) {
    const auto cameras = ::CameraStuff::CameraController::Instance;
    if (!cameras) return;
    const auto preset = cameras->GetCameraPreset(::CameraStuff::CameraPresetID::Battle);
    cameras->DOOrthographicSize(preset.OrthographicSize(), duration);
    cameras->DOOffset(preset.Offset(), duration);
}

// Size, offset and target change over one second here, as part of the opening; the signal handlers
// below pass 0 to ShowStage, so a changed screen is answered at once.
void BattleController::FollowStage() {
    ShowStage(1);
    if (const auto cameras = ::CameraStuff::CameraController::Instance) cameras->DOFollow(_battlePositionController->CameraTarget(), 1);
}

void BattleController::WatchScreen(bool isOn) {
    using ::Core::Signals::Signals;
    // Both handlers go on or off with the same flag, so a call with true needs a later one with
    // false to drop them.
    Signals::Hear<::Core::Signals::OnChatViewportSpaceChanged>(isOn, Engine::Bind<&BattleController::OnChatViewportSpaceChanged>(this));
    Signals::Hear<::Core::Signals::OnScreenChanged>(isOn, Engine::Bind<&BattleController::OnScreenChanged>(this));
}
// In a duel ShowArena frames the picture instead of the battle preset.
void BattleController::OnChatViewportSpaceChanged(float) { IsPvp() ? ShowArena() : ShowStage(0); }
void BattleController::OnScreenChanged(::Util::ScreenChangeType) { IsPvp() ? ShowArena() : ShowStage(0); }

}
