#pragma once
#include "engine/object/Vector.h"
#include "game/input/ControllerSelectableState.h"
#include "game/ui/menus/InventoryDropZone.h"
#include "game/ui/menus/InventoryItem.h"

#include <string>

namespace Engine {
class CanvasGroup;
class Graphic;
class Image;
class ShineEffect;
class UiText;
}

namespace UI {

class BloodLevel;

// A framed place for one item: coloured by its quality, with its blood level. It glows while something is dragged that fits here,
// grows when a gamepad stands on it, and lets light run over what is new.
class InventoryCell : public InventoryDropZone, public ControllerSupport::IControllerSelectable {
public:
    const Engine::Shared<PersistentItem>& GetItem() const { return _inventoryItem->GetItem(); }
    Engine::Ref<UI::InventoryItem> InventoryItem() const { return _inventoryItem; }
    void SetSelectableState(ControllerSupport::ControllerSelectableState state, bool instant) override;
    // Whoever asks for an item can't take this one.
    void SetCrossedOut(bool isCrossedOut);
    // It can be bought: faint, with its price. None: it is his.
    void SetPrice(const std::string& price);

protected:
    void OnEnabled() override;  // a derived class calls its base's first
    void OnDisabled() override;
    void Show(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
        bool disableIfEquipped, UI::InventoryItem::OnClick onClick);

private:
    void OnDragStarted(Engine::Shared<PersistentItem> item);
    void OnDragEnded();
    void FadeGlow(bool isOn);

    Engine::Ref<UI::InventoryItem> _inventoryItem;
    Engine::Ref<Engine::Image> _background;
    Engine::Color _emptyColor;
    Engine::Ref<Engine::Graphic> _selectedHighlight;
    Engine::Ref<Engine::CanvasGroup> _dragHighlight;
    Engine::Ref<BloodLevel> _bloodLevel;
    Engine::Ref<Engine::UiText> _stackCount;
    Engine::Ref<Engine::ShineEffect> _shine;
    Engine::Ref<Engine::Object> _cross;

    REFLECTED
};

// What a cell stands for.
enum class InventoryGridItemType { None = 0, Inventory, StorageInventory, StorageStorage, Relic };

// One place in the bag.
class InventoryGridItem : public InventoryCell {
public:
    int GridIndex = 0;
    void SetInventoryGridItemType(InventoryGridItemType type) { _inventoryGridItemType = type; }

    void SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
        bool disableIfEquipped, UI::InventoryItem::OnClick onClick);
    bool CanDrop(const Engine::Shared<PersistentItem>& item) const override;
    void Drop(const Engine::Shared<PersistentItem>& item) override;

private:
    InventoryGridItemType _inventoryGridItemType = InventoryGridItemType::Inventory;
    Engine::Ref<Engine::Object> _equippedFrame;  // around a relic that he wears

    REFLECTED
};

// One place on the body, or at the belt.
class InventoryEquipmentSlot : public InventoryCell {
public:
    ::ItemSlotType ItemSlotType() const { return _itemSlotType; }
    bool IsConsumableSlot() const;
    void SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
        UI::InventoryItem::OnClick onClick);
    // A relic's look is worn over what lies here.
    void SetVisualsOverridenIconEnabled(bool isOn);
    bool CanDrop(const Engine::Shared<PersistentItem>& item) const override;
    void Drop(const Engine::Shared<PersistentItem>& item) override;

private:
    ::ItemSlotType _itemSlotType{};
    Engine::Ref<Engine::Image> _lockImage;
    // What belongs here, while there is nothing.
    Engine::Ref<Engine::Image> _equipmentTypeIndicator;
    Engine::Ref<Engine::Object> _visualsOverridenIcon;

    REFLECTED
};

}
