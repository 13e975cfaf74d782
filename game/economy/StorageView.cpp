/*
 * Shows the player's bag beside one tab of his storage, and moves things between the two. The
 * items belong to the Player; the cells are only filled from it, so a change is made there first
 * and then shown by loading again. _selectedTab decides which part of the storage the cells stand
 * for. Clicks go through a popup that reports back what to do, while a gamepad can also pick a
 * thing up and carry it, with _selectedCell and _heldCell tracking where it is and where it came
 * from. A locked tab shows its price instead, and can be bought with shards.
 */
#include "game/economy/StorageView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/menus/BagNavigation.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/InventoryDragProxy.h"
#include "game/util/FloatExtensions.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::StorageViewLockedTab, Engine::Component)
    FIELD(_costLabel)
    OPERATION(OnClick)
END
REFLECT(UI::StorageView, UI::Views::View)
    FIELD(_inventoryGrid)
    FIELD(_storageGrid)
    FIELD(_tabButtons)
    FIELD(_tabLocker)
    FIELD(_shardsCounter)
    FIELD(_inventoryDragProxy)
    OPERATION(SelectTab)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::ControllerSupport::ControllerSelectableState;
using ::ControllerSupport::GameInput;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;

// Links tab and cell to the index in the storage. Were it 20, cell 7 of tab 2 would be index 47,
// and 47 / 20 leads back to tab 2.
static constexpr int CellsOfTab = Player::StorageSlotsPerTab;

static std::string Shards(int amount) { return std::to_string(amount) + ResourceTypeExtensions::GetSpriteAsset(ResourceType::Shards); }

static void Tell(const std::string& key) { ::UIManager::Current()->ConfirmPopup->Tell(LocalizationHelper::GetLocalizedString(key)); }

// --- shelves that aren't his yet ---

void StorageViewLockedTab::Setup(const std::string& text, bool isLocked, Engine::Callback<void()> onClick) {
    // Called again at each load of the storage, so the callback and the text are replaced every
    // time. The object is active only while the tab shown is locked.
    _onClickCallback = std::move(onClick);
    _costLabel->SetText(text);
    Owner().SetActive(isLocked);
}

// Reached by a click and also from StorageView::Submit, when a gamepad confirms on a locked tab.
void StorageViewLockedTab::OnClick() {
    if (_onClickCallback) _onClickCallback();
}

void StorageViewLockedTab::SetSelected(bool isSelected) { Highlight::Show(_costLabel->Owner().Parent(), isSelected); }

// --- opening and closing ---

void StorageView::OnCreated() {
    View::OnCreated();
    // A cell's position in these lists becomes its index, and Navigate derives row and column from
    // it. The cells must therefore lie row by row below their grid.
    _inventoryGridItems = _inventoryGrid->FindAllBelow<InventoryGridItem>(true);
    _storageGridItems = _storageGrid->FindAllBelow<InventoryGridItem>(true);
    for (const auto& cell : _inventoryGridItems) cell->SetInventoryGridItemType(InventoryGridItemType::StorageInventory);
    for (const auto& cell : _storageGridItems) cell->SetInventoryGridItemType(InventoryGridItemType::StorageStorage);
}

// _selectedTab isn't reset, so the view opens on the tab that was shown last. The selection does
// start over, in the first cell of the bag.
void StorageView::OnEnabled() {
    View::OnEnabled();
    RefreshTabButtons();
    Load();
    Player::Current()->AddListenerOnCharacterStatChanged(CharacterStat::PremiumCurrency, Engine::Bind<&StorageView::UpdateShards>(this));
    // The listener reports only changes, so the first amount has to be shown by hand.
    UpdateShards({});
    _currentZone = StorageZone::InventoryGrid;
    _selectedIndex = 0;
    if (GameInput::IsUsingGamepad()) Select(_currentZone, 0);
    if (const auto map = GameInput::FindMap("Storage")) map->Enable();
}

