#pragma once
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/items/HeldInHand.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/rig/WeaponHolder.h"

namespace Battles::StatusEffects {

// Whatever shows the weapon of this hand: both holders of the figure, and the weapon itself while it has left them. Holders and visuals
// know the same effects.
template <class Act>
void ForEachVisualOfWeapon(const Engine::Ref<::Character::Character>& character, HeldInHand hand, const Act& act) {
    const auto puppet = Engine::RefCast<::Character::HumanoidPuppetController>(character->PuppetController());
    if (!puppet) return;
    const bool isLeft = hand == HeldInHand::Left;
    for (const auto& holder : {isLeft ? puppet->FrontLeftWeaponHolder() : puppet->FrontRightWeaponHolder(),
             isLeft ? puppet->FrontLeftWeaponHolderFlipped() : puppet->FrontRightWeaponHolderFlipped()})
        if (holder) act(holder);
    const auto fight = BattleController::Instance;
    if (!fight) return;
    for (const auto& loose : fight->DetachedWeaponVisualData)
        if (loose.Character == character && loose.HeldInHand == hand && loose.WeaponVisual)
            if (const auto visual = loose.WeaponVisual->Get<Rig::WeaponVisual>()) act(visual);
}

}
