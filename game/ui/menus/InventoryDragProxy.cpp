/*
 * Shows the picture of a dragged item and finds the drop zone that gets it. Show and Hide frame a
 * drag and send the signals that make the cells glow and go dark. A pointer drag is driven by
 * OnFrame, which follows the pointer and calls StopDrag on release. In a controller drag OnFrame
 * does nothing, and StopDragForController only hides the picture, so placing it and handing over
 * the item are left to the caller.
 */
#include "game/ui/menus/InventoryDragProxy.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Gender.h"
#include "game/character/Player.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/ui/menus/InventoryDropZone.h"
#include "game/ui/menus/InventoryItem.h"
#include "game/util/FloatExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::InventoryDragProxy, Engine::UiComponent)
    FIELD(_inventoryItem)
    FIELD(_inventoryDropZones)
END

namespace UI {

using ::Core::Signals::Signals;
using ControllerSupport::GameInput;

void InventoryDragProxy::Show(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender) {
    _inventoryItem->SetItem(item, gender, {}, false, {});
    _inventoryItem->SetAlpha(1);
    Owner().SetActive(true);
    Signals::Get<::Core::Signals::OnDragItemStarted>().Dispatch(item);
}

void InventoryDragProxy::Hide() {
    _isControllerDrag = false;
    // Emptied before the object is deactivated: OnDisabled calls Hide while an item is still here,
    // so the other order could end the same drag twice.
    _inventoryItem->SetItem({}, ::Character::Gender::Both, {}, true, {});
    Owner().SetActive(false);
    Signals::Get<::Core::Signals::OnDragItemEnded>().Dispatch();
}

void InventoryDragProxy::OnDisabled() {
    // The page was closed in the middle of it.
    if (_inventoryItem->GetItem()) Hide();
    UiComponent::OnDisabled();
}

void InventoryDragProxy::StartDrag(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender) {
    // Placed before it is shown, so the picture doesn't appear where the last drag ended.
    PositionUnderMouse();
    Show(item, gender);
}

void InventoryDragProxy::StopDrag() {
    const auto item = _inventoryItem->GetItem();
    // Must be found before Hide, which clears the item that Receiver hands to CanDrop. The item is
    // copied above for the same reason.
    const auto receiver = Receiver();
    Hide();
    if (item && receiver) receiver->Drop(item);
}

void InventoryDragProxy::StartDragForController(const Engine::Shared<PersistentItem>& item, ::Character::Gender gender) {
    _isControllerDrag = true;
    Show(item, gender);
}
void InventoryDragProxy::StopDragForController() { Hide(); }

void InventoryDragProxy::PositionUnderMouse() { Owner().SetPosition(GameInput::MousePosition()); }
void InventoryDragProxy::PositionAtTransform(const Engine::Ref<Engine::Object>& target) {
    if (target) Owner().SetPosition(target->Get<Engine::RectTransform>()->WorldBounds().Center());
}

static bool IsHis(const Engine::Shared<PersistentItem>& item) {
    const auto player = ::Character::Player::Current();
    return std::ranges::count(player->Inventory, item) + std::ranges::count(player->Storage, item) > 0;
}

void InventoryDragProxy::OnFrame() {
    if (_isControllerDrag) return;
    if (!IsHis(_inventoryItem->GetItem())) return Hide();  // with the other thumb he has thrown it away
    PositionUnderMouse();
    _inventoryItem->SetAlpha(Receiver() ? 1 : 0.3f);
    // Comes after the move, so that StopDrag measures the overlap at this frame's pointer
    // position.
    if (!GameInput::OnTapOrClickHeld()) StopDrag();
}

Engine::Ref<InventoryDropZone> InventoryDragProxy::Receiver() const {
    const auto& item = _inventoryItem->GetItem();
    Engine::Ref<InventoryDropZone> best;
    std::pair<bool, float> bestRank;
    for (const auto& zone : _inventoryDropZones->FindAllBelow<InventoryDropZone>()) {
        const float area =
            ::Util::ExtensionMethods::RectExtensions::OverlapArea(zone->Rectangle().WorldBounds(), Rectangle().WorldBounds());
        // Pairs compare their first part first, so the priority outweighs the area: a normal zone
        // overlapped by 50 beats a low priority one overlapped by 900. Between two normal zones
        // with 300 and 50 the 300 wins, and on a tie the first one found stays.
        const std::pair rank(!zone->IsLowPriority(), area);
        if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(area, 0) && (!best || rank > bestRank) &&
            zone->CanDrop(item))
            best = zone, bestRank = rank;
    }
    return best;
}

}