void StorageView::OnDisabled() {
    // The player may be gone by the time the view closes, and then there is nothing to unsubscribe
    // from.
    if (const auto player = Player::Current())
        player->RemoveListenerOnCharacterStatChanged(CharacterStat::PremiumCurrency, Engine::Bind<&StorageView::UpdateShards>(this));
    // Nothing is lost here: a held thing stays in its old place in the Player's data until it is
    // dropped successfully.
    ReleaseHeldItem();
    if (_selectedCell) _selectedCell->SetSelectableState(ControllerSelectableState::Default, true);
    _selectedCell = nullptr;
    if (const auto map = GameInput::FindMap("Storage")) map->Disable();
    View::OnDisabled();
}

// --- what lies where ---

int StorageView::UIStorageIndexToRealStorageIndex(int cell) const { return cell + _selectedTab * CellsOfTab; }
// Tabs open in order from the first: with three in total, tabs 0 to 2 are his and tab 3 is locked.
bool StorageView::IsTabUnlocked(int tab) const { return tab < Player::Current()->TotalStorageTabs(); }

void StorageView::Load() {
    LoadInventory();
    LoadStorage();
}

// Turns to the tab where the thing came to lie, which needn't be the one shown before.
void StorageView::LoadAfterMoveTo(int index) {
    _selectedTab = index / CellsOfTab;
    RefreshTabButtons();
    LoadAfterMove();
}

void StorageView::LoadAfterMove() {
    ::Audio::SoundEventReferences::PlaySound("Shelf");
    Load();
}

void StorageView::LoadInventory() {
    const auto player = Player::Current();
    for (int i = 0; i < static_cast<int>(_inventoryGridItems.size()); ++i) {
        const auto& cell = _inventoryGridItems[static_cast<std::size_t>(i)];
        cell->GridIndex = i;
        cell->SetItem(
            player->GetInventoryItemAtIndex(i), player->Gender, _inventoryDragProxy, true, {this, &StorageView::OnInventoryItemClicked});
    }
}

void StorageView::LoadStorage() {
    const auto player = Player::Current();
    for (int i = 0; i < static_cast<int>(_storageGridItems.size()); ++i) {
        const auto& cell = _storageGridItems[static_cast<std::size_t>(i)];
        // Counts through all tabs, unlike the bag's GridIndex, which is simply the cell's number.
        cell->GridIndex = UIStorageIndexToRealStorageIndex(i);
        cell->SetItem(player->GetStorageItemAtIndex(cell->GridIndex), player->Gender, _inventoryDragProxy, true,
            {this, &StorageView::OnStorageItemClicked});
    }
    const bool isLocked = !IsTabUnlocked(_selectedTab);
    // The price is always that of one tab, whichever locked tab he looks at.
    _tabLocker->Setup(isLocked ? Shards(Player::GetStorageTabShardsCost(1)) : "", isLocked, {this, &StorageView::TryBuyStorageTab});
    // The new tab may be locked where the old one wasn't, or the other way round. Selecting again
    // moves the highlight between cell and locker to match.
    if (_selectedCell) Select(_currentZone, _selectedIndex);
}

void StorageView::SelectTab(int tab) {
    // Callers may pass one too few or one too many: a step left from tab 0 asks for -1 and stays
    // at 0.
    _selectedTab = std::clamp(tab, 0, static_cast<int>(_tabButtons.size()) - 1);
    RefreshTabButtons();
    LoadStorage();
}

void StorageView::RefreshTabButtons() {
    for (std::size_t i = 0; i < _tabButtons.size(); ++i)
        _tabButtons[i]->Owner().ChildByName("Selected")->SetActive(static_cast<int>(i) == _selectedTab);
}

void StorageView::UpdateShards(CharacterStat) {
    const auto player = Player::Current();
    // The counter is of use only as long as there is a tab left to buy.
    _shardsCounter->Owner().SetActive(player->TotalStorageTabs() < Player::MaxStorageTabs);
    _shardsCounter->SetText(Shards(player->GetResource(ResourceType::Shards)));
}

// --- more room ---

