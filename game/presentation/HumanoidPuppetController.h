#pragma once
#include "game/presentation/PuppetController.h"

class ItemVisuals;

namespace Character {

enum class Gender;

// A puppet with hands that hold something.
class HumanoidPuppetController : public PuppetController {
public:
    bool LeftWeaponSheathed = false, RightWeaponSheathed = false;
    bool LeftWeaponHidden = false, RightWeaponHidden = false;
    // Each weapon in the hand, at the belt, or nowhere.
    virtual void SetCorrectWeaponHolderActive() {}
    // To be built: shows how he eats or drinks it. Until then he has it at once.
    virtual void PerformConsumeAnimation(
        Engine::Asset<ItemVisuals> /*visuals*/, Gender /*gender*/, Engine::Callback<void()> onConsumed, Engine::Callback<void()> onDone) {
        onConsumed();
        onDone();
    }

    REFLECTED
};

}
