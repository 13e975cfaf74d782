#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <functional>
#include <vector>

class PersistentItem;

namespace UI {

class InventoryCell;
class InventoryEquipmentSlot;
class InventoryGridItem;
class InventoryItem;
enum class CompareItemPopupEntryAction;

// A page of a station that works on one item: the player picks it from his bag or from his body. What the station can't take is
// crossed out. Nothing changes here.
class CraftingItemSelectionPanel : public Engine::Component {
public:
    using OwnedItem = Engine::Shared<PersistentItem>;

    // The station sets these before it first shows the page.
    std::function<bool(const PersistentItem&)> ValidItemPredicate;
    Engine::Callback<void(OwnedItem)> ItemSelectedAction;
    Engine::Callback<void()> CloseRequestedAction;

    void LoadInventory();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    bool Takes(const OwnedItem& item) const;
    void OnItemClicked(Engine::Ref<InventoryItem> icon);
    void OnItemAction(CompareItemPopupEntryAction action, OwnedItem item);
    void Select(Engine::Ref<InventoryCell> cell);
    void Navigate();

    std::vector<Engine::Ref<InventoryGridItem>> _inventoryGridItems;
    std::vector<Engine::Ref<InventoryEquipmentSlot>> _equipmentSlots;
    std::vector<Engine::Ref<InventoryCell>> _cells;  // both
    Engine::Ref<InventoryCell> _selectedCell;

    REFLECTED
};

}
