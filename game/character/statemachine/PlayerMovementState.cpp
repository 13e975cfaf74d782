/*
 * Moves the player in two ways that take turns: forces on a dynamic body for stick and key input,
 * and a tween along a navigation path for a tap. FixedUpdate hands the input to Move, which kills
 * the tween as soon as there is any; LateUpdate pauses and resumes the tween as input gets blocked
 * and freed. OnTapToMove either invokes an action or calls MoveWithPathing, which makes the body
 * kinematic. OnPathingStopped, the tween's kill callback, undoes that, so a walk has to end
 * through the tween, and the tapped place is stored only after a new walk has begun.
 */
#include "game/character/statemachine/PlayerMovementState.h"

#include "engine/draw/Camera.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Pooled.h"
#include "engine/object/Reflect.h"
#include "engine/physics/BodyTweens.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/ui/Joystick.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/character/statemachine/Pathing.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/Settings.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/util/VectorExtensions.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/InteractableAction.h"
#include "game/world/scripting/TapArea.h"

#include <limits>

REFLECT(Character::StateMachine::PlayerMovementStateData, Character::StateMachine::StateData)
    FIELD(joystick)
    FIELD(walkSpeed)
    FIELD(runSpeed)
END
REFLECT(Character::StateMachine::PlayerMovementState, Character::StateMachine::State)
    FIELD(_data)
END

