/*
 * Shows one reward of a quest, either as a number in a label or as an item in a widget. For an
 * item the amount is taken as an id and looked up in the item repository. A click on the widget
 * and a call of Click both end in OnItemClicked, which opens the compare popup on that item.
 */
#include "game/ui/menus/QuestRewardEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryItem.h"

REFLECT(UI::QuestRewardEntry, Engine::Component)
    FIELD(_amountLabel)
    FIELD(_inventoryItem)
END

namespace UI {

using ::Character::Player;

void QuestRewardEntry::SetReward(ResourceType type, int amount) {
    // The check leans on Gold being the lowest and Essence the highest value of the enum; a type
    // added outside that span would throw here.
    if (type < ResourceType::Gold || type > ResourceType::Essence)
        throw Engine::OutOfRangeError("resourceType", static_cast<long long>(type));
    if (type != ResourceType::Item) return _amountLabel->SetText(std::to_string(amount));
    if (const auto item = Services::Instance->ItemRepository()->GetItem(amount))
        _inventoryItem->SetItem(
            Engine::MakeShared<PersistentItem>(item), Player::Current()->Gender, nullptr, false, {this, &QuestRewardEntry::OnItemClicked});
}

// What decides is whether the widget holds an item, so an entry that was only ever given a sum
// ignores Click.
bool QuestRewardEntry::IsClickable() const { return _inventoryItem && _inventoryItem->GetItem(); }
void QuestRewardEntry::Click() {
    if (IsClickable()) OnItemClicked(_inventoryItem);
}

void QuestRewardEntry::OnItemClicked(Engine::Ref<InventoryItem> item) {
    Services::Instance->UIManager()->CompareItemPopup->InspectItem(
        item->GetItem(), Player::Current(), CompareEntryContext::GenericInspect, {}, true);
}

}
