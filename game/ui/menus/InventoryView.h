#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <vector>

class PersistentItem;
enum class ItemSlotType;
namespace Battles::UI {
class CharacterBar;
}
namespace Character {
enum class CharacterStat;
}
namespace ControllerSupport {
enum class ControllerSelectableState;
}
namespace Engine {
class Toggle;
class UiText;
}

namespace UI {

class InventoryCell;
class InventoryDragProxy;
class InventoryEquipmentSlot;
class InventoryGridItem;
class InventoryItem;
struct BagStep;
enum class CompareItemPopupEntryAction;

// What the player carries and wears, around his picture. He drags things about, taps them for their card, or carries them from
// cell to cell with a gamepad.
class InventoryView : public Engine::Component {
public:
    enum class InventoryZone { Equipment = 0, Grid, Consumables };
    static constexpr int GridColumns = 5, GridRows = 4;

    // Every cell anew, after any change.
    void LoadInventory();
    // The same for whoever changed something elsewhere; nothing without a menu.
    static void Reload();

    // Not with what a quest waits for, nor below with what nobody finds twice.
    static bool MayPartWith(const PersistentItem& item);
    void OnHideHelmetToggleChanged(bool hides);

    // With a gamepad.
    bool IsHoldingItem() const { return static_cast<bool>(_heldItem); }
    // Which hand the tutorial arms now, and the cell of what belongs there; None and -1 outside it.
    static ItemSlotType GetTutorialTargetEquipmentSlot();
    int GetTutorialTargetGridIndex() const;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;  // InventoryNavigation.cpp

private:
    using OwnedItem = Engine::Shared<PersistentItem>;

    void UpdateCurrencies(::Character::CharacterStat stat);
    void ListenToCurrencies(bool isOn);
    void OnInventoryItemClicked(Engine::Ref<InventoryItem> item);
    void OnEquippedItemClicked(Engine::Ref<InventoryItem> item);
    void OnItemAction(CompareItemPopupEntryAction action, OwnedItem item);
    void EquipAtBestPlace(const OwnedItem& item);
    void AskToDestroy(const OwnedItem& item);

    // --- the gamepad's way through the cells ---
    void ResetControllerSelection();
    void ClearControllerSelection();
    void Navigate();
    void NavigateEquipment(BagStep step);
    void NavigateGrid(BagStep step);
    void NavigateConsumables(BagStep step);
    void EnterEquipment();
    void EnterGrid(int start, BagStep step);
    int FindNextValidGridIndex(int start, BagStep step) const;
    bool Takes(const InventoryCell& cell) const;
    Engine::Ref<InventoryCell> SelectedCell() const;
    void Select(InventoryZone zone, int index);
    void PickUpOrDrop();
    void DropHeldItem();
    void ClearHeldItem();
    void TakeUp(const OwnedItem& item, ItemSlotType hand);
    void Submit();

    Engine::Ref<InventoryDragProxy> _inventoryDragProxy;
    Engine::Ref<Battles::UI::CharacterBar> _healthBar, _focusBar;
    Engine::Ref<Engine::UiText> _currenciesText;
    Engine::Ref<Engine::Toggle> _hideHelmetToggle;

    std::vector<Engine::Ref<InventoryGridItem>> _inventoryGridItems;
    // On the body, and at the belt as far as it is open.
    std::vector<Engine::Ref<InventoryEquipmentSlot>> _allSlots, _equipmentSlots, _consumableSlots;

    InventoryZone _currentZone = InventoryZone::Grid;
    int _selectedIndex = 0;  // within the zone
    Engine::Ref<InventoryCell> _selectedCell, _heldCell;
    OwnedItem _heldItem;

    REFLECTED
};

}
