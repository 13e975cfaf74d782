/*
 * Takes the weapon a fighter holds out of his hand and leaves a physical copy of it in the scene.
 * The copy is cloned from the visual in the holder, placed exactly where that one was, moved to
 * the battle layer and given physics; then the hand is switched off. Each detachment is recorded
 * in the BattleController's DetachedWeaponVisualData, together with its owner, hand and copy.
 */
#include "game/skills/abilities/LooseWeapon.h"

#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/items/Item.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "game/util/PoolManager.h"

namespace Skills::Abilities {

// A long one hangs on its owner's shoulder when it is solid any sooner.
static constexpr float SecondsUntilClear = 0.4f;

Engine::Ref<Engine::Object> DetachWeaponVisual(const Engine::Ref<::Character::Character>& character, HeldInHand hand) {
    const auto puppet = Engine::RefCast<::Character::HumanoidPuppetController>(character->PuppetController());
    const auto weapon = character->GetHandHeld(hand, true);
    if (!puppet || !weapon) return {};
    const bool isLeft = hand == HeldInHand::Left, isFlipped = puppet->IsFlipped();
    // A flipped puppet has holders of its own, so both the hand and the flip decide where the
    // visible weapon is found.
    const auto holder = isLeft ? (isFlipped ? puppet->FrontLeftWeaponHolderFlipped() : puppet->FrontLeftWeaponHolder())
                               : (isFlipped ? puppet->FrontRightWeaponHolderFlipped() : puppet->FrontRightWeaponHolder());
    const auto held = holder ? holder->Component() : Engine::Ref<Rig::WeaponVisual>();
    Engine::Ref<Engine::Object> loose;
    if (held) {
        const auto pools = ::Util::Pooling::PoolManager::Instance;
        loose = Engine::Instantiate(held->Owner(), pools ? pools->ParentlessTransform() : Engine::Ref<Engine::Object>());
        loose->SetPosition(held->Owner().Position());
        loose->SetRotation(held->Owner().Rotation());
        loose->Visit([](Engine::Object& part) {
            part.SetLayer(::Character::Character::BattleLayer());
            return true;
        });
        // An item without visuals gets a mass of 1.
        if (const auto visual = loose->Get<Rig::WeaponVisual>())
            visual->SetPhysicsEnabled(true, weapon->item->ItemVisuals ? weapon->item->ItemVisuals->GetMass() : 1, SecondsUntilClear);
    }
    // Reached even when the holder showed no weapon: the hand is still disabled and the entry
    // recorded, but with an empty reference, which is returned too.
    character->SetHandHeldEnabled(hand, false);
    ::Battles::BattleController::Instance->DetachedWeaponVisualData.push_back({character, hand, loose});
    return loose;
}

}
