#pragma once
#include "engine/object/Shared.h"
#include "engine/object/Callback.h"
#include "game/ui/framework/View.h"

#include <vector>

class PersistentItem;
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class Button;
class CanvasGroup;
class UiText;
}

namespace UI {

class InventoryCell;
class InventoryDragProxy;
class InventoryGridItem;
class InventoryItem;
enum class CompareItemPopupEntryAction;

// Lies over shelves that aren't the player's yet, with what they cost.
class StorageViewLockedTab : public Engine::Component {
public:
    void Setup(const std::string& text, bool isLocked, Engine::Callback<void()> onClick);
    void OnClick();
    void SetSelected(bool isSelected);  // with a gamepad

private:
    Engine::Ref<Engine::UiText> _costLabel;
    Engine::Callback<void()> _onClickCallback;

    REFLECTED
};

// The shelves at every shrine, beside the player's bag. He drags things from one to the other, splits stacks, and buys the last five
// boards. A gamepad carries things from cell to cell.
class StorageView : public UI::Views::View {
public:
    static constexpr int GridColumns = 5;

    void Load();
    // Something was put down: fills both anew, and it is heard.
    void LoadAfterMove();
    void SelectTab(int tab);
    void TryBuyStorageTab();
    bool IsHoldingItem() const { return static_cast<bool>(_heldItem); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    using OwnedItem = Engine::Shared<PersistentItem>;
    enum class StorageZone { InventoryGrid = 0, StorageGrid };

    void LoadInventory();
    void LoadStorage();
    bool IsTabUnlocked(int tab) const;
    int UIStorageIndexToRealStorageIndex(int cell) const;
    // The same, and shows the shelves where it lies: else it would seem gone.
    void LoadAfterMoveTo(int index);
    void RefreshTabButtons();
    void UpdateShards(::Character::CharacterStat stat);

    void OnInventoryItemClicked(Engine::Ref<InventoryItem> item);
    void OnStorageItemClicked(Engine::Ref<InventoryItem> item);
    void OnInventoryItemAction(CompareItemPopupEntryAction action, OwnedItem item);
    void OnStorageItemAction(CompareItemPopupEntryAction action, OwnedItem item);
    void SplitStack(const OwnedItem& item);
    void PutSplitStack(const OwnedItem& item, int count);

    // --- with a gamepad ---
    std::vector<Engine::Ref<InventoryGridItem>>& CellsOf(StorageZone zone);
    void Select(StorageZone zone, int index);
    void Navigate();
    void PickUpOrDrop();
    void DropHeldItem();
    void ReleaseHeldItem();
    void Submit();

    std::vector<Engine::Ref<InventoryGridItem>> _inventoryGridItems, _storageGridItems;
    Engine::Ref<Engine::Object> _inventoryGrid, _storageGrid;  // the cells below them
    std::vector<Engine::Ref<Engine::Button>> _tabButtons;
    Engine::Ref<StorageViewLockedTab> _tabLocker;
    Engine::Ref<Engine::UiText> _shardsCounter;
    Engine::Ref<InventoryDragProxy> _inventoryDragProxy;

    int _selectedTab = 0;  // it stays for the next visit
    StorageZone _currentZone = StorageZone::InventoryGrid;
    int _selectedIndex = 0;  // within the zone
    Engine::Ref<InventoryCell> _selectedCell, _heldCell;
    OwnedItem _heldItem;

    REFLECTED
};

}
