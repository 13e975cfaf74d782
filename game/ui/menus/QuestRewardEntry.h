#pragma once
#include "engine/object/Component.h"

enum class ResourceType;
namespace Engine {
class UiText;
}

namespace UI {

class InventoryItem;

// One thing that a quest pays: a sum, or an item that can be looked at.
class QuestRewardEntry : public Engine::Component {
public:
    // Of an item the amount is its id.
    void SetReward(ResourceType type, int amount);
    bool IsClickable() const;
    void Click();

private:
    void OnItemClicked(Engine::Ref<InventoryItem> item);

    Engine::Ref<Engine::UiText> _amountLabel;
    Engine::Ref<InventoryItem> _inventoryItem;

    REFLECTED
};

}
