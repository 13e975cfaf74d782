/*
 * Runs the cells that hold items in the bag, the storage and on the body: how they look, when they
 * glow during a drag, what they take and what a drop does. The SetItem of a derived cell calls the
 * shared Show and then adds its own marks. When a drag starts, enabled cells ask their own CanDrop
 * whether to glow, and the drag proxy asks it again before it calls Drop. Drop changes the current
 * Player first and reloads the view afterwards, so that the cells are filled from the new state.
 */
#include "game/ui/menus/InventoryCell.h"

#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/Player.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/core/Services.h"
#include "game/economy/StorageView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/QuestManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/menus/BloodLevel.h"
#include "game/ui/menus/InventoryDragProxy.h"
#include "game/ui/menus/InventoryView.h"

REFLECT(UI::InventoryCell, UI::InventoryDropZone)
    FIELD(_inventoryItem)
    FIELD(_background)
    FIELD(_emptyColor)
    FIELD(_selectedHighlight)
    FIELD(_dragHighlight)
    FIELD(_bloodLevel)
    FIELD(_stackCount)
    FIELD(_shine)
    FIELD(_cross)
END
REFLECT_ENUM(UI::InventoryGridItemType, None, Inventory, StorageInventory, StorageStorage, Relic)
REFLECT(UI::InventoryGridItem, UI::InventoryCell)
    FIELD(GridIndex)
    FIELD(_inventoryGridItemType)
    FIELD(_equippedFrame)
END
REFLECT(UI::InventoryEquipmentSlot, UI::InventoryCell)
    FIELD(_itemSlotType)
    FIELD(_lockImage)
    FIELD(_equipmentTypeIndicator)
    FIELD(_visualsOverridenIcon)
END

