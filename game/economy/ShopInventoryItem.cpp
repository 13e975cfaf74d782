/*
 * Shows one item with its name and price in a shop cell and passes a press on to ShopView. The
 * item itself is held by the inventory cell inside, so GetItem and every price start from there.
 * ShopTab and IsEssenceCost pick one of four prices and must be set before SetItem, which writes
 * the price at once.
 */
#include "game/economy/ShopInventoryItem.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/economy/ShopView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/StringExtensions.h"

REFLECT_ENUM(UI::ShopTab, None, Buy, Sell)
REFLECT(UI::ShopInventoryItem, Engine::Component)
    FIELD(_inventoryGridItem)
    FIELD(_itemNameLabel)
    FIELD(_itemValueLabel)
    FIELD(_selectionHighlight)
    OPERATION(InspectItem)
END

namespace UI {

using ::Util::ExtensionMethods::StringExtensions::AddColorTag;

const Engine::Shared<PersistentItem>& ShopInventoryItem::GetItem() const { return _inventoryGridItem->GetItem(); }
bool ShopInventoryItem::IsVisible() const { return Owner().IsActive() && GetItem(); }
void ShopInventoryItem::SetHighlight(bool isOn) { _selectionHighlight->SetActive(isOn); }

void ShopInventoryItem::SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, bool disableIfEquipped) {
    _inventoryGridItem->SetItem(item, gender, {}, disableIfEquipped, {});
    // A worn item hides the cell only if the caller asks for it. An emptied cell keeps its old
    // labels, which nobody sees.
    Owner().SetActive(item && !(disableIfEquipped && item->equippedInSlot != ItemSlotType::None));
    if (!item) return;
    _itemNameLabel->SetText(AddColorTag(item->Name(), RarityExtensions::GetRarityColor(item->item->Rarity)));
    UpdatePrice();
}

int ShopInventoryItem::GetPrice() const {
    const PersistentItem& item = *GetItem();
    // Anything other than Sell counts as buying, None included. The cell must hold an item, as it
    // is dereferenced without a test.
    if (ShopTab == UI::ShopTab::Sell) return IsEssenceCost ? item.GetEssenceSellPrice() : item.GetSellPrice();
    return IsEssenceCost ? item.GetEssenceShopBuyPrice() : item.GetShopBuyPrice();
}

void ShopInventoryItem::UpdatePrice() {
    if (!GetItem()) return;
    const ResourceType currency = IsEssenceCost ? ResourceType::Essence : ResourceType::Gold;
    const int price = GetPrice();
    const std::string text =
        "<voffset=0.1em>" + std::to_string(price) + "</voffset><size=120%>" + ResourceTypeExtensions::GetSpriteAsset(currency) + "</size>";
    // A price that the player receives is never red. With 100 gold, a ware for 100 stays plain and
    // one for 101 turns red.
    const bool isTooDear = ShopTab == UI::ShopTab::Buy && ::Character::Player::Current()->GetResource(currency) < price;
    _itemValueLabel->SetText(isTooDear ? "<color=red>" + text + "</color>" : text);
}

void ShopInventoryItem::InspectItem() { Services::Instance->UIManager()->AccessView<ShopView>()->InspectShopInventoryItem(this); }

}
