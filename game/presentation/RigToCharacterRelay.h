#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <string>

enum class HeldInHand;

namespace Character {
class Character;
class PuppetController;
class TextureFootsteps;
}

// On each rig: what happens at a moment of a movement reaches the character whose puppet it is. Movements name these operations as
// their events. A figure in a menu has no character, and moves its weapons itself.
class RigToCharacterRelay : public Engine::Component {
public:
    void PlaySoundEvent(Engine::Asset<Engine::AssetObject> soundEvent);

    void PlayFootstepFXWalkingLeft() { Step(leftFoot, false); }
    void PlayFootstepFXWalkingRight() { Step(rightFoot, false); }
    void PlayFootstepFXWalkingBackLeft() { Step(leftBackFoot, false); }
    void PlayFootstepFXWalkingBackRight() { Step(rightBackFoot, false); }
    void PlayFootstepFXRunningLeft() { Step(leftFoot, true); }
    void PlayFootstepFXRunningRight() { Step(rightFoot, true); }
    void PlayFootstepFXRunningBackLeft() { Step(leftBackFoot, true); }
    void PlayFootstepFXRunningBackRight() { Step(rightBackFoot, true); }

    void SheatheWeapons();
    void UnsheatheWeapons();
    // Left and right of the picture: a mirrored figure has its other hand there.
    void SheatheLeftWeapon() { MoveWeapon(true, true); }
    void SheatheRightWeapon() { MoveWeapon(false, true); }
    void UnsheatheLeftWeapon() { MoveWeapon(true, false); }
    void UnsheatheRightWeapon() { MoveWeapon(false, false); }

    // The face of a shield on the left of the picture, until the block is over.
    void SwapToFrontFacingLeftShield();
    void SwapToBackFacingLeftShield();

    // The character's particles of that name.
    void PlayParticle(std::string name);
    void PlayLudwigParticle() { PlayParticle("LudwigParticleAnvil"); }

protected:
    void OnEnabled() override;

private:
    void Step(const Engine::Ref<Engine::Object>& foot, bool isRunning);
    void MoveWeapon(bool isLeftOfPicture, bool sheathes);
    void SetSheathed(HeldInHand hand, bool isSheathed);
    void ShowLeftShield(bool isBack);
    Engine::Routine WaitForEndOfBlock();

    // Found anew at each claim of the puppet.
    Engine::Ref<::Character::Character> character;
    Engine::Ref<::Character::PuppetController> puppetController;
    Engine::Asset<::Character::TextureFootsteps> textureFootsteps;
    Engine::Ref<Engine::Object> leftFoot, rightFoot, leftBackFoot, rightBackFoot;
    Engine::RoutineHandle _swapToBackFacingLeftShieldRoutine;

    REFLECTED
};
