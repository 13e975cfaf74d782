/*
 * Lets the player pick one item, from the bag or from the worn slots, for a station that decides
 * through a predicate what it takes. The cells are collected once on creation and filled anew
 * whenever the page is enabled. A click and the gamepad's submit both end in OnItemClicked, which
 * opens the compare popup, and the popup's answer reaches the station through OnItemAction. The
 * predicate has to be set before the items are loaded, because that is when cells are crossed out.
 */
#include "game/ui/menus/CraftingItemSelectionPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiEvents.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/BagNavigation.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/InventoryView.h"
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
    // Grid cells come before the slots, so _cells.front(), where the gamepad starts, is a bag cell
    // whenever there is one.
    _cells.assign(_inventoryGridItems.begin(), _inventoryGridItems.end());
    _cells.insert(_cells.end(), _equipmentSlots.begin(), _equipmentSlots.end());
}

void CraftingItemSelectionPanel::OnEnabled() {
    Component::OnEnabled();
    EquipmentSlots::ShowFigure();
    LoadInventory();
    if (GameInput::IsUsingGamepad() && !_cells.empty()) Select(_cells.front());
}

void CraftingItemSelectionPanel::OnDisabled() {
    // HideFigure goes through Services::Instance, so this part is left out once the services are
    // gone.
    if (!Services::IsQuittingOrPaused && Services::Instance) {
        EquipmentSlots::HideFigure();
        Select({});
    }
    Component::OnDisabled();
}

// Without a predicate nothing is taken: each filled cell is crossed out and clicks have no effect.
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
        // Worn items stand in the same inventory list and are found by the slot they are marked
        // with. Without a match the slot is given an empty item, so it doesn't keep one from an
        // earlier load.
        const auto worn = std::find_if(player->Inventory.begin(), player->Inventory.end(),
            [&slot](const OwnedItem& item) { return item->equippedInSlot == slot->ItemSlotType(); });
        slot->SetItem(worn == player->Inventory.end() ? OwnedItem() : *worn, player->Gender, {}, onClick);
        slot->SetVisualsOverridenIconEnabled(static_cast<bool>(player->GetRelicInSlot(slot->ItemSlotType())));
    }
    // Takes says no to an empty cell too, hence the separate test that keeps empty cells
    // uncrossed.
    for (const auto& cell : _cells) cell->SetCrossedOut(cell->GetItem() && !Takes(cell->GetItem()));
}

void CraftingItemSelectionPanel::OnItemClicked(Engine::Ref<InventoryItem> icon) {
    // Crossed-out cells keep their click handler, so the item is tested again here.
    if (icon && Takes(icon->GetItem()))
        ::UIManager::Current()->CompareItemPopup->InspectItem(icon->GetItem(), Player::Current(),
            CompareEntryContext::BloodstoneCraftingItemSelection, {this, &CraftingItemSelectionPanel::OnItemAction}, true);
}

void CraftingItemSelectionPanel::OnItemAction(CompareItemPopupEntryAction action, OwnedItem item) {
    if (action == CompareItemPopupEntryAction::None) return;
    if (action != CompareItemPopupEntryAction::Select)
        throw Engine::InvalidOperationError("Invalid Action while in Bloodstone Crafting Item Selection!");
    if (ItemSelectedAction) ItemSelectedAction(item);
}

// --- keys and gamepads ---

void CraftingItemSelectionPanel::Select(Engine::Ref<InventoryCell> cell) {
    // The old cell is reset before the new one is marked, so selecting the same cell twice leaves
    // it Selected. The flag is true only when no cell follows.
    if (_selectedCell) _selectedCell->SetSelectableState(ControllerSelectableState::Default, !cell);
    _selectedCell = cell;
    if (cell) cell->SetSelectableState(ControllerSelectableState::Selected, false);
}

// As in the bag.
void CraftingItemSelectionPanel::Navigate() {
    const BagStep step = BagStep::Read();
    if (!step) return;
    const auto slotOf = [this](ItemSlotType type) -> Engine::Ref<InventoryCell> {
        const auto found = std::ranges::find(_equipmentSlots, type, [](const auto& slot) { return slot->ItemSlotType(); });
        return found == _equipmentSlots.end() ? nullptr : *found;
    };
    constexpr int Columns = InventoryView::GridColumns;
    if (const auto slot = Engine::RefCast<InventoryEquipmentSlot>(_selectedCell)) {
        const auto* const here = SlotNeighbours::Of(slot->ItemSlotType());
        if (!here) return;
        // A neighbouring slot wins; without one, only a step to the right leaves the body, for the
        // first bag cell of the slot's row.
        if (const auto next = slotOf(here->Towards(step))) Select(next);
        else if (step.X > 0) Select(_inventoryGridItems[static_cast<std::size_t>(here->Row * Columns)]);
        return;
    }
    const int index = Engine::RefCast<InventoryGridItem>(_selectedCell)->GridIndex;
    const int column = index % Columns + step.X, lastRow = static_cast<int>(_inventoryGridItems.size()) / Columns - 1;
    if (column < 0) return Select(slotOf(ItemSlotType::Body));
    // Steps past the right, upper or lower edge stay at the edge. With 5 columns and 20 cells, a
    // step right from index 9 gives column 5, cut to 4, in row 1: 4 + 5 = 9 again.
    const int next = std::min(column, Columns - 1) + Columns * std::clamp(index / Columns + step.Y, 0, lastRow);
    Select(_inventoryGridItems[static_cast<std::size_t>(next)]);
}

void CraftingItemSelectionPanel::OnFrame() {
    if (!GameInput::Hears(*this)) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        if (CloseRequestedAction) CloseRequestedAction();
        return;
    }
    if (!GameInput::IsUsingGamepad() || _cells.empty()) return;
    Engine::UiEvents::Select(nullptr);
    // Navigate and the submit below need a selected cell, and there is none yet if the player
    // takes up the gamepad while the page is open.
    if (!_selectedCell) Select(_cells.front());
    Navigate();
    if (GameInput::WasSubmitted()) OnItemClicked(_selectedCell->InventoryItem());
}

}
