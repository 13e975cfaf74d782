/*
 * Runs one belt slot: enabling it reads the slot's item from the fighter and keeps its kind, a tap
 * uses the item and a hold explains it. Tap and hold ask the fighter anew through GetConsumable,
 * where a closed slot, an empty one and one with something else in it all come out as null.
 * ConsumableType is set on enabling alone, and the turn panel reads it to tell health potions from
 * the rest.
 */
#include "game/battles/BattlePlayerRegularConsumablePanel.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/menus/InventoryItem.h"

REFLECT(Battles::UI::BattlePlayerRegularConsumablePanel, Battles::UI::HoldableButton)
    FIELD(_itemSlotType)
    FIELD(_inventoryItem)
    FIELD(_lock)
    FIELD(_buttonSound)
END

namespace Battles::UI {

bool BattlePlayerRegularConsumablePanel::IsUnlocked() const { return Fighter() && Fighter()->IsItemSlotUnlocked(_itemSlotType); }

Engine::Shared<PersistentItem> BattlePlayerRegularConsumablePanel::GetConsumable() const {
    const auto item = IsUnlocked() ? Fighter()->GetInventoryItemInSlot(_itemSlotType) : nullptr;
    return item && item->item && item->item->ItemType == ::ItemType::Consumable ? item : nullptr;
}

void BattlePlayerRegularConsumablePanel::OnEnabled() {
    HoldableButton::OnEnabled();
    const auto item = GetConsumable();
    ConsumableType = item ? item->item->GetConsumableType() : ::ConsumableType::None;
    // Called for an empty slot as well, with null, so that the view hears of it.
    if (_inventoryItem) _inventoryItem->SetItem(item, Fighter() ? Fighter()->Gender : ::Character::Gender{}, {}, false, {});
    if (_lock) _lock->SetActive(!IsUnlocked());
}

void BattlePlayerRegularConsumablePanel::Allow(bool isAllowed) { SetInteractable(isAllowed && IsUnlocked()); }
void BattlePlayerRegularConsumablePanel::SetSelected(bool isSelected) { ::UI::Highlight::Show(&Owner(), isSelected, 1.1f); }

void BattlePlayerRegularConsumablePanel::SetBeckons(bool beckons) {
    ::UI::Highlight::ShowAtOnce(&Owner(), false);
    if (!beckons) return;
    // Loops without end: 0.45 seconds up to 1.2 and 0.45 back, so one swing takes 0.9 seconds.
    Engine::ScaleTo(Owner(), {1.2f, 1.2f, 1}, 0.45f).SetEase(Engine::Ease::InOutSine).SetLoops(-1, Engine::LoopKind::BackAndForth);
}

void BattlePlayerRegularConsumablePanel::OnTapped() {
    if (_buttonSound) Engine::Sound::Play(_buttonSound);
    Consume();
}

void BattlePlayerRegularConsumablePanel::Consume() {
    // The item is looked up again at the tap, since it may have changed since the panel was
    // enabled. The fight is told the slot, not the item.
    if (!HasChosen() && GetConsumable()) BattleController::Instance->ChooseConsumable(_itemSlotType);
}

void BattlePlayerRegularConsumablePanel::OpenDescription() {
    // A closed slot explains its padlock, while an open but empty one stays silent.
    if (!IsUnlocked()) return Explain(ItemSlotTypeExtensions::GetReasonOfPadlock());
    const auto item = GetConsumable();
    if (!item) return;
    Explain(item->item->GetName() + "\n<size=80%>" +
        ConsumableTypeExtensions::GetLocalizedBattleDescription(item->item->GetConsumableType(), Fighter(), item));
}

}