void StorageView::TryBuyStorageTab() {
    // As tabs open in order, the last one being unlocked means that all are. The -1 then ends the
    // purchase in the next line.
    const int price = IsTabUnlocked(Player::MaxStorageTabs - 1) ? -1 : Player::GetStorageTabShardsCost(1);
    if (price <= 0) return;
    const Purchase tab{ResourceType::Shards, price, "Storage Tab", "Storage Expansion"};
    // Without enough shards he isn't asked to confirm, but is offered more of them.
    if (!tab.CanPay()) return IapShopView::OfferShards(ConfirmPopup::CancelLocalizedString().Get());
    tab.Ask(LocalizationHelper::GetLocalizedString("ShrineStorage/ConfirmBuy", price), LocalizationHelper::GetLocalizedString("Shop/Buy"),
        {this, [this, tab] {
             // He may have answered twice in a frame.
             if (IsTabUnlocked(Player::MaxStorageTabs - 1) || !tab.Pay()) return;
             // Reached only after Pay has succeeded. Saving waits for both steps, so the file
             // can't hold the payment without the tab.
             Player::Current()->SetUnlockedStorageTabsFromShards(1);
             if (::Core::SaveManager::AutoSaveEnabled()) ::Core::SaveManager::Instance->SaveData(false, false);
             LoadStorage();
             // The listener may already have run during Pay, before the number of tabs rose. Only
             // now can the counter tell whether it should vanish.
             UpdateShards({});
         }});
}

// --- what he does with a thing ---

void StorageView::OnInventoryItemClicked(Engine::Ref<InventoryItem> item) {
    if (item && item->GetItem())
        ::UIManager::Current()->CompareItemPopup->InspectItem(
            item->GetItem(), Player::Current(), CompareEntryContext::StorageInventory, {this, &StorageView::OnInventoryItemAction}, false);
}

void StorageView::OnStorageItemClicked(Engine::Ref<InventoryItem> item) {
    if (item && item->GetItem())
        ::UIManager::Current()->CompareItemPopup->InspectItem(
            item->GetItem(), Player::Current(), CompareEntryContext::StorageStorage, {this, &StorageView::OnStorageItemAction}, true);
}

void StorageView::OnInventoryItemAction(CompareItemPopupEntryAction action, OwnedItem item) {
    if (action != CompareItemPopupEntryAction::MoveToStorage) return;
    const auto player = Player::Current();
    // The -1 names no particular slot, so the Player finds one. Where the thing ended up is read
    // from its index afterwards.
    if (!player->TryMoveItemToStorage(item, -1, _selectedTab, false)) return Tell("ShrineStorage/Notification/Full");
    // In this case the item's index still means a slot in the bag and mustn't be turned into a
    // tab, so the view stays where it is.
    if (player->GetItemInInventory(item->Guid)) LoadAfterMove();  // a part of the stack found no room
    else LoadAfterMoveTo(item->index);
}

void StorageView::OnStorageItemAction(CompareItemPopupEntryAction action, OwnedItem item) {
    if (action == CompareItemPopupEntryAction::SplitStack) return SplitStack(item);
    if (action != CompareItemPopupEntryAction::MoveToInventory) return;
    if (Player::Current()->TryMoveItemToInventory(item, -1, false)) LoadAfterMove();
    else Tell("ShrineStorage/Notification/InventoryFull");
}

void StorageView::SplitStack(const OwnedItem& item) {
    // Asked first, so that he doesn't set an amount that then finds no slot.
    if (Player::Current()->GetFirstFreeStorageIndex(_selectedTab) < 0) return Tell("ShrineStorage/Notification/SplitFreeSlotNeeded");
    if (item->StackCount < 2) return;
    // Two can only become one and one, so the slider is left out. A stack of 10 gets a slider from
    // 1 to 9, which leaves at least one on either side.
    if (item->StackCount == 2) return PutSplitStack(item, 1);
    ::UIManager::Current()->SliderPopup->QueryInput(
        {this,
            [this, item](SliderPopupResponse response) {
                // The slider answers with a float, but a stack is counted in whole pieces.
                if (response.wasSubmitted) PutSplitStack(item, ::Util::ExtensionMethods::FloatExtensions::RoundToInt(response.value));
            }},
        1, static_cast<float>(item->StackCount - 1), 1, true, LocalizationHelper::GetLocalizedString("ShrineStorage/SplitAction"),
        ConfirmPopup::CancelLocalizedString().Get(), LocalizationHelper::GetLocalizedString("ShrineStorage/SplitMessage"));
}