namespace Character::StateMachine {

using ::Core::Signals::Signals;
using ::Util::CustomPrefs;
using ::Util::InputBlocking;
using ::Util::ExtensionMethods::VectorExtensions::GetMovementLookDirection;
using Engine::Vector2;

void PlayerMovementStateData::SetData(const StateData& copyFrom) {
    if (const auto* other = dynamic_cast<const PlayerMovementStateData*>(&copyFrom))
        SetData(other->joystick, other->walkSpeed, other->runSpeed);
}

// Writes all three fields, because a record from the pool still holds the values of its last use.
Engine::Shared<PlayerMovementStateData> PlayerMovementStateData::SetData(
    Engine::Ref<Engine::Joystick> stick, MovementSpeed walk, MovementSpeed run) {
    joystick = stick;
    walkSpeed = walk;
    runSpeed = run;
    return Engine::SharedFromThis(this);
}

// --- the player's choice ---

bool PlayerMovementState::TapToMove() {
    const auto remote = ::Backend::RemoteConfigManager::Instance;
    // The remote default is written into the setting only while the player has not chosen and the
    // config is initialized. Until then the setting's own value answers.
    if (!::Settings::TapToMove.IsChosen() && remote && remote->IsInitialized()) SetTapToMove(remote->GetDefaultTapToMove());
    return ::Settings::TapToMove.IsOn();
}
void PlayerMovementState::SetTapToMove(bool isOn) { ::Settings::TapToMove.Set(isOn); }

// --- in and out ---

Player* PlayerMovementState::OwnerPlayer() const { return dynamic_cast<Player*>(&Owner()); }

float PlayerMovementState::SpeedMultiplier() const {
    const Player* player = OwnerPlayer();
    return player ? player->GetMovementSpeedMultiplier() : 1;
}

// The machine calls this before it switches the state on, so both routines belong to the whole
// stay in the state and outlast a character that is switched off for a while.
void PlayerMovementState::Enter() {
    StartRoutine(FixedUpdate());
    StartRoutine(LateUpdate());
    Owner().SetCollidersPreset(CharacterCollisionPreset::Default);
    Owner().SetRigidbodyType(Engine::BodyKind::Dynamic);
    Signals::Get<::Core::Signals::OnPlayerAreaChanged>().AddListener(Engine::Bind<&PlayerMovementState::OnPlayerAreaChanged>(this));
    // For an owner that is no player this stays empty, and AvoidObjects then returns every
    // direction unchanged.
    if (OwnerPlayer()) _capsuleCollider = Engine::RefCast<Engine::CapsuleCollider>(Owner().Collider());
    // The joystick is used unchecked because SetState refuses a state whose data is not valid, and
    // validity here means having a joystick.
    _data->joystick->Tapped.Add(Engine::Bind<&PlayerMovementState::OnTapToMove>(this));
}

void PlayerMovementState::Exit() {
    // Goes first, so that the kill callback can restore body, colliders and marker while the state
    // still has its owner's walk to undo.
    _pathingTween.Kill();
    Owner().StandStill();
    Signals::Get<::Core::Signals::OnPlayerAreaChanged>().RemoveListener(Engine::Bind<&PlayerMovementState::OnPlayerAreaChanged>(this));
    if (_data->joystick) _data->joystick->Tapped.Remove(Engine::Bind<&PlayerMovementState::OnTapToMove>(this));
}

// --- by joystick, keys and gamepad ---

Engine::Routine PlayerMovementState::FixedUpdate() {
    while (true) {
        co_await Engine::PhysicsStep();
        if (!IsCurrent()) co_return;
        if (StateMachine->Paused()) {
            // During a tap walk, even a paused one, LateUpdate and the tween look after the
            // animation.
            if (!_pathingTween.IsActive()) Owner().StandStill();
        } else if (!InputBlocking::ShouldBlockInput(false)) {
            const auto input = ::ControllerSupport::GameInput::Instance;
            // Move normalizes the sum, so two devices together give a direction and no extra
            // speed: stick (1, 0) and keys (0, 1) become about (0.71, 0.71). Opposite inputs
            // cancel out and count as none.
            Move((_data->joystick ? _data->joystick->Direction() : Vector2()) + (input ? input->MoveInput() : Vector2()));
        } else if (!_pathingTween.IsActive()) {
            // He was walking when a talk began: he must not go on treading on the spot.
            Owner().StandStill();
        }
    }
}

void PlayerMovementState::Move(Vector2 input) {
    constexpr float Nothing = 1e-10f;
    // Compared with the squared length, so input shorter than 0.00001 counts as none. It also has
    // to be caught before the vector is normalized.
    if (input.SquaredLength() < Nothing) {
        _lastCorrectedDirection = {};
        _wasLastDirectionAdjusted = false;
        // This runs at each physics step without input, so a walk in progress must be spared.
        // After a walk has finished, this is what brings him to rest.
        if (!_pathingTween.IsPlaying()) Owner().StandStill();
        return;
    }
    // Input by hand takes over from a tap walk. The kill callback makes the body dynamic again,
    // which AddForce below counts on.
    _pathingTween.Kill();
    Vector2 direction = input.Normalized();
    if (CustomPrefs::GetBool("ObjectAvoidance", true)) direction = AvoidObjects(direction);

    const Vector2 force = MovementSpeedExtensions::GetForce(_data->walkSpeed);
    const auto body = Owner().Rigidbody2D();
    // The force is scaled for each axis on its own: direction (0.6, 0.8) with a force of (10, 5)
    // pushes by (6, 4) before the multiplier.
    body->AddForce(Vector2(direction.X * force.X, direction.Y * force.Y) * SpeedMultiplier());
    Owner().SetLookDirection(GetMovementLookDirection(direction));
    // The animation follows the body's real velocity, while the look direction above follows the
    // steering.
    Owner().SetAnimatorMovementSpeed(body->Velocity().Length());
    Owner().SetAnimatorMovementDirection(body->Velocity());
}

// Turns the wanted direction along an obstacle, and remembers the result for the next step so that
// he does not flip between two sides. The memory is dropped as soon as the way is open or the
// input ends.
Vector2 PlayerMovementState::AvoidObjects(Vector2 direction) {
    if (!_capsuleCollider) return direction;
    // He already steers exactly along the last correction, so there is no new cast and the memory
    // stays as it is.
    if (_wasLastDirectionAdjusted && (_lastCorrectedDirection - direction).SquaredLength() < 1e-10f) return direction;
    const Engine::Vector3 scale = Owner().Owner().WorldScale();
    const Vector2 offset = _capsuleCollider->Offset();
    // The collider's offset is in local units and must be scaled before it is added to the body's
    // world position.
    const Vector2 origin = Owner().Rigidbody2D()->Position() + Vector2(offset.X * scale.X, offset.Y * scale.Y);
    const auto [isBlocked, slide] = GetMovementDirectionFromRaycast(origin, direction);
    if (!isBlocked) {
        _lastCorrectedDirection = {};
        _wasLastDirectionAdjusted = false;
        return direction;
    }
    // Negative when the new slide points against the last correction: last (1, 0) and slide (-1,
    // 0) give -1.
    const float turn = Vector2::Dot(_lastCorrectedDirection, slide);
    if (_wasLastDirectionAdjusted && turn < 0 && CustomPrefs::GetBool("BumpAvoidance", true)) {
        // In a notch two walls would send him to and fro. Seen from a little further back he keeps his way, if that is open.
        const auto [isBlockedBehind, slideBehind] = GetMovementDirectionFromRaycast(origin - slide * 0.75f, direction);
        // With last (1, 0) and slide (-1, 0) the second cast starts 0.75 further to the right. If
        // nothing blocks there, or the slide found there opposes him less than -1, he goes on to
        // (1, 0). Otherwise the input direction passes unturned.
        if (!isBlockedBehind || Vector2::Dot(_lastCorrectedDirection, slideBehind) > turn) direction = (slide * -1).Normalized();
    } else {
        direction = slide.Normalized();
    }
    _lastCorrectedDirection = direction;
    _wasLastDirectionAdjusted = true;
    return direction;
}

// Casts his own capsule a short way ahead and gives the direction along the first foreign collider
// it meets. Without a hit the result is false and a zero vector, so the direction may be used only
// when the flag is set.
std::pair<bool, Vector2> PlayerMovementState::GetMovementDirectionFromRaycast(Vector2 position, Vector2 inputDirection) const {
    if (!_capsuleCollider) return {};
    const Engine::Vector3 scale = Owner().Owner().WorldScale();
    const Vector2 size(_capsuleCollider->Size().X * scale.X, _capsuleCollider->Size().Y * scale.Y);
    const Engine::ContactFilter filter{.Layers = _capsuleCollider->GetLayerOverrides().Include, .WithTriggers = false};
    const Engine::PooledList<Engine::CastHit> hits;
    Engine::PhysicsQueries::CastCapsule(position, size, _capsuleCollider->Direction(), inputDirection, 0.1f, filter, *hits);
    for (const Engine::CastHit& hit : *hits) {
        // The cast starts where he stands, so his own collider can be among the hits.
        if (hit.Collider == _capsuleCollider) continue;
        const Vector2 along = Vector2(-hit.Normal.Y, hit.Normal.X).Normalized();
        // The mirrored input tells which of the two ways along the surface fits. For normal (-1,
        // 0) and input (0.6, 0.8), along is (0, -1) and the mirrored input (-0.6, 0.8); their
        // product is -0.8, so the result is (0, 1). Head-on the product is 0 and along is taken as
        // it is.
        const Vector2 reflected = (inputDirection - hit.Normal * (2 * Vector2::Dot(inputDirection, hit.Normal))).Normalized();
        return {true, Vector2::Dot(along, reflected) >= 0 ? along : along * -1};
    }
    return {};
}

// --- to where he tapped ---

Engine::Routine PlayerMovementState::LateUpdate() {
    while (true) {
        co_await Engine::EndOfFrame();
        if (!IsCurrent()) co_return;
        // Nothing to do while the tween plays with input free, or rests with input blocked. Past
        // this line the two disagree, so the tween has to change over, and the animation with it.
        if (!_pathingTween.IsActive() || _pathingTween.IsPlaying() != InputBlocking::ShouldBlockInput(false)) continue;
        if (_pathingTween.IsPlaying()) _pathingTween.Pause();
        else _pathingTween.Play();
        UpdatePlayerAnimatorForPathing();
    }
}

namespace {

// What lies where he tapped.
struct Tapped {
    Engine::Shared<::World::InteractableAction> Action;  // that he can do from where he stands: of all that reach there, what lies nearest
    Engine::Ref<::World::TapArea> Area;
};

// Looks through the actions the UI manager offers at this moment, so the same place can give
// another result once he has moved.
Tapped FindTapped(Vector2 place) {
    const Engine::PooledList<Engine::Ref<Engine::Collider>> touched;
    Engine::PhysicsQueries::AtPoint(place, {}, *touched);
    const auto area = ::World::TapArea::In(*touched);
    const auto isTouched = [&](const Engine::Ref<CharacterTrigger>& trigger) {
        return trigger && ((area && area->Trigger() == trigger) || std::any_of(touched->begin(), touched->end(), [&](const auto& collider) {
            return collider->template Get<CharacterTrigger>() == trigger;
        }));
    };
    // A bag is small, and may lie at somebody's feet or before a door: whoever touches it means it. Then comes what is tall and seen there,
    // and last what only reaches there.
    const auto distanceOf = [&](const Engine::Ref<CharacterTrigger>& trigger) {
        constexpr float OfThickFinger = 0.6f;
        const auto picture = trigger->Get<Engine::SpriteRenderer>();
        const float distance = picture ? Vector2::Distance(picture->Bounds().Center(), place) : OfThickFinger;
        // A picture centred 0.4 away scores 0.4. Beyond the finger's width the tap area's own
        // trigger scores 0.6, and a trigger 1.5 away scores 2.1, so the three ranks cannot
        // overlap.
        if (distance < OfThickFinger) return distance;
        return OfThickFinger + (area && area->Trigger() == trigger ? 0 : Vector2::Distance(trigger->Owner().Position(), place));
    };
    Tapped tapped{nullptr, area};
    float nearest = std::numeric_limits<float>::max();
    for (const auto& one : ::Services::Instance->UIManager()->InteractableActions()) {
        if (!one || !isTouched(one->CharacterTrigger())) continue;
        const float distance = distanceOf(one->CharacterTrigger());
        // On equal distance the later action in the list wins.
        if (distance > nearest) continue;
        nearest = distance;
        tapped.Action = one;
    }
    return tapped;
}

}

// An action comes before walking and does not depend on the tap-to-move setting; that setting
// decides only whether he walks.
void PlayerMovementState::OnTapToMove(Vector2 position) {
    if (const Player* player = OwnerPlayer(); player && player->IsRestingAtShrine()) return;
    if (::GameDialogueRunner::HasJustEnded()) return;
    const Vector2 place = ::CameraStuff::CameraController::Instance->RealCamera()->ScreenToWorld(position);
    const auto [action, area] = FindTapped(place);
    if (action) return action->Invoke();
    const Vector2 goal = area ? area->PlaceFor(Owner().Owner().Position()) : place;
    // Any reachable end will do, however far from the goal. The place is stored after the call,
    // because ending the previous walk inside it clears the field; it is the tapped place and not
    // the goal, so that the same spot is searched on arrival.
    if (TapToMove() && MoveWithPathing(goal, true, false, std::numeric_limits<float>::max())) _tappedPlace = place;
}

// At a thing he looks at it, and the next tap acts.
void PlayerMovementState::TurnToWhatWasTapped() {
    // The search is repeated here, since an action out of reach at the tap may be offered now that
    // he has arrived.
    const auto action = _tappedPlace ? FindTapped(*_tappedPlace).Action : nullptr;
    if (action) Owner().SetLookDirectionByTargetObject(&action->CharacterTrigger()->Owner());
}

// Ends any earlier walk before the checks, so after a false result he is no longer on the old path
// either.
bool PlayerMovementState::MoveWithPathing(Vector2 position, bool isWorldPosition, bool ignoreInputBlocking, float maxDeviation) {
    const Player* player = OwnerPlayer();
    if (!player) return false;
    _pathingTween.Kill();
    if (!ignoreInputBlocking && InputBlocking::ShouldBlockInput(false)) return false;
    const auto body = Owner().Rigidbody2D();
    const Vector2 target =
        isWorldPosition ? position : Vector2(::CameraStuff::CameraController::Instance->RealCamera()->ScreenToWorld(position));
    if (!FindPath(body->Position(), target, _navMeshPath)) return false;
    const Vector2 end = _navMeshPath.Corners.back();
    // With 0.5 allowed, a path that ends 2 away from the target is refused before anything on the
    // body has changed.
    if (Vector2::Distance(end, target) > maxDeviation) return false;

    // Must come after the kill above, whose callback sets the dynamic body and the default
    // colliders.
    Owner().SetRigidbodyType(Engine::BodyKind::Kinematic);
    Owner().SetCollidersPreset(CharacterCollisionPreset::Pathing);
    if (const auto marker = player->PathingMarker()) {
        // Marks where the path really ends, which may differ from the tapped place.
        marker->SetPosition(Engine::Vector3(end, 0));
        marker->SetActive(true);
    }
    _pathingSpeed = MovementSpeedExtensions::GetVelocity(_data->walkSpeed).X * SpeedMultiplier();
    // Remembered with the speed it led to, so that OnPlayerAreaChanged can tell when that speed is
    // out of date.
    _pathingInSafeArea = player->IsInSafeArea;
    // Corner 0 is the start of the path, so he heads for corner 1 first.
    _cachedWaypointIndex = 1;
    _pathingTween = Engine::MoveBodyAlong(
        *body, _navMeshPath.Corners, _pathingSpeed, Engine::PathKind::Linear, {this, &PlayerMovementState::OnWaypointChanged})
                        .SetEase(Engine::Ease::Linear)
                        .OnComplete({this, &PlayerMovementState::TurnToWhatWasTapped})
                        .OnKill({this, &PlayerMovementState::OnPathingStopped});
    UpdatePlayerAnimatorForPathing();
    return true;
}

void PlayerMovementState::StopMoveWithPathing() {
    _pathingTween.Kill();
    Owner().StandStill();
}

// Points the animation from where he is now to the corner ahead, so it has to run again at each
// corner and after each pause or resumption.
void PlayerMovementState::UpdatePlayerAnimatorForPathing() {
    if (!_pathingTween.IsActive()) return;
    if (!_pathingTween.IsPlaying()) return Owner().StandStill();
    const auto corner = static_cast<std::size_t>(_cachedWaypointIndex);
    // True after the last corner, when no corner is left to look at.
    if (corner >= _navMeshPath.Corners.size()) return;
    const Vector2 way = _navMeshPath.Corners[corner] - Vector2(Owner().Owner().Position());
    Owner().SetAnimatorMovementSpeed(_pathingSpeed);
    Owner().SetAnimatorMovementDirection(way);
    Owner().SetLookDirection(GetMovementLookDirection(way));
}

void PlayerMovementState::OnWaypointChanged(int index) {
    // The corner just reached is behind him. On a path of three corners, reaching index 1 makes
    // him face corner 2; reaching index 2 gives 3, which is past the end.
    _cachedWaypointIndex = index + 1;
    UpdatePlayerAnimatorForPathing();
}

// His speed depends on the area.
void PlayerMovementState::OnPlayerAreaChanged() {
    const Player* player = OwnerPlayer();
    // Only a playing walk whose safe-area flag has really changed is planned anew, as a tween
    // keeps the speed it was made with.
    if (!player || !_pathingTween.IsPlaying() || player->IsInSafeArea == _pathingInSafeArea) return;
    // Kept aside because planning anew kills the running tween, and its callback clears the field.
    const auto tappedPlace = _tappedPlace;
    if (MoveWithPathing(_navMeshPath.Corners.back(), true, true, std::numeric_limits<float>::max())) _tappedPlace = tappedPlace;
}

// Undoes what MoveWithPathing set up, whether the walk was finished or broken off. It leaves the
// animation alone: the callers or the next physics step bring him to rest.
void PlayerMovementState::OnPathingStopped() {
    _pathingTween = {};
    _tappedPlace.reset();
    Owner().SetRigidbodyType(Engine::BodyKind::Dynamic);
    Owner().SetCollidersPreset(CharacterCollisionPreset::Default);
    const Player* player = OwnerPlayer();
    if (const auto marker = player ? player->PathingMarker() : nullptr) marker->SetActive(false);
}

}
