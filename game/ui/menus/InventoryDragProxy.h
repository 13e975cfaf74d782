#pragma once
#include "engine/object/Shared.h"
#include "engine/ui/UiComponent.h"

#include <vector>

class PersistentItem;
namespace Character {
enum class Gender;
}

namespace UI {

class InventoryDropZone;
class InventoryItem;

// The picture of what the player drags. It follows his finger and gives the item to the place below it that takes it; with a
// gamepad the screen moves it from cell to cell.
class InventoryDragProxy : public Engine::UiComponent {
public:
    void StartDrag(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender);
    void StopDrag();
    void StartDragForController(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender);
    void StopDragForController();
    void PositionAtTransform(const Engine::Ref<Engine::Object>& target);

protected:
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Show(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender);
    void Hide();
    void PositionUnderMouse();
    // The one that gets the item if it is let go now; none.
    Engine::Ref<InventoryDropZone> Receiver() const;

    Engine::Ref<UI::InventoryItem> _inventoryItem;
    Engine::Ref<Engine::Object> _inventoryDropZones;  // they are all below it
    bool _isControllerDrag = false;

    REFLECTED
};

}
