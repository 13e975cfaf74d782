#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Shared.h"
#include "game/battles/HoldableButton.h"
#include "game/items/ConsumableType.h"
#include "game/items/ItemSlotType.h"

class PersistentItem;
namespace Engine {
class SoundEvent;
}
namespace UI {
class InventoryItem;
}

namespace Battles::UI {

// A potion or the like at the player's belt, which can be used as the action of a turn.
class BattlePlayerRegularConsumablePanel : public HoldableButton {
public:
    ::ItemSlotType _itemSlotType = ::ItemSlotType::Consumable1;
    ::ConsumableType ConsumableType{};  // none for an empty slot

    // None where the belt has no such slot yet.
    Engine::Shared<PersistentItem> GetConsumable() const;
    // A closed slot can't be used, whatever is wished.
    void Allow(bool isAllowed);
    virtual void SetSelected(bool isSelected);
    // Moves as if it asked to be touched: a lesson leaves nothing else to do.
    void SetBeckons(bool beckons);
    virtual void Consume();
    virtual void OpenDescription();

protected:
    void OnEnabled() override;
    void OnTapped() override;
    void OnHeld() override { OpenDescription(); }

private:
    bool IsUnlocked() const;

    Engine::Ref<::UI::InventoryItem> _inventoryItem;
    Engine::Ref<Engine::Object> _lock;
    Engine::Asset<Engine::SoundEvent> _buttonSound;

    REFLECTED
};

}
