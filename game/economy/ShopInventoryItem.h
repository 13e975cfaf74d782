#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

class PersistentItem;
namespace Character {
enum class Gender;
}
namespace Engine {
class Object;
class UiText;
}

namespace UI {

class InventoryGridItem;

enum class ShopTab { None = 0, Buy, Sell };

// A thing on the merchant's counter, with its name and its price.
class ShopInventoryItem : public Engine::Component {
public:
    UI::ShopTab ShopTab{};
    bool IsEssenceCost = false;  // else it costs gold

    // None hides the cell; `disableIfEquipped` also does for what the player wears.
    void SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, bool disableIfEquipped);
    const Engine::Shared<PersistentItem>& GetItem() const;
    // What the player pays, or gets for it.
    int GetPrice() const;
    // Red when he can't pay it.
    void UpdatePrice();
    void SetHighlight(bool isOn);
    void InspectItem();

    bool IsVisible() const;
    Engine::Ref<Engine::UiText> ItemNameLabel() const { return _itemNameLabel; }

private:
    Engine::Ref<InventoryGridItem> _inventoryGridItem;
    Engine::Ref<Engine::UiText> _itemNameLabel, _itemValueLabel;
    Engine::Ref<Engine::Object> _selectionHighlight;

    REFLECTED
};

}
