/*
 * Passes the moments of an animation on from a rig to the character above it: sounds, footsteps,
 * particles, the sheathing of weapons and the turning of a shield. OnEnabled looks up the
 * character and the puppet, and the rest works with whatever it found. Weapons go to the character
 * if there is one, otherwise straight to a humanoid puppet. The shield works on the puppet alone:
 * once its front is shown, a routine watches the block and turns it back.
 */
#include "game/presentation/RigToCharacterRelay.h"

#include "engine/animate/Animator.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/sound/SoundEvent.h"
#include "game/character/Character.h"
#include "game/character/PuppetTransform.h"
#include "game/items/HeldInHand.h"
#include "game/presentation/FootstepManager.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/TextureFootsteps.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "game/util/AnimatorStrings.h"

REFLECT(RigToCharacterRelay, Engine::Component)
    FIELD(textureFootsteps)
    FIELD(leftFoot)
    FIELD(rightFoot)
    FIELD(leftBackFoot)
    FIELD(rightBackFoot)
    OPERATION(PlaySoundEvent)
    OPERATION(PlayFootstepFXWalkingLeft)
    OPERATION(PlayFootstepFXWalkingRight)
    OPERATION(PlayFootstepFXWalkingBackLeft)
    OPERATION(PlayFootstepFXWalkingBackRight)
    OPERATION(PlayFootstepFXRunningLeft)
    OPERATION(PlayFootstepFXRunningRight)
    OPERATION(PlayFootstepFXRunningBackLeft)
    OPERATION(PlayFootstepFXRunningBackRight)
    OPERATION(SheatheWeapons)
    OPERATION(UnsheatheWeapons)
    OPERATION(SheatheLeftWeapon)
    OPERATION(SheatheRightWeapon)
    OPERATION(UnsheatheLeftWeapon)
    OPERATION(UnsheatheRightWeapon)
    OPERATION(SwapToFrontFacingLeftShield)
    OPERATION(SwapToBackFacingLeftShield)
    OPERATION(PlayParticle)
    OPERATION(PlayLudwigParticle)
END

using ::Character::HumanoidPuppetController;

void RigToCharacterRelay::OnEnabled() {
    Component::OnEnabled();
    // Either search may find nothing. Without a character, sounds play at the rig itself,
    // particles are skipped and weapons are moved on the puppet.
    character = Owner().FindAbove<::Character::Character>();
    puppetController = Owner().FindAbove<::Character::PuppetController>();
}

void RigToCharacterRelay::PlaySoundEvent(Engine::Asset<Engine::AssetObject> soundEvent) {
    // An asset of another kind casts to null and stays silent.
    const Engine::Asset<Engine::SoundEvent> sound(std::dynamic_pointer_cast<const Engine::SoundEvent>(soundEvent.Pointer()));
    if (sound) Engine::Sound::PlayAt(sound, character ? character->GetTransform(::Character::PuppetTransform::Center) : &Owner());
}

// Titles and menus have no ground.
void RigToCharacterRelay::Step(const Engine::Ref<Engine::Object>& foot, bool isRunning) {
    const auto steps = ::Character::FootstepManager::Instance;
    if (steps && foot) steps->AddFootstepAt(foot->Position(), isRunning, character, textureFootsteps);
}

void RigToCharacterRelay::PlayParticle(std::string name) {
    if (!character) return;
    // The first of that name plays and ends the search; a name that none has does nothing.
    for (const auto& particles : character->CharacterParticles())
        if (particles && particles->Name() == name) return particles->Play();
}

// --- weapons ---

void RigToCharacterRelay::SheatheWeapons() { SetSheathed(HeldInHand::None, true); }
void RigToCharacterRelay::UnsheatheWeapons() { SetSheathed(HeldInHand::None, false); }
void RigToCharacterRelay::MoveWeapon(bool isLeftOfPicture, bool sheathes) {
    // Unmirrored, the left of the picture is the left hand (true != false); mirrored, it is the
    // right one. For the right of the picture it is the other way round: mirrored, false != true
    // gives the left hand.
    if (puppetController) SetSheathed(isLeftOfPicture != puppetController->IsFlipped() ? HeldInHand::Left : HeldInHand::Right, sheathes);
}

void RigToCharacterRelay::SetSheathed(HeldInHand hand, bool isSheathed) {
    if (character) return isSheathed ? character->CharacterSheatheWeapons(hand) : character->CharacterUnsheatheWeapons(hand);
    const auto puppet = Engine::RefCast<HumanoidPuppetController>(puppetController);
    if (!puppet) return;
    // None stands for both hands: it is neither Right nor Left, so both flags are set. Left sets
    // only the first, Right only the second.
    if (hand != HeldInHand::Right) puppet->LeftWeaponSheathed = isSheathed;
    if (hand != HeldInHand::Left) puppet->RightWeaponSheathed = isSheathed;
    puppet->SetCorrectWeaponHolderActive();
}

// --- the shield ---

void RigToCharacterRelay::ShowLeftShield(bool isBack) {
    const auto puppet = Engine::RefCast<HumanoidPuppetController>(puppetController);
    if (!puppet) return;
    // Both are turned whether or not the figure is mirrored now; a missing one is passed over.
    for (const auto& holder : {puppet->FrontLeftWeaponHolder(), puppet->FrontRightWeaponHolderFlipped()}) {
        if (!holder) continue;
        if (isBack) holder->SwapToBackFacing();
        else holder->SwapToFrontFacing();
    }
}

void RigToCharacterRelay::SwapToFrontFacingLeftShield() {
    ShowLeftShield(false);
    // The handle is kept so that a movement which turns the shield back itself also ends the wait.
    _swapToBackFacingLeftShieldRoutine = StartRoutine(WaitForEndOfBlock());
}

void RigToCharacterRelay::SwapToBackFacingLeftShield() {
    // The caller can be the routine itself, at the end of its wait. So the handle leaves the field
    // first and the stop comes last, when the shield is already turned and nothing is left to do.
    const auto routine = std::exchange(_swapToBackFacingLeftShieldRoutine, {});
    ShowLeftShield(true);
    StopRoutine(routine);
}

Engine::Routine RigToCharacterRelay::WaitForEndOfBlock() {
    do {
        co_await Engine::NextFrame();
        const auto state = puppetController ? puppetController->FrontAnimator()->CurrentState() : Engine::Animator::State();
        // Ends when another state has taken over or the block has played through once: at 0.4 it
        // goes on, at 1 it stops. The front animator is asked even while the back is seen.
        if (state.Hash != ::Util::AnimatorStrings::BlockLeft || state.NormalizedTime >= 1) break;
    } while (true);
    SwapToBackFacingLeftShield();
}
