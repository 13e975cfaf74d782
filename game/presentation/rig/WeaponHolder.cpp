/*
 * Hands every call on to the weapon it holds at that moment, and does nothing while it holds none.
 * The holder keeps no note of what it was told, so a weapon that comes later has to be told again.
 */
#include "game/presentation/rig/WeaponHolder.h"

#include "engine/object/Reflect.h"

REFLECT(Rig::WeaponHolder, Rig::PrefabHolder)
    FIELD(_behindHandOrder)
    FIELD(_inHandOrder)
    FIELD(_aboveHandOrder)
    FIELD(_aboveHelmetOrder)
    OPERATION(SetupDebug)
END

namespace Rig {

// Sorting also turns a two-sided weapon to its back, so a call for the front has to come after
// this one.
void WeaponHolder::Sort(WeaponVisual& visual) const {
    visual.SetupSorting(_behindHandOrder, _inHandOrder, _aboveHandOrder, _aboveHelmetOrder);
}
// Searches the objects below instead of asking Component().
void WeaponHolder::SetupDebug() {
    if (const auto visual = Owner().FindBelow<WeaponVisual>(true)) Sort(*visual);
}

void WeaponHolder::SwapToBackFacing() {
    if (Component()) Component()->SwapToBackFacing();
}
void WeaponHolder::SwapToFrontFacing() {
    if (Component()) Component()->SwapToFrontFacing();
}
void WeaponHolder::EnableAbyssalResonanceParticles(DamageType damageType) {
    if (Component()) Component()->EnableAbyssalResonanceParticles(damageType);
}
void WeaponHolder::DisableAbyssalResonanceParticles() {
    if (Component()) Component()->DisableAbyssalResonanceParticles();
}
void WeaponHolder::EnablePrismaticPotionParticles() {
    if (Component()) Component()->EnablePrismaticPotionParticles();
}
void WeaponHolder::DisablePrismaticPotionParticles() {
    if (Component()) Component()->DisablePrismaticPotionParticles();
}

}
