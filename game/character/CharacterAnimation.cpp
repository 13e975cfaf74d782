/*
 * Passes movements, look direction and weapon state on to the puppet, and keeps what must outlast
 * it. Floats, ints and bools go to both of the puppet's animators and into a front and a back
 * state record; the records are written with or without a puppet. RestoreAnimationState later puts
 * the records and the last look direction onto whatever puppet is there. Weapons change places at
 * once or through a routine, and at most one such routine may be under way.
 */
#include "engine/animate/Animator.h"
#include "engine/animate/PuppetRig.h"
#include "engine/object/Enum.h"
#include "engine/object/Time.h"
#include "game/character/Character.h"
#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/character/PuppetTransform.h"
#include "game/items/HeldInHand.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/util/AnimatorStateData.h"
#include "game/util/VectorExtensions.h"

namespace Character {

using ::Util::AnimatorStrings;
using ::Util::ExtensionMethods::AnimatorExtensionMethods;
using ::Util::ExtensionMethods::AnimatorStateData;

// --- movements ---

void Character::SetAnimatorFloat(Engine::AnimatorName parameter, float value) {
    if (_puppetController) {
        _puppetController->FrontAnimator()->SetFloat(parameter, value);
        _puppetController->BackAnimator()->SetFloat(parameter, value);
    }
    // Written even when the puppet has just been told, so that the record never lags behind.
    // Neither record is tested for null: both must exist before the first setter is called.
    _frontAnimatorStateData->SetFloat(parameter.Hash, value);
    _backAnimatorStateData->SetFloat(parameter.Hash, value);
}

void Character::SetAnimatorInt(Engine::AnimatorName parameter, int value) {
    if (_puppetController) {
        _puppetController->FrontAnimator()->SetInt(parameter, value);
        _puppetController->BackAnimator()->SetInt(parameter, value);
    }
    _frontAnimatorStateData->SetInt(parameter.Hash, value);
    _backAnimatorStateData->SetInt(parameter.Hash, value);
}

void Character::SetAnimatorBool(Engine::AnimatorName parameter, bool value) {
    if (_puppetController) {
        _puppetController->FrontAnimator()->SetBool(parameter, value);
        _puppetController->BackAnimator()->SetBool(parameter, value);
    }
    _frontAnimatorStateData->SetBool(parameter.Hash, value);
    _backAnimatorStateData->SetBool(parameter.Hash, value);
}

void Character::SetAnimatorTrigger(Engine::AnimatorName parameter) {
    // Only the active animator gets the trigger, and no record is kept, so a later restore can't
    // play the movement a second time.
    if (_puppetController) _puppetController->GetActiveAnimator()->SetTrigger(parameter);
}
void Character::PlayAnimation(Engine::AnimatorName state) {
    if (_puppetController) _puppetController->GetActiveAnimator()->Play(state);
}

void Character::SetAnimatorMovementSpeed(float speed) {
    // Kept apart from the records because SetLookDirection sends the speed again after a turn.
    _cachedMovementSpeed = speed;
    SetAnimatorFloat(AnimatorStrings::MovementSpeed, speed);
}
void Character::SetAnimatorMovementDirection(float direction) {
    _cachedMovementDirection = direction;
    SetAnimatorFloat(AnimatorStrings::MovementDirection, direction);
}
void Character::SetAnimatorMovementDirection(Engine::Vector2 direction) {
    // Only the steepness counts, not up or down: (3, 4) and (3, -4) both become 0.8.
    SetAnimatorMovementDirection(std::abs(direction.Normalized().Y));
}

void Character::StandStill() {
    SetAnimatorMovementSpeed(0);
    SetAnimatorMovementDirection(0);
}

// With a puppet, the records are first refreshed from its animators; without one they hold what
// was last set. The caller gets the records themselves, not copies, so later setters change what
// he holds.
std::pair<Engine::Shared<AnimatorStateData>, Engine::Shared<AnimatorStateData>> Character::GetAnimationState() const {
    if (_puppetController) {
        AnimatorExtensionMethods::GetStateData(*_puppetController->FrontAnimator(), *_frontAnimatorStateData);
        AnimatorExtensionMethods::GetStateData(*_puppetController->BackAnimator(), *_backAnimatorStateData);
    }
    return {_frontAnimatorStateData, _backAnimatorStateData};
}

void Character::RestoreAnimationState(const Engine::Shared<AnimatorStateData>& front, const Engine::Shared<AnimatorStateData>& back) {
    // An empty half leaves the present record in place, so the records don't become null here. A
    // given one is taken over as it is and written to from now on.
    if (front) _frontAnimatorStateData = front;
    if (back) _backAnimatorStateData = back;
    RestoreAnimationState();
}

void Character::RestoreAnimationState() {
    if (!_puppetController) return;
    // Only an active animator takes a state.
    _puppetController->Front()->Owner().SetActive(true);
    AnimatorExtensionMethods::RestoreState(*_puppetController->FrontAnimator(), *_frontAnimatorStateData);
    _puppetController->Back()->Owner().SetActive(true);
    AnimatorExtensionMethods::RestoreState(*_puppetController->BackAnimator(), *_backAnimatorStateData);
    // Must come last: both rigs were switched on above, and the puppet now settles again which one
    // is seen. The puppet is called directly, since speed and direction have already come back
    // with the records.
    if (_cachedLookDirection != LookDirection::None) _puppetController->SetLookDirection(_cachedLookDirection);
    else _puppetController->UpdateVisibility();
}

// --- where he looks ---

LookDirection Character::GetOriginalLookDirection() const { return LookDirection::SouthEast; }
LookDirection Character::GetLookDirection() const {
    // Without a puppet this is the original direction, not the last one set;
    // RememberedLookDirection gives that one.
    return _puppetController ? _puppetController->GetLookDirection() : GetOriginalLookDirection();
}

void Character::SetLookDirection(LookDirection direction) {
    // Remembered before the puppet is looked for, so a turn made without one is still there for
    // RestoreAnimationState.
    _cachedLookDirection = direction;
    if (!_puppetController) return;
    _puppetController->SetLookDirection(direction);
    // The other rig may be seen now.
    SetAnimatorMovementSpeed(_cachedMovementSpeed);
    SetAnimatorMovementDirection(_cachedMovementDirection);
}

void Character::SetLookDirection(const std::string& direction) {
    if (const auto parsed = Engine::EnumTypeOf<LookDirection>().Parse(direction)) SetLookDirection(static_cast<LookDirection>(*parsed));
}
void Character::SetLookDirection(Engine::Vector3 direction) {
    SetLookDirection(::Util::ExtensionMethods::VectorExtensions::GetLookDirection(direction));
}
// Target minus own place points towards the target: from (2, 0) to (5, 0) gives (3, 0).
void Character::SetLookDirectionByTargetPosition(Engine::Vector3 position) { SetLookDirection(position - Owner().Position()); }
// The target must exist. Its position is read once; he doesn't keep following it with his eyes.
void Character::SetLookDirectionByTargetObject(Engine::Ref<Engine::Object> target) { SetLookDirectionByTargetPosition(target->Position()); }

Engine::Ref<Engine::Object> Character::GetTransform(PuppetTransform transform) const {
    Engine::Ref<Engine::Object> place;
    if (_puppetController && transform == PuppetTransform::Above) place = _puppetController->AboveCharacter();
    if (_puppetController && transform == PuppetTransform::Center) place = _puppetController->CenterOfCharacter();
    // Falls back to the character's own object when there is no puppet, when the puppet lacks that
    // place, or when another transform is asked for.
    return place ? place : Engine::Ref<Engine::Object>(&Owner());
}
Engine::Ref<Engine::Object> Character::GetLookAtTransform() const {
    return _lookAtTransform ? _lookAtTransform : Engine::Ref<Engine::Object>(&Owner());
}

// --- weapons ---

Engine::Ref<HumanoidPuppetController> Character::HumanoidPuppet() const {
    return Engine::RefCast<HumanoidPuppetController>(_puppetController);
}

void Character::SetHandHeldEnabled(::HeldInHand hand, bool enabled) {
    // None matches neither hand here, unlike in SetWeaponsSheathed, where it means both.
    if (hand == ::HeldInHand::Right) _isRightHandHeldEnabled = enabled;
    if (hand == ::HeldInHand::Left) _isLeftHandHeldEnabled = enabled;
    if (const auto puppet = HumanoidPuppet()) {
        puppet->LeftWeaponHidden = !_isLeftHandHeldEnabled;
        puppet->RightWeaponHidden = !_isRightHandHeldEnabled;
        puppet->SetCorrectWeaponHolderActive();
    }
    // Listeners are called even if the flag already had this value, and also without a humanoid
    // puppet.
    _onHeldInHandEnabledChanged.Invoke(hand);
}

void Character::SetWeaponsSheathed(::HeldInHand hand, bool sheathed) {
    const auto puppet = HumanoidPuppet();
    if (!puppet) return;
    // Each test excludes the opposite hand, so None passes both: Right changes the right weapon
    // only, None changes the two.
    if (hand != ::HeldInHand::Left) puppet->RightWeaponSheathed = sheathed;
    if (hand != ::HeldInHand::Right) puppet->LeftWeaponSheathed = sheathed;
    puppet->SetCorrectWeaponHolderActive();
}

void Character::CharacterSheatheWeapons(::HeldInHand hand) {
    // A movement still under way would otherwise set both hands at its end and undo this change.
    StopRoutine(_sheatheRoutine);
    SetWeaponsSheathed(hand, true);
}
void Character::CharacterUnsheatheWeapons(::HeldInHand hand) {
    StopRoutine(_sheatheRoutine);
    SetWeaponsSheathed(hand, false);
}

void Character::MoveWeapons(bool sheathe) {
    const auto puppet = HumanoidPuppet();
    if (!puppet || (!GetHandHeld(::HeldInHand::Left) && !GetHandHeld(::HeldInHand::Right))) return;
    // One hand that differs is enough to go on: with the left sheathed and the right drawn,
    // sheathing still plays, and both end up sheathed.
    if (puppet->LeftWeaponSheathed == sheathe && puppet->RightWeaponSheathed == sheathe) return;
    SetAnimatorTrigger(sheathe ? AnimatorStrings::SheatheWeapons : AnimatorStrings::UnsheatheWeapons);
    StopRoutine(_sheatheRoutine);
    _sheatheRoutine = StartRoutine(MoveWeaponsRoutine(sheathe));
}

// The weapons change places at the end of the movement, or when he turns meanwhile and his other rig is seen.
Engine::Routine Character::MoveWeaponsRoutine(bool sheathe) {
    constexpr float LongestMovement = 5;
    using LookDirectionExtensionMethods::GetNorthSouthComponent;
    // Only the north-south part is compared, so turning between SouthEast and SouthWest doesn't
    // cut the wait short, while turning north does.
    const LookDirection side = GetNorthSouthComponent(GetLookDirection());
    float elapsed = 0;
    // The test comes after the wait, so at least one frame passes before the weapons change. With
    // frames of 0.02 and no turn, about 250 of them reach the limit.
    do {
        co_await Engine::NextFrame();
        elapsed += Engine::Time::Delta();
    } while (elapsed < LongestMovement && GetNorthSouthComponent(GetLookDirection()) == side);
    // The puppet may have gone during the wait; SetWeaponsSheathed looks it up anew and then does
    // nothing.
    SetWeaponsSheathed(::HeldInHand::None, sheathe);
}

}
