#pragma once
#include "game/presentation/PuppetController.h"

namespace Character {

// A puppet with hands that hold something.
class HumanoidPuppetController : public PuppetController {
public:
    bool LeftWeaponSheathed = false, RightWeaponSheathed = false;
    bool LeftWeaponHidden = false, RightWeaponHidden = false;
    // Each weapon in the hand, at the belt, or nowhere.
    virtual void SetCorrectWeaponHolderActive() {}

    REFLECTED
};

}