namespace UI {

using ::Character::Player;
using ::Core::Signals::Signals;
using ControllerSupport::ControllerSelectableState;
using ControllerSupport::ControllerSelectableStateExtensions;
using Tutorials::TutorialBase;
using Tutorials::TutorialID::EquipStep2;
using Tutorials::TutorialID::EquipStep3;
using OwnedItem = Engine::Shared<PersistentItem>;

static constexpr float GlowFade = 0.25f, SelectionFade = 0.15f, HighlightAlpha = 0.2f;

// --- how every cell looks ---

void InventoryCell::OnEnabled() {
    InventoryDropZone::OnEnabled();
    Signals::Get<::Core::Signals::OnDragItemStarted>().AddListener(Engine::Bind<&InventoryCell::OnDragStarted>(this));
    Signals::Get<::Core::Signals::OnDragItemEnded>().AddListener(Engine::Bind<&InventoryCell::OnDragEnded>(this));
}

// Undoes what OnEnabled set up. The Bind pairs must match those added there, or a disabled cell
// would still hear of drags.
void InventoryCell::OnDisabled() {
    Signals::Get<::Core::Signals::OnDragItemStarted>().RemoveListener(Engine::Bind<&InventoryCell::OnDragStarted>(this));
    Signals::Get<::Core::Signals::OnDragItemEnded>().RemoveListener(Engine::Bind<&InventoryCell::OnDragEnded>(this));
    // With the listener gone the end of a running drag no longer reaches this cell, so the glow is
    // put out by hand.
    _dragHighlight->Owner().SetActive(false);
    SetSelectableState(ControllerSelectableState::Default, true);
    InventoryDropZone::OnDisabled();
}

void InventoryCell::Show(const OwnedItem& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
    bool disableIfEquipped, UI::InventoryItem::OnClick onClick) {
    _inventoryItem->SetItem(item, gender, dragProxy, disableIfEquipped, std::move(onClick));
    // An empty cell, or an item without its definition, gets the empty colour instead of a rarity.
    _background->SetColor(item && item->item ? RarityExtensions::GetRarityColor(item->item->Rarity) : _emptyColor);
    const int count = item ? item->StackCount : 0;
    _bloodLevel->Show(item ? item->ItemUpgradeLevel() : 0);
    // A single item shows no number: a count of 1 or 0 hides the label, a count of 5 shows x5.
    _stackCount->Owner().SetActive(count > 1);
    _stackCount->SetText("<size=75%>x</size>" + std::to_string(count));
    // The flag lies on the item, not on the cell, so the shine plays once per item even if it is
    // shown again elsewhere.
    if (!item || item->HasBeenSeen) return;
    item->HasBeenSeen = true;
    _shine->Play();
}

// Lighting up activates the highlight before the fade, as an inactive one couldn't be seen; going
// dark deactivates it only when the fade is over. A cell that wasn't lit leaves early and starts
// no tween. Killing the old fade first keeps it from working against the new one.
void InventoryCell::FadeGlow(bool isOn) {
    Engine::Tween::KillAll(_dragHighlight.Get());
    if (isOn) _dragHighlight->Owner().SetActive(true);
    if (!_dragHighlight->Owner().IsActive()) return;
    Engine::FadeTo(*_dragHighlight, isOn ? 1 : 0, GlowFade).OnComplete({this, [this, isOn] { _dragHighlight->Owner().SetActive(isOn); }});
}
// CanDrop is virtual, so the derived cell decides. The overrides read the item without a check, so
// a drag must be announced with a real one.
void InventoryCell::OnDragStarted(OwnedItem item) { FadeGlow(CanDrop(item)); }
void InventoryCell::OnDragEnded() { FadeGlow(false); }

void InventoryCell::SetCrossedOut(bool isCrossedOut) {
    if (_cross) _cross->SetActive(isCrossedOut);
}

// The price uses the same label as the stack count. A call after Show therefore replaces the
// count, and an empty price hides the label.
void InventoryCell::SetPrice(const std::string& price) {
    _inventoryItem->SetAlpha(price.empty() ? 1 : 0.55f);
    _stackCount->Owner().SetActive(!price.empty());
    _stackCount->SetText(price);
}

void InventoryCell::SetSelectableState(ControllerSelectableState state, bool instant) {
    const bool isHeld = ControllerSelectableStateExtensions::HasAnyFlag(state, ControllerSelectableState::Held);
    const bool isSelected = ControllerSelectableStateExtensions::HasAnyFlag(state, ControllerSelectableState::Selected);
    // Held wins over selected for the size, but not for the highlight: a cell that is both shrinks
    // to 0.9 and still gets alpha 0.2.
    const float scale = isHeld ? 0.9f : isSelected ? 1.05f : 1, alpha = isSelected ? HighlightAlpha : 0;
    (instant ? Highlight::ShowAtOnce : Highlight::Show)(&Owner(), scale != 1, scale);
    Highlight::Frame(&Owner(), isSelected);  // the cell that a held thing came from is only smaller
    // A fade still running would overwrite the alpha that the instant case sets below.
    Engine::Tween::KillAll(_selectedHighlight.Get());
    _selectedHighlight->Owner().SetActive(isSelected);
    if (instant) _selectedHighlight->SetAlpha(alpha);
    else Engine::FadeTo(*_selectedHighlight, alpha, SelectionFade);
}

// --- in the bag ---

void InventoryGridItem::SetItem(const OwnedItem& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy,
    bool disableIfEquipped, UI::InventoryItem::OnClick onClick) {
    Show(item, gender, dragProxy, disableIfEquipped, std::move(onClick));
    if (_equippedFrame) _equippedFrame->SetActive(item && item->equippedInSlot != ItemSlotType::None);
}

// The first lesson puts things into his hands; until it is over they stay where it expects them.
static bool MayArrangeThings() {
    using namespace KnownQuests;
    // Things are locked only while the quest is known and its Arming part is open. Without a quest
    // manager, or before the quest exists, they may be moved.
    const auto quests = Services::Instance->QuestManager;
    return !quests || !quests->GetQuest(LightInTheWindow) || quests->IsQuestPartCompleted(LightInTheWindow, Arming);
}

bool InventoryGridItem::CanDrop(const OwnedItem& item) const {
    if (!MayArrangeThings()) return false;
    switch (_inventoryGridItemType) {
        case InventoryGridItemType::Inventory:
            if (TutorialBase::IsShowingAny({EquipStep2, EquipStep3})) return false;
            // A worn item dropped on a filled place means a swap, so the item lying there must fit
            // the slot that is given up. A piece worn on Finger1 is refused by a cell whose item
            // can't go on Finger1; an item that isn't worn is always taken.
            return !GetItem() || item->equippedInSlot == ItemSlotType::None || GetItem()->CanBeEquippedInSlot(item->equippedInSlot);
        case InventoryGridItemType::StorageInventory: return true;
        // Indices count from zero: with 20 storage slots, 0 to 19 pass and 20 is refused.
        case InventoryGridItemType::StorageStorage: return GridIndex >= 0 && GridIndex < Player::Current()->TotalStorageSlots();
        default: return false;
    }
}

void InventoryGridItem::Drop(const OwnedItem& item) {
    const auto player = Player::Current();
    // A copy of the handle, since GetItem returns a reference into the cell; it keeps the item
    // alive while the player's things are moved.
    const OwnedItem there = GetItem();
    if (_inventoryGridItemType == InventoryGridItemType::StorageStorage) player->TryMoveItemToStorage(item, GridIndex, -1, true);
    else if (item->equippedInSlot == ItemSlotType::None) player->TryMoveItemToInventory(item, GridIndex, true);
    else if (there) {
        // StorageInventory cells accept any item in CanDrop, so the fit is checked again here. If
        // it fails nothing moves, and the reload below shows the old state.
        if (there->CanBeEquippedInSlot(item->equippedInSlot)) player->EquipItem(there, item->equippedInSlot, true);
    } else {
        player->UnequipItem(item, true, true);
        // Only when the item has really come off does it get this place; if taking it off failed,
        // its index stays as it was.
        if (item->equippedInSlot == ItemSlotType::None) item->index = GridIndex;
    }
    // A cell inside a storage page must refresh that page; elsewhere the inventory view is the one
    // to reload.
    if (const auto storage = Owner().FindAbove<StorageView>()) storage->LoadAfterMove();
    else InventoryView::Reload();
}

// --- on the body ---

bool InventoryEquipmentSlot::IsConsumableSlot() const {
    // Relies on Consumable1 to Consumable5 standing next to each other in the enum. A value put
    // between them would count as a consumable slot.
    return _itemSlotType >= ItemSlotType::Consumable1 && _itemSlotType <= ItemSlotType::Consumable5;
}

void InventoryEquipmentSlot::SetItem(
    const OwnedItem& item, ::Character::Gender gender, Engine::Ref<InventoryDragProxy> dragProxy, UI::InventoryItem::OnClick onClick) {
    Show(item, gender, dragProxy, false, std::move(onClick));
    const bool isUnlocked = Player::Current()->IsItemSlotUnlocked(_itemSlotType);
    _lockImage->Owner().SetActive(!isUnlocked);
    // Lock and indicator exclude each other: a locked empty slot shows just the lock, an open
    // empty one the indicator, and a filled open one neither.
    _equipmentTypeIndicator->Owner().SetActive(!item && isUnlocked);
}

void InventoryEquipmentSlot::SetVisualsOverridenIconEnabled(bool isOn) {
    if (_visualsOverridenIcon) _visualsOverridenIcon->SetActive(isOn);
}

bool InventoryEquipmentSlot::CanDrop(const OwnedItem& item) const {
    // The two lesson steps close one hand each: the left during EquipStep2, the right during
    // EquipStep3. Bag cells are closed in both.
    if (_itemSlotType == ItemSlotType::HandHeldLeft && TutorialBase::IsShowingAny({EquipStep2})) return false;
    if (_itemSlotType == ItemSlotType::HandHeldRight && TutorialBase::IsShowingAny({EquipStep3})) return false;
    return item->CanBeEquippedInSlot(_itemSlotType) && Player::Current()->IsItemSlotUnlocked(_itemSlotType);
}

// Doesn't check the fit or the lock itself; the caller is to ask CanDrop first, as the drag proxy
// does.
void InventoryEquipmentSlot::Drop(const OwnedItem& item) {
    Player::Current()->EquipItem(item, _itemSlotType, true);
    InventoryView::Reload();
}

}
