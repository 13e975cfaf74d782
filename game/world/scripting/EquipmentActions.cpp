/*
 * Puts on, takes off or restores one piece of what a character wears or holds. Each action ends in
 * a call of Wear with a type, a hand and the visuals for that place, where null visuals empty it.
 * Wear changes an NPC's own appearance record first and the puppet second, so a change made while
 * there is no puppet is still recorded. The reset only reads the designed look and wears what it
 * finds there.
 */
#include "game/world/scripting/EquipmentActions.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/items/EquipmentType.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/world/characters/NPC.h"

#include <algorithm>

REFLECT(World::Actions::EquipItemVisualsAction, World::Actions::CharacterAction)
    FIELD(itemVisuals)
    FIELD(equipInRightHand)
END
REFLECT(World::Actions::UnequipItemVisualsAction, World::Actions::CharacterAction)
    FIELD(equipmentType)
    FIELD(rightHand)
END
REFLECT(World::Actions::ResetItemVisualsAction, World::Actions::CharacterAction)
    FIELD(equipmentType)
    FIELD(isRightHand)
END

namespace World::Actions {

using Visuals = Engine::Asset<ItemVisuals>;
using Look = ::Character::CharacterAppearanceData;

static bool IsOfType(const Visuals& visuals, EquipmentType type) { return visuals && visuals->equipmentType == type; }

// Each hand has its own field, which is simply overwritten, also with null. All other types share
// one list, and for them isRightHand has no effect.
static void Change(Look& look, EquipmentType type, bool isRightHand, const Visuals& visuals) {
    if (type == EquipmentType::HandHeld) {
        (isRightHand ? look._rightHandHeldItemVisuals : look._leftHandHeldItemVisuals) = visuals;
        return;
    }
    // The list may be missing. It is created even when a piece is only taken off, and then stays
    // empty.
    if (!look._equipmentItemVisuals) look._equipmentItemVisuals = Engine::MakeShared<std::vector<Visuals>>();
    auto& worn = *look._equipmentItemVisuals;
    // The old piece goes before the new one is appended, so a type that occurs once still occurs
    // once: helmet and boots with a new helmet become boots and new helmet.
    const auto old = std::ranges::find_if(worn, [type](const Visuals& each) { return IsOfType(each, type); });
    if (old != worn.end()) worn.erase(old);
    if (visuals) worn.push_back(visuals);
}

void ItemVisualsAction::Wear(Who character, EquipmentType type, bool isRightHand, const Visuals& visuals) {
    // First the person's own record, which makes each figure that he gets; then the one that is seen.
    const auto npc = Engine::RefCast<::Character::NPC>(character);
    if (npc && npc->HumanoidAppearanceDataInstance()) Change(*npc->HumanoidAppearanceDataInstance(), type, isRightHand, visuals);
    // Without a puppet the record is enough. This must come before the cast, or a missing puppet
    // would end in the error meant for a puppet of another kind.
    if (!character->PuppetController()) return;
    const auto puppet = Engine::RefCast<::Character::HumanoidPuppetController>(character->PuppetController());
    if (!puppet) throw Engine::InvalidOperationError("Character did not have a humanoid puppet controller!");
    if (type != EquipmentType::HandHeld) puppet->LoadEquipmentItemVisuals(type, visuals, character->Gender, true);
    else if (isRightHand) puppet->LoadRightHandHeldItemVisuals(visuals, character->Gender);
    else puppet->LoadLeftHandHeldItemVisuals(visuals, character->Gender);
}

// itemVisuals must be set, since its own type picks the place.
void EquipItemVisualsAction::InvokeInternal(Who character) { Wear(character, itemVisuals->equipmentType, equipInRightHand, itemVisuals); }

UnequipItemVisualsAction::UnequipItemVisualsAction() : equipmentType{} {}
void UnequipItemVisualsAction::InvokeInternal(Who character) { Wear(character, equipmentType, rightHand, nullptr); }

ResetItemVisualsAction::ResetItemVisualsAction() : equipmentType{} {}
void ResetItemVisualsAction::InvokeInternal(Who character) {
    const auto npc = Engine::RefCast<::Character::NPC>(character);
    // Stays null if the character is no NPC, has no designed look or was designed without such a
    // piece; Wear then empties the place.
    Visuals designed;
    if (npc && npc->HumanoidAppearanceData()) {
        const Look& look = npc->HumanoidAppearanceData()->_characterAppearanceData;
        if (equipmentType == EquipmentType::HandHeld)
            designed = isRightHand ? look._rightHandHeldItemVisuals : look._leftHandHeldItemVisuals;
        else if (look._equipmentItemVisuals)
            for (const Visuals& each : *look._equipmentItemVisuals)
                if (!designed && IsOfType(each, equipmentType)) designed = each;
    }
    Wear(character, equipmentType, isRightHand, designed);
}

}
