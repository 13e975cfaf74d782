#include "game/ui/menus/CraftingItemSelectionPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiEvents.h"
#include "game/character/Player.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::CraftingItemSelectionPanel, Engine::Component)
END

namespace UI {

using ::Character::Player;
using ControllerSupport::ControllerSelectableState;
using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;

void CraftingItemSelectionPanel::OnCreated() {
    Component::OnCreated();
    _inventoryGridItems = Owner().FindAllBelow<InventoryGridItem>(true);
    for (const auto& slot : Owner().FindAllBelow<InventoryEquipmentSlot>(true))
        if (!slot->IsConsumableSlot()) _equipmentSlots.push_back(slot);
    _cells.assign(_inventoryGridItems.begin(), _inventoryGridItems.end());
    _cells.insert(_cells.end(), _equipmentSlots.begin(), _equipmentSlots.end());
}

void CraftingItemSelectionPanel::OnEnabled() {
    Component::OnEnabled();
    LoadInventory();
    if (GameInput::IsUsingGamepad() && !_cells.empty()) Select(_cells.front());
}

void CraftingItemSelectionPanel::OnDisabled() {
    Select({});
    Component::OnDisabled();
}

bool CraftingItemSelectionPanel::Takes(const OwnedItem& item) const { return item && ValidItemPredicate && ValidItemPredicate(*item); }

void CraftingItemSelectionPanel::LoadInventory() {
    const auto player = Player::Current();
    const InventoryItem::OnClick onClick{this, &CraftingItemSelectionPanel::OnItemClicked};
    for (int i = 0; i < static_cast<int>(_inventoryGridItems.size()); ++i) {
        const auto& cell = _inventoryGridItems[static_cast<std::size_t>(i)];
        cell->GridIndex = i;
        cell->SetItem(player->GetInventoryItemAtIndex(i), player->Gender, {}, true, onClick);
    }
    for (const auto& slot : _equipmentSlots) {
        const auto worn = std::find_if(player->Inventory.begin(), player->Inventory.end(),
            [&slot](const OwnedItem& item) { return item->equippedInSlot == slot->ItemSlotType(); });
        slot->SetItem(worn == player->Inventory.end() ? OwnedItem() : *worn, player->Gender, {}, onClick);
    }
    for (const auto& cell : _cells) cell->SetCrossedOut(cell->GetItem() && !Takes(cell->GetItem()));
}

void CraftingItemSelectionPanel::OnItemClicked(Engine::Ref<InventoryItem> icon) {
    if (icon && Takes(icon->GetItem()))
        ::UIManager::Current()->CompareItemPopup->InspectItem(icon->GetItem(), Player::Current(),
            CompareEntryContext::BloodstoneCraftingItemSelection, {this, &CraftingItemSelectionPanel::OnItemAction}, true);
}

void CraftingItemSelectionPanel::OnItemAction(CompareItemPopupEntryAction action, OwnedItem item) {
    if (action == CompareItemPopupEntryAction::Select && ItemSelectedAction) ItemSelectedAction(item);
}

// --- keys and gamepads ---

void CraftingItemSelectionPanel::Select(Engine::Ref<InventoryCell> cell) {
    if (_selectedCell) _selectedCell->SetSelectableState(ControllerSelectableState::Default, !cell);
    _selectedCell = cell;
    if (cell) cell->SetSelectableState(ControllerSelectableState::Selected, false);
}

// To what lies nearest in this direction, however the page is laid out.
void CraftingItemSelectionPanel::Navigate() {
    Engine::Vector2 direction;
    if (!GameInput::Instance->TryGetNavigationDirection(direction)) return;
    const bool isSideways = std::abs(direction.X) > std::abs(direction.Y);
    const float sign = (isSideways ? direction.X : direction.Y) > 0 ? 1.0f : -1.0f;
    const auto from = _selectedCell->Owner().Position();
    Engine::Ref<InventoryCell> nearest;
    float least = 0;
    for (const auto& cell : _cells) {
        const auto to = cell->Owner().Position();
        const float ahead = sign * (isSideways ? to.X - from.X : to.Y - from.Y);
        const float aside = std::abs(isSideways ? to.Y - from.Y : to.X - from.X);
        const float distance = ahead + 2 * aside;
        if (ahead <= 0.001f || ahead < aside / 2 || (nearest && distance >= least)) continue;
        nearest = cell;
        least = distance;
    }
    if (nearest) Select(nearest);
}

void CraftingItemSelectionPanel::OnFrame() {
    const auto interface = ::UIManager::Current();
    if (!interface || interface->ConfirmPopup->IsShown() || interface->CompareItemPopup->Owner().IsActive()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        if (CloseRequestedAction) CloseRequestedAction();
        return;
    }
    if (!GameInput::IsUsingGamepad() || _cells.empty()) return;
    Engine::UiEvents::Select(nullptr);
    if (!_selectedCell) Select(_cells.front());
    Navigate();
    if (GameInput::WasSubmitted()) OnItemClicked(_selectedCell->InventoryItem());
}

}
