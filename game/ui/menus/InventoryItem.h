#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

class PersistentItem;
namespace Character {
enum class Gender;
}
namespace Engine {
class Image;
}

namespace UI {

class InventoryDragProxy;

// The picture of an owned item: a tap tells whoever shows it, a drag takes it along.
class InventoryItem : public Engine::UiComponent, public Engine::PointerClickHandler, public Engine::BeginDragHandler {
public:
    using OnClick = Engine::Callback<void(Engine::Ref<InventoryItem>)>;

    // None clears it. Without a drag proxy it can't be dragged. `disableIfEquipped` leaves out what the player wears.
    void SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
        bool disableIfEquipped, OnClick onClick);
    const Engine::Shared<PersistentItem>& GetItem() const { return _item; }
    void SetAlpha(float alpha);

    void OnPointerClick(const Engine::PointerEvent& event) override;
    void OnBeginDrag(const Engine::PointerEvent& event) override;

private:
    // What lies in a closed slot stays there.
    bool IsLocked() const;

    Engine::Ref<Engine::Image> _image;
    Engine::Shared<PersistentItem> _item;
    Engine::Ref<InventoryDragProxy> _dragProxy;
    OnClick _onClick;

    REFLECTED
};

}
