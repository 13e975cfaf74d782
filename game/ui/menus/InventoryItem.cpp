/*
 * Shows one owned item as a picture and passes taps and drags on. SetItem stores the item, the
 * callback and the drag proxy, and the pointer handlers use them later. Both handlers ask IsLocked
 * first, so a thing in a closed slot can neither be tapped nor dragged.
 */
#include "game/ui/menus/InventoryItem.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "game/character/Player.h"
#include "game/items/Item.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/ui/menus/InventoryDragProxy.h"

REFLECT(UI::InventoryItem, Engine::UiComponent)
    FIELD(_image)
END

namespace UI {

void InventoryItem::SetItem(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender,
    Engine::Ref<InventoryDragProxy> dragProxy, bool disableIfEquipped, OnClick onClick) {
    _dragProxy = dragProxy;
    _onClick = std::move(onClick);
    _item = item;
    _image->Owner().SetActive(item && !(disableIfEquipped && item->equippedInSlot != ItemSlotType::None));
    if (!item || !item->item) return;
    const auto& looks = item->item->ItemVisuals;
    const std::string icon = looks ? looks->GetIconForGender(gender).asset.RuntimeKey() : "items/missing";
    // Loads a sprite only when its key differs from the one shown, as LoadInventory sets every
    // cell again even if little has changed.
    if (!_image->Picture() || _image->Picture()->Key() != icon) _image->SetPicture(Engine::LoadAsset<Engine::Sprite>(icon));
}

void InventoryItem::SetAlpha(float alpha) { _image->SetAlpha(alpha); }

bool InventoryItem::IsLocked() const {
    const auto player = ::Character::Player::Current();
    // An empty cell doesn't count as locked, so a click on it still goes to the callback, and
    // OnEquippedItemClicked can explain the padlock.
    return _item && player && !player->IsItemSlotUnlocked(_item->equippedInSlot);
}

void InventoryItem::OnPointerClick(const Engine::PointerEvent&) {
    if (!IsLocked() && _onClick) _onClick(this);
}

void InventoryItem::OnBeginDrag(const Engine::PointerEvent&) {
    if (_item && _dragProxy && !IsLocked()) _dragProxy->StartDrag(_item, ::Character::Player::Current()->Gender);
}

}
