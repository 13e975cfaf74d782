#pragma once
#include "engine/object/Component.h"
#include "game/items/ConsumableType.h"
#include "game/items/ItemSlotType.h"

namespace Battles::UI {

// A potion or the like that can be used in a turn.
class BattlePlayerRegularConsumablePanel : public Engine::Component {
public:
    ::ItemSlotType _itemSlotType{};
    bool _interactable = true;
    ::ConsumableType ConsumableType{};  // none for an empty slot

    virtual void SetSelected(bool /*isSelected*/) {}
    virtual void Consume() {}
    virtual void OpenDescription() {}

    REFLECTED
};

}