void StorageView::PutSplitStack(const OwnedItem& item, int count) {
    // He may have answered twice in a frame.
    const int free = Player::Current()->GetFirstFreeStorageIndex(_selectedTab);
    // The stack is divided only if a slot is still free; otherwise the part taken off would have
    // nowhere to go.
    const OwnedItem part = free < 0 ? OwnedItem() : item->SplitStack(count);
    if (!part) return;
    // The index is what places the part in the storage, so it is set before the part joins the
    // list and the view looks it up.
    part->index = free;
    Player::Current()->Storage.push_back(part);
    LoadAfterMoveTo(free);
}

// --- keys and gamepads ---

std::vector<Engine::Ref<InventoryGridItem>>& StorageView::CellsOf(StorageZone zone) {
    return zone == StorageZone::InventoryGrid ? _inventoryGridItems : _storageGridItems;
}

// An index outside the grid changes nothing, and the old selection stays. Also serves to repaint
// the present cell after a load or a pick-up.
void StorageView::Select(StorageZone zone, int index) {
    const auto& cells = CellsOf(zone);
    if (index < 0 || index >= static_cast<int>(cells.size())) return;
    _currentZone = zone;
    _selectedIndex = index;
    const auto look = [this](const Engine::Ref<InventoryCell>& cell, bool isSelected) {
        // Both flags can apply at once. The cell a thing was taken from keeps its Held mark when
        // the selection moves on.
        const int state = (isSelected ? static_cast<int>(ControllerSelectableState::Selected) : 0) |
            (cell == _heldCell ? static_cast<int>(ControllerSelectableState::Held) : 0);
        cell->SetSelectableState(static_cast<ControllerSelectableState>(state), false);
    };
    const Engine::Ref<InventoryCell> selected = cells[static_cast<std::size_t>(index)];
    if (_selectedCell && _selectedCell != selected) look(_selectedCell, false);
    _selectedCell = selected;
    // On shelves that aren't his there is only one thing to do.
    const bool isUnlocked = IsTabUnlocked(_selectedTab);
    // On a locked tab no cell is shown as selected, not even one in the bag, though _selectedCell
    // is still remembered. Submit follows the same rule.
    look(selected, isUnlocked);
    _tabLocker->SetSelected(!isUnlocked);
    if (_heldItem) _inventoryDragProxy->PositionAtTransform(&selected->Owner());
}

void StorageView::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        // With a thing in hand, the first cancel only puts it back; it takes a second one to close
        // the view.
        if (!_heldItem) return CloseViaViewManager();
        ReleaseHeldItem();
        return Load();
    }
    if (!GameInput::IsUsingGamepad()) return ReleaseHeldItem();  // his finger may put it elsewhere
    // Clears the UI's own selection, as this view keeps track of the selected cell itself.
    Engine::UiEvents::Select(nullptr);
    if (!_selectedCell) Select(_currentZone, _selectedIndex);  // he took the gamepad just now
    Navigate();
    // Changing the tab doesn't release a held thing, so it can be carried from one tab to another.
    if (InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) SelectTab(_selectedTab - 1);
    if (InputExtensions::Triggered(GameInput::Instance->TabRightAction())) SelectTab(_selectedTab + 1);
    if (IsTabUnlocked(_selectedTab) && InputExtensions::Triggered(GameInput::FindAction("Storage/Pickup & Drop"))) PickUpOrDrop();
    if (GameInput::WasSubmitted()) Submit();
}

