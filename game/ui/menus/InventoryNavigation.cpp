/*
 * Moves a gamepad selection through the equipment slots, the grid and the open consumable slots,
 * and carries an item from cell to cell. With a gamepad, OnFrame handles movement first, then pick
 * up, submit, cancel and the helmet toggle. Moves end in Select, which keeps _currentZone,
 * _selectedIndex and _selectedCell in step. _heldItem and _heldCell are set and cleared together,
 * and while an item is held, the searches in grid and equipment skip cells that refuse it.
 * ResetControllerSelection has to fill the slot lists before any of this works. A tutorial target
 * overrides the free choice of cells.
 */
#include "engine/input/InputAction.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiEvents.h"
#include "game/character/Player.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/BagNavigation.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/InventoryDragProxy.h"
#include "game/ui/menus/InventoryView.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

// The inventory in the hands of somebody with a gamepad.
namespace UI {

using ::Character::Player;
using ::Util::ExtensionMethods::InputExtensions;
using ControllerSupport::ControllerSelectableState;
using ControllerSupport::GameInput;
using enum ItemSlotType;

// Gives the position of the first entry for this slot, or -1 if the list has none.
template <class T>
static int IndexOfSlot(const std::vector<Engine::Ref<T>>& slots, ItemSlotType slot) {
    const auto found = std::find_if(slots.begin(), slots.end(), [slot](const auto& entry) { return entry->ItemSlotType() == slot; });
    return found == slots.end() ? -1 : static_cast<int>(found - slots.begin());
}

// --- who is selected ---

void InventoryView::ResetControllerSelection() {
    _equipmentSlots.clear();
    _consumableSlots.clear();
    for (const auto& slot : _allSlots) {
        // A consumable slot that is still closed goes into neither list, so the gamepad can't
        // reach it. Closed equipment slots stay selectable.
        if (!slot->IsConsumableSlot()) _equipmentSlots.push_back(slot);
        else if (Player::Current()->IsItemSlotUnlocked(slot->ItemSlotType())) _consumableSlots.push_back(slot);
    }
    _heldItem = nullptr;
    _heldCell = nullptr;
    _currentZone = InventoryZone::Grid;
    // Outside the tutorial the target is -1, which becomes 0, the first cell.
    _selectedIndex = std::max(GetTutorialTargetGridIndex(), 0);
    // Without a gamepad only zone and index are noted. OnFrame selects that cell once a gamepad is
    // used.
    if (GameInput::IsUsingGamepad()) Select(_currentZone, _selectedIndex);
}

void InventoryView::ClearControllerSelection() {
    ClearHeldItem();
    if (_selectedCell) _selectedCell->SetSelectableState(ControllerSelectableState::Default, false);
    // Zone and index are kept, so OnFrame can return to the same place when the gamepad comes
    // back.
    _selectedCell = nullptr;
}

// Gives an empty Ref when the index lies outside the zone's list, so callers have to check it.
Engine::Ref<InventoryCell> InventoryView::SelectedCell() const {
    const auto in = [this](const auto& cells) -> Engine::Ref<InventoryCell> {
        if (_selectedIndex < 0 || _selectedIndex >= static_cast<int>(cells.size())) return {};
        return cells[static_cast<std::size_t>(_selectedIndex)];
    };
    return _currentZone == InventoryZone::Grid ? in(_inventoryGridItems)
                                               : in(_currentZone == InventoryZone::Equipment ? _equipmentSlots : _consumableSlots);
}

void InventoryView::Select(InventoryZone zone, int index) {
    _currentZone = zone;
    _selectedIndex = index;
    const auto look = [this](const Engine::Ref<InventoryCell>& cell, bool isSelected) {
        // The two states are joined as bits, so the cell an item was just taken from shows as
        // selected and held at once.
        const int state = (isSelected ? static_cast<int>(ControllerSelectableState::Selected) : 0) |
            (cell == _heldCell ? static_cast<int>(ControllerSelectableState::Held) : 0);
        cell->SetSelectableState(static_cast<ControllerSelectableState>(state), false);
    };
    const auto selected = SelectedCell();
    // The cell left behind loses its selected mark but keeps the held one if the item came from
    // there.
    if (_selectedCell && _selectedCell != selected) look(_selectedCell, false);
    _selectedCell = selected;
    if (!selected) return;
    look(selected, true);
    if (_heldItem) _inventoryDragProxy->PositionAtTransform(&selected->Owner());
}

// With empty hands every cell will do, so the same searches serve for plain moving and for
// carrying.
bool InventoryView::Takes(const InventoryCell& cell) const { return !_heldItem || cell.CanDrop(_heldItem); }

// --- each frame ---

void InventoryView::OnFrame() {
    const bool isHeard = GameInput::Hears(*this);
    if (!GameInput::IsUsingGamepad()) {
        // Changing to another input device also lets go of a held item, since
        // ClearControllerSelection calls ClearHeldItem.
        if (_selectedCell) ClearControllerSelection();
        // The lesson lets nobody out with empty hands, so keys must do, too.
        if (const int taught = GetTutorialTargetGridIndex(); taught >= 0 && isHeard && GameInput::WasSubmitted())
            TakeUp(_inventoryGridItems[static_cast<std::size_t>(taught)]->GetItem(), GetTutorialTargetEquipmentSlot());
        return;
    }
    if (!isHeard) return;
    Engine::UiEvents::Select(nullptr);
    if (!_selectedCell) {  // he took the gamepad just now, perhaps in the middle of the lesson
        const int taught = GetTutorialTargetGridIndex();
        Select(taught < 0 ? _currentZone : InventoryZone::Grid, taught < 0 ? _selectedIndex : taught);
    }
    Navigate();
    if (InputExtensions::Triggered(GameInput::FindAction("Inventory/Pickup & Drop"))) PickUpOrDrop();
    if (GameInput::WasSubmitted()) Submit();
    if (_heldItem && GameInput::WasCancelled()) {
        // Picking up changed nothing in the player's inventory, so to cancel it is enough to let
        // go and show the cells again.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        ClearHeldItem();
        LoadInventory();
    }
    if (InputExtensions::Triggered(GameInput::FindAction("Inventory/Toggle Hide Helmet")))
        ::Util::ExtensionMethods::InteractableExtensionMethods::Click(_hideHelmetToggle);
}

void InventoryView::Navigate() {
    const BagStep step = BagStep::Read();
    if (!step) return;
    switch (_currentZone) {
        case InventoryZone::Equipment: return NavigateEquipment(step);
        case InventoryZone::Grid: return NavigateGrid(step);
        case InventoryZone::Consumables: return NavigateConsumables(step);
    }
}

// --- around the figure ---

void InventoryView::NavigateEquipment(BagStep step) {
    const auto current = SelectedCell();
    const auto* const here =
        current ? SlotNeighbours::Of(_equipmentSlots[static_cast<std::size_t>(_selectedIndex)]->ItemSlotType()) : nullptr;
    if (!here) return;
    // While the tutorial has a target slot, there is no moving between equipment slots. Only the
    // way right, back to the grid, stays open.
    if (GetTutorialTargetEquipmentSlot() == None) {
        // On past what doesn't take the thing in his hand. Ways may lead round in a circle.
        const auto* next = here;
        // Takes at most as many steps as there are slots, so a circle of slots that all refuse the
        // item comes to an end.
        for (std::size_t i = 0; next && i < _equipmentSlots.size(); ++i) {
            next = SlotNeighbours::Of(next->Towards(step));
            // A neighbour without an entry in the list gives -1 and is passed over like one that
            // refuses the item.
            const int index = next ? IndexOfSlot(_equipmentSlots, next->Slot) : -1;
            if (index >= 0 && Takes(*_equipmentSlots[static_cast<std::size_t>(index)])) return Select(InventoryZone::Equipment, index);
        }
    }
    // Reached only when no slot was found in that direction. The grid is entered at the height of
    // the figure's row: row 2 gives start 10, the first cell of the third grid row.
    if (step.X > 0) EnterGrid(here->Row * GridColumns, {1, 0});
}

// The tutorial's slot goes first, then the first slot that takes the held item, and Body only with
// empty hands. If the wanted slot isn't found, the selection stays where it is.
void InventoryView::EnterEquipment() {
    int index = IndexOfSlot(_equipmentSlots, Body);
    if (const ItemSlotType target = GetTutorialTargetEquipmentSlot(); target != None) index = IndexOfSlot(_equipmentSlots, target);
    else if (_heldItem) {
        const auto taker = std::find_if(_equipmentSlots.begin(), _equipmentSlots.end(), [this](const auto& slot) { return Takes(*slot); });
        index = taker == _equipmentSlots.end() ? -1 : static_cast<int>(taker - _equipmentSlots.begin());
    }
    if (index >= 0) Select(InventoryZone::Equipment, index);
}

// --- in the bag ---

int InventoryView::FindNextValidGridIndex(int start, BagStep step) const {
    // Walks in a straight line from start, which is tried too, to the edge of the grid. From 7
    // with step {1, 0} it tries 7, 8 and 9, then column 5 ends it with -1. The step must not be
    // {0, 0}, or a refusing cell would be tried forever, and the grid needs all GridColumns *
    // GridRows cells.
    for (int column = start % GridColumns, row = start / GridColumns; column >= 0 && column < GridColumns && row >= 0 && row < GridRows;
        column += step.X, row += step.Y) {
        const int index = row * GridColumns + column;
        if (Takes(*_inventoryGridItems[static_cast<std::size_t>(index)])) return index;
    }
    return -1;
}

void InventoryView::EnterGrid(int start, BagStep step) {
    int index = GetTutorialTargetGridIndex();
    if (index < 0) index = FindNextValidGridIndex(start, step);
    // If the straight line had no fitting cell, the first one from the top left is taken. If there
    // is none at all, the selection doesn't move.
    for (int i = 0; index < 0 && i < GridColumns * GridRows; ++i)
        if (Takes(*_inventoryGridItems[static_cast<std::size_t>(i)])) index = i;
    if (index >= 0) Select(InventoryZone::Grid, index);
}

void InventoryView::NavigateGrid(BagStep step) {
    // In the lesson the selection stays on the target cell and leaves it only to the left, with
    // the item in hand.
    if (GetTutorialTargetGridIndex() >= 0) {
        if (step.X < 0 && _heldItem) EnterEquipment();
        return;
    }
    // From index 7 one step down gives column 2 and row 2, which is index 12.
    const int column = _selectedIndex % GridColumns + step.X, row = _selectedIndex / GridColumns + step.Y;
    if (column < 0) return EnterEquipment();
    if (row < 0 || row >= GridRows) {
        // Leaving at the top or at the bottom leads to the consumable slots, if at least one takes
        // what is held. This also keeps an empty list away from the line below, where the index
        // would become -1.
        const bool isOpen =
            std::any_of(_consumableSlots.begin(), _consumableSlots.end(), [this](const auto& slot) { return Takes(*slot); });
        // The column is capped at the last slot: column 4 with three open slots gives index 2.
        if (isOpen) Select(InventoryZone::Consumables, std::min(column, static_cast<int>(_consumableSlots.size()) - 1));
        return;
    }
    if (column >= GridColumns) return;
    if (const int index = FindNextValidGridIndex(row * GridColumns + column, step); index >= 0) Select(InventoryZone::Grid, index);
}

// --- at the belt ---

void InventoryView::NavigateConsumables(BagStep step) {
    const int count = static_cast<int>(_consumableSlots.size());
    if (count == 0) return;
    // Spreads the slots over the width of the grid: with three slots, index 2 gives 2 * 5 / 3 = 3.
    const int column = std::min(_selectedIndex * GridColumns / count, GridColumns - 1);
    // Up enters the grid at its bottom row and down at its top row, so the way goes round in both
    // directions.
    if (step.Y < 0) return EnterGrid((GridRows - 1) * GridColumns + column, {0, -1});
    if (step.Y > 0) return EnterGrid(column, {0, 1});
    Select(InventoryZone::Consumables, std::clamp(_selectedIndex + step.X, 0, count - 1));
}

// --- what he does there ---

void InventoryView::PickUpOrDrop() {
    if (_heldItem) return DropHeldItem();
    // While the lesson has a target, nothing else can be picked up from the grid.
    const int target = GetTutorialTargetGridIndex();
    if (!_selectedCell || !_selectedCell->GetItem() || (target >= 0 && _currentZone == InventoryZone::Grid && _selectedIndex != target))
        return;
    _heldItem = _selectedCell->GetItem();
    _heldCell = _selectedCell;
    _inventoryDragProxy->StartDragForController(_heldItem, Player::Current()->Gender);
    // Selects the same cell again, now that _heldCell is set, so that it shows as held and the
    // dragged picture moves to it.
    Select(_currentZone, _selectedIndex);
}

void InventoryView::DropHeldItem() {
    // Copied because ClearHeldItem empties _heldItem before the cell gets the item.
    const OwnedItem item = _heldItem;
    const auto cell = _selectedCell;
    // Letting go over the cell it came from, or over one that refuses it, just puts the item back.
    const bool isTaken = cell && cell != _heldCell && cell->CanDrop(item);
    ClearHeldItem();
    if (isTaken) cell->Drop(item);
    LoadInventory();
}

// Does nothing with empty hands, so callers needn't ask first. The cell the item came from loses
// its held mark but stays selected if the selection is still there.
void InventoryView::ClearHeldItem() {
    if (!_heldItem) return;
    _heldItem = nullptr;
    _inventoryDragProxy->StopDragForController();
    const auto cell = std::exchange(_heldCell, nullptr);
    if (cell)
        cell->SetSelectableState(cell == _selectedCell ? ControllerSelectableState::Selected : ControllerSelectableState::Default, false);
}

void InventoryView::TakeUp(const OwnedItem& item, ItemSlotType hand) {
    Player::Current()->EquipItem(item, hand, true);
    LoadInventory();
}

void InventoryView::Submit() {
    if (_heldItem) return DropHeldItem();
    if (!_selectedCell || !_selectedCell->GetItem()) return;
    const ItemSlotType target = GetTutorialTargetEquipmentSlot();
    if (target == None) {
        if (_currentZone == InventoryZone::Grid) OnInventoryItemClicked(_selectedCell->InventoryItem());
        else OnEquippedItemClicked(_selectedCell->InventoryItem());
    } else if (_currentZone == InventoryZone::Grid && _selectedCell->GetItem()->CanBeEquippedInSlot(target)) {
        TakeUp(_selectedCell->GetItem(), target);
        // Asked again because the lesson may have moved on to another item once this one is in the
        // hand.
        if (const int next = GetTutorialTargetGridIndex(); next >= 0) Select(InventoryZone::Grid, next);
    }
}

}
