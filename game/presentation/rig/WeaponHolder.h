#pragma once
#include "game/presentation/rig/AddressablePrefabHolder.h"
#include "game/presentation/rig/WeaponVisual.h"

namespace Rig {

// A hand, or a place at the belt, for a weapon. All that it is told goes to what it holds.
class WeaponHolder : public AddressablePrefabHolder<WeaponVisual> {
public:
    void SwapToBackFacing();
    void SwapToFrontFacing();
    void EnableAbyssalResonanceParticles(DamageType damageType);
    void DisableAbyssalResonanceParticles();
    void EnablePrismaticPotionParticles();
    void DisablePrismaticPotionParticles();
    // For whoever draws a weapon: sorts the first one below.
    void SetupDebug();

private:
    void Sort(WeaponVisual& visual) const override;

    int _behindHandOrder = 0, _inHandOrder = 0, _aboveHandOrder = 0, _aboveHelmetOrder = 5500;

    REFLECTED
};

}