// Both grids stand side by side, row beside row; on a high screen the shelves are below the bag.
void StorageView::Navigate() {
    const BagStep step = BagStep::Read();
    if (!step) return;
    const bool isInBag = _currentZone == StorageZone::InventoryGrid;
    // Counts full rows only: 20 cells in 4 columns would give row 4 as the last.
    const auto lastRowOf = [this](StorageZone zone) { return static_cast<int>(CellsOf(zone).size()) / GridColumns - 1; };
    // Deliberately not clamped yet, since a value past the edge shows that he wants to leave. With
    // 4 columns, a step right from index 7 gives row 1, column 4: out of the bag, and into index 4
    // of the storage.
    const int column = _selectedIndex % GridColumns + step.X, row = _selectedIndex / GridColumns + step.Y;
    const Engine::Vector2 apart = _storageGrid->Position() - _inventoryGrid->Position();
    // Read from the real positions, so the same code serves both layouts.
    const bool isBelow = std::abs(apart.Y) > std::abs(apart.X);
    // Only the edge that faces the other grid lets him out. At the others he is held back by the
    // clamp below.
    const bool leaves = isBelow ? (isInBag ? row > lastRowOf(_currentZone) : row < 0) : (isInBag ? column >= GridColumns : column < 0);
    if (!leaves)
        return Select(_currentZone, std::clamp(row, 0, lastRowOf(_currentZone)) * GridColumns + std::clamp(column, 0, GridColumns - 1));
    const StorageZone other = isInBag ? StorageZone::StorageGrid : StorageZone::InventoryGrid;
    // One above the other, he enters at the row closest to where he came from. Side by side he
    // keeps his row, limited to what the other grid has.
    const int nearestRow = isBelow ? (isInBag ? 0 : lastRowOf(other)) : std::clamp(row, 0, lastRowOf(other));
    Select(other, nearestRow * GridColumns + (isBelow ? column : isInBag ? 0 : GridColumns - 1));
}

void StorageView::PickUpOrDrop() {
    if (_heldItem) return DropHeldItem();
    if (!_selectedCell || !_selectedCell->GetItem()) return;
    _heldItem = _selectedCell->GetItem();
    _heldCell = _selectedCell;
    _inventoryDragProxy->StartDragForController(_heldItem, Player::Current()->Gender);
    // The selection hasn't moved, but the cell needs its Held mark and the proxy has to be placed
    // on it.
    Select(_currentZone, _selectedIndex);
}

void StorageView::DropHeldItem() {
    // A drop that is refused, here or by the Player, leaves the thing in his hand to try another
    // cell.
    if (!_selectedCell->CanDrop(_heldItem)) return;
    const auto player = Player::Current();
    const int place = _currentZone == StorageZone::StorageGrid ? UIStorageIndexToRealStorageIndex(_selectedIndex) : _selectedIndex;
    // The comparison with TotalStorageSlots keeps things off locked tabs. It is needed because
    // Submit drops a held thing before it looks at the lock.
    const bool wasMoved = _currentZone == StorageZone::InventoryGrid
        ? player->TryMoveItemToInventory(_heldItem, place, true)
        : place < player->TotalStorageSlots() && player->TryMoveItemToStorage(_heldItem, place, -1, true);
    if (!wasMoved) return;
    // Released before the reload, so that the cells are painted without the Held mark.
    ReleaseHeldItem();
    LoadAfterMove();
    Select(_currentZone, _selectedIndex);
}

void StorageView::ReleaseHeldItem() {
    if (!_heldItem) return;
    _heldItem = nullptr;
    _inventoryDragProxy->StopDragForController();
    // Default also removes the Selected mark if he never left that cell. Dropping and cancelling
    // load again afterwards, which brings it back.
    if (const auto cell = std::exchange(_heldCell, {})) cell->SetSelectableState(ControllerSelectableState::Default, false);
}

// The order decides what a press means: a held thing is dropped first, then a locked tab is
// offered for sale, even from the bag's side, and only then is the selected item inspected.
void StorageView::Submit() {
    if (_heldItem) return DropHeldItem();
    if (!IsTabUnlocked(_selectedTab)) return _tabLocker->OnClick();
    if (!_selectedCell) return;
    if (_currentZone == StorageZone::InventoryGrid) OnInventoryItemClicked(_selectedCell->InventoryItem());
    else OnStorageItemClicked(_selectedCell->InventoryItem());
}

}
