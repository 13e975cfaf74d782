#pragma once
#include "engine/object/Shared.h"
#include "engine/ui/UiComponent.h"

class PersistentItem;
enum class ItemSlotType;

namespace UI {

// Where a dragged item can be let go. By itself a place that takes off what is worn.
class InventoryDropZone : public Engine::UiComponent {
public:
    virtual bool CanDrop(const Engine::Shared<PersistentItem>& item) const;
    virtual void Drop(const Engine::Shared<PersistentItem>& item);
    // Only gets what nobody else under the finger takes.
    bool IsLowPriority() const { return _isLowPriority; }

private:
    bool _isLowPriority = false;

    REFLECTED
};

// Puts a thing where it belongs, or uses it, without the player choosing a slot.
class InventoryAutomaticEquipmentDropZone : public InventoryDropZone {
public:
    bool CanDrop(const Engine::Shared<PersistentItem>& item) const override;
    void Drop(const Engine::Shared<PersistentItem>& item) override;

    REFLECTED
};

}
