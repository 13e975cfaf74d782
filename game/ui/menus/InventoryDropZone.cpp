/*
 * Handles drops that name no particular slot. The plain zone takes off what is worn; the automatic
 * one takes what isn't worn and puts it on, or offers to consume it. Their CanDrop methods split
 * on equippedInSlot, so one item never suits both. Changes to the player are followed by a reload
 * of the inventory view, but consuming waits for an answer: AskToConsume returns at once and its
 * callback does the rest.
 */
#include "game/ui/menus/InventoryDropZone.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/InventoryView.h"

#include <initializer_list>

REFLECT(UI::InventoryDropZone, Engine::UiComponent)
    FIELD(_isLowPriority)
END
REFLECT(UI::InventoryAutomaticEquipmentDropZone, UI::InventoryDropZone)
END

namespace UI {

using ::Character::Player;
using enum ItemSlotType;

bool InventoryDropZone::CanDrop(const Engine::Shared<PersistentItem>& item) const {
    // Taking a piece off needs room in the bag, so a full bag refuses it.
    return item->equippedInSlot != None && Player::Current()->GetFreeInventorySlotsCount() > 0;
}

void InventoryDropZone::Drop(const Engine::Shared<PersistentItem>& item) {
    Player::Current()->UnequipItem(item, true, true);
    InventoryView::Reload();
}

bool InventoryAutomaticEquipmentDropZone::CanDrop(const Engine::Shared<PersistentItem>& item) const {
    return item->equippedInSlot == None && (item->GetPrimarySlotType() != None || Player::CanConsume(*item));
}

// The first free slot, else the last one named, whose piece makes room.
static ItemSlotType FreeSlot(std::initializer_list<ItemSlotType> slots) {
    for (const ItemSlotType slot : slots)
        if (!Player::Current()->GetInventoryItemInSlot(slot)) return slot;
    // The list must not be empty. With all four ring slots taken the answer is Finger1, which is
    // why callers name their first choice again at the end.
    return *(slots.end() - 1);
}

static std::string QuestionBefore(ConsumableAnimationType movement) {
    switch (movement) {
        case ConsumableAnimationType::Use: return "Inventory/ConfirmUse";
        case ConsumableAnimationType::Eat: return "Inventory/ConfirmEat";
        case ConsumableAnimationType::Drink: return "Inventory/ConfirmDrink";
        default: return {};
    }
}

static void AskToConsume(const Engine::Shared<PersistentItem>& item) {
    const std::string question = QuestionBefore(ConsumableTypeExtensions::GetAnimationType(item->item->GetConsumableType()));
    // An animation type without a question ends here, and the item isn't consumed.
    if (question.empty() || Player::Current()->IsConsuming()) return;
    const auto ask = Services::Instance->UIManager()->ConfirmPopup;
    // The lambda holds its own handle to the item, which keeps it alive until the popup is
    // answered.
    const auto consume = [item](bool yes) {
        // Asked a second time because the player may have begun to consume something while the
        // popup was open.
        if (!yes || Player::Current()->IsConsuming()) return;
        Player::Current()->ConsumeItem(item, true);
        InventoryView::Reload();
    };
    ask->QueryInput(::Localization::LocalizationHelper::GetLocalizedString(question, item->Name()), {ask, consume});
}

void InventoryAutomaticEquipmentDropZone::Drop(const Engine::Shared<PersistentItem>& item) {
    const auto player = Player::Current();
    ItemSlotType slot = item->GetPrimarySlotType();
    if (item->item->ItemType == ItemType::Consumable) {
        // A free belt slot comes before consuming. Only if there is none, or the item can't go on
        // the belt, is the player asked; if it can't be consumed either, its primary slot is kept.
        const ItemSlotType free = item->CanBeEquippedInSlot(Consumable1) ? player->GetFreeConsumableSlot() : None;
        if (free == None && Player::CanConsume(*item)) return AskToConsume(item);
        if (free != None) slot = free;
    } else if (slot == HandHeldLeft) slot = FreeSlot({HandHeldLeft, HandHeldRight, HandHeldLeft});
    else if (slot == HandHeldRight) slot = FreeSlot({HandHeldRight, HandHeldLeft, HandHeldRight});
    else if (slot == Finger1) slot = FreeSlot({Finger1, Finger2, Finger3, Finger4, Finger1});
    player->EquipItem(item, slot, true);
    InventoryView::Reload();
}

}
