/*
 * Fills the inventory's cells from the current player and carries out what is chosen for an item.
 * The cells are looked up once on creation, and LoadInventory sets them all again instead of
 * altering single ones. A tap opens the item's card, whose answer comes back through OnItemAction,
 * where most of the changes to the player's things are made. The tutorial methods tell which hand
 * and which cell the lesson is about, and they read the cells, so they need LoadInventory to have
 * run. Currency amounts are kept up to date by listeners on the player's stats.
 */
#include "game/ui/menus/InventoryView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/battles/CharacterBar.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestItems.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/InventoryDragProxy.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::InventoryView, Engine::Component)
    FIELD(_inventoryDragProxy)
    FIELD(_healthBar)
    FIELD(_focusBar)
    FIELD(_currenciesText)
    FIELD(_hideHelmetToggle)
    OPERATION(OnHideHelmetToggleChanged)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::Localization::LocalizationHelper;
using ControllerSupport::GameInput;
using Tutorials::TutorialBase;
using Tutorials::TutorialID::EquipStep2;
using Tutorials::TutorialID::EquipStep3;
using enum ItemSlotType;

// Pairs the stat that holds an amount with the resource whose sprite stands before it. The order
// is the order on screen. ListenToCurrencies goes through the same table, so a new entry is both
// shown and watched.
static constexpr std::pair<CharacterStat, ResourceType> Currencies[] = {
    {CharacterStat::PrimaryCurrency, ResourceType::Gold},
    {CharacterStat::BloodStone, ResourceType::BloodStone},
    {CharacterStat::PremiumCurrency, ResourceType::Shards},
    {CharacterStat::Essence, ResourceType::Essence},
};

// --- opening and closing ---

void InventoryView::OnCreated() {
    Component::OnCreated();
    // The order found here becomes the order of the grid. LoadInventory numbers the cells by it,
    // and the navigation reckons rows and columns from it, so it has to match the layout row by
    // row.
    _inventoryGridItems = Owner().FindAllBelow<InventoryGridItem>(true);
    _allSlots = Owner().FindAllBelow<InventoryEquipmentSlot>(true);
}

void InventoryView::OnEnabled() {
    Component::OnEnabled();
    const auto player = Player::Current();
    _healthBar->SetCharacter(player);
    _focusBar->SetCharacter(player);
    // Set without an event, so that showing the player's choice doesn't call
    // OnHideHelmetToggleChanged and write it back.
    _hideHelmetToggle->SetIsOnWithoutEvent(player->HideHelmet());
    EquipmentSlots::ShowFigure();
    LoadInventory();
    UpdateCurrencies({});
    ListenToCurrencies(true);
    // Has to come after LoadInventory, because the tutorial's target is searched among the items
    // in the cells.
    ResetControllerSelection();
    if (const auto map = GameInput::FindMap("Inventory")) map->Enable();
}

void InventoryView::OnDisabled() {
    // When the game is quitting or paused, or Services is gone, this part is left out and only the
    // base class is told.
    if (!Services::IsQuittingOrPaused && Services::Instance) {
        EquipmentSlots::HideFigure();
        ListenToCurrencies(false);
        ClearControllerSelection();
        if (const auto map = GameInput::FindMap("Inventory")) map->Disable();
    }
    Component::OnDisabled();
}

// --- what it shows ---

void InventoryView::LoadInventory() {
    const auto player = Player::Current();
    for (std::size_t i = 0; i < _inventoryGridItems.size(); ++i) {
        _inventoryGridItems[i]->GridIndex = static_cast<int>(i);
        _inventoryGridItems[i]->SetItem(player->GetInventoryItemAtIndex(static_cast<int>(i)), player->Gender, _inventoryDragProxy, true,
            {this, &InventoryView::OnInventoryItemClicked});
    }
    for (const auto& slot : _allSlots) {
        slot->SetItem(player->GetInventoryItemInSlot(slot->ItemSlotType()), player->Gender, _inventoryDragProxy,
            {this, &InventoryView::OnEquippedItemClicked});
        slot->SetVisualsOverridenIconEnabled(static_cast<bool>(player->GetRelicInSlot(slot->ItemSlotType())));
    }
}

// Both conditions have to hold. An item marked as kept in dungeons may go anywhere else, while one
// a quest needs may not go at all. OnItemAction asks this before dropping and destroying, but not
// before moving to storage.
bool InventoryView::MayPartWith(const PersistentItem& item) {
    return !::QuestSystem::QuestItems::IsNeeded(item.ItemID) &&
        !(item.IsKeptInDungeons() && ::World::Dungeons::DungeonManager::IsInDungeon());
}

void InventoryView::OnHideHelmetToggleChanged(bool hides) { Player::Current()->SetHideHelmet(hides); }

// The UI manager, the character view and its inventory may each be missing, and then nothing
// happens. Services::Instance itself must exist.
void InventoryView::Reload() {
    const auto interface = Services::Instance->UIManager();
    const auto menu = interface ? interface->AccessView<::CharacterView>() : Engine::Ref<::CharacterView>();
    if (menu && menu->InventoryView()) menu->InventoryView()->LoadInventory();
}

// Which stat changed doesn't matter, as the whole line is built anew. That is why OnEnabled can
// pass an empty value.
void InventoryView::UpdateCurrencies(CharacterStat) {
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    std::string text;
    // The space goes before each entry but the first, when the text is still empty. The size and
    // offset tags close before the number, so only the sprite is enlarged.
    for (const auto& [stat, currency] : Currencies)
        text += (text.empty() ? "" : "<space=1em>") + ("<size=200%><voffset=-0.1em>" + ResourceTypeExtensions::GetSpriteAsset(currency)) +
            "</voffset></size> " + std::to_string(RoundToInt(Player::Current()->GetCharacterStat(stat)));
    _currenciesText->SetText(text);
}

void InventoryView::ListenToCurrencies(bool isOn) {
    const auto player = Player::Current();
    if (!player) return;
    for (const auto& [stat, currency] : Currencies) {
        // Adding and removing have to bind the same method and object, so that the listener taken
        // off is the one put on.
        if (isOn) player->AddListenerOnCharacterStatChanged(stat, Engine::Bind<&InventoryView::UpdateCurrencies>(this));
        else player->RemoveListenerOnCharacterStatChanged(stat, Engine::Bind<&InventoryView::UpdateCurrencies>(this));
    }
}

// --- the tutorial ---

ItemSlotType InventoryView::GetTutorialTargetEquipmentSlot() {
    // If both steps were showing, EquipStep2 and with it the right hand would win.
    return TutorialBase::IsShowingAny({EquipStep2}) ? HandHeldRight : TutorialBase::IsShowingAny({EquipStep3}) ? HandHeldLeft : None;
}

// Gives the first fitting cell in grid order. The result is also -1 when the lesson is on but no
// item in the grid fits the hand, so -1 alone doesn't mean that there is no lesson.
int InventoryView::GetTutorialTargetGridIndex() const {
    const ItemSlotType slot = GetTutorialTargetEquipmentSlot();
    for (const auto& cell : _inventoryGridItems)
        if (slot != None && cell->GetItem() && cell->GetItem()->CanBeEquippedInSlot(slot)) return cell->GridIndex;
    return -1;
}

// --- what he does with a thing ---

void InventoryView::OnInventoryItemClicked(Engine::Ref<InventoryItem> item) {
    if (item && item->GetItem())
        Services::Instance->UIManager()->CompareItemPopup->InspectItem(
            item->GetItem(), Player::Current(), CompareEntryContext::InventoryNotEquipped, {this, &InventoryView::OnItemAction}, true);
}
void InventoryView::OnEquippedItemClicked(Engine::Ref<InventoryItem> item) {
    if (!item) return;
    const auto interface = Services::Instance->UIManager();
    if (item->GetItem())
        return interface->CompareItemPopup->InspectItem(
            item->GetItem(), Player::Current(), CompareEntryContext::InventoryEquipped, {this, &InventoryView::OnItemAction}, true);
    // An empty slot has no card to show, but if it is still closed, the player is told why. The
    // click brings only the picture, so the slot is looked for above it.
    const auto slot = item->Owner().FindAbove<InventoryEquipmentSlot>();
    if (slot && !Player::Current()->IsItemSlotUnlocked(slot->ItemSlotType()))
        interface->ConfirmPopup->Tell(ItemSlotTypeExtensions::GetReasonOfPadlock());
}

// A consumable goes to a free consumable slot, or to its primary slot if none is free. Anything
// else goes to the slot it was compared with on the card, if it fits there, and otherwise to its
// primary slot. A ring with primary slot Finger1 that was compared with Finger3 and fits there
// lands on Finger3.
void InventoryView::EquipAtBestPlace(const OwnedItem& item) {
    const auto player = Player::Current();
    const ItemSlotType compared = CompareItemPopup::GetCurrentComparisonSlot();
    ItemSlotType slot = item->GetPrimarySlotType();
    if (item->CanBeEquippedInSlot(Consumable1)) {
        if (const ItemSlotType free = player->GetFreeConsumableSlot(); free != None) slot = free;
    } else if (item->CanBeEquippedInSlot(compared)) slot = compared;
    player->EquipItem(item, slot, true);
}

void InventoryView::AskToDestroy(const OwnedItem& item) {
    Services::Instance->UIManager()->ConfirmPopup->QueryInput(
        LocalizationHelper::GetLocalizedString("InventoryView/ConfirmDestroyItem", item->Name()),
        {this,
            [this, item](bool yes) {
                if (!yes) return;
                Player::Current()->RemoveItemFromInventory(item);
                // Reloads here, since OnItemAction has long returned without doing so when the
                // player answers.
                LoadInventory();
            }},
        LocalizationHelper::GetLocalizedString("Destroy"), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red);
}

// A case that breaks goes on to the reload at the end. One that returns has changed nothing yet,
// or leaves the reload to AskToDestroy.
void InventoryView::OnItemAction(CompareItemPopupEntryAction action, OwnedItem item) {
    using enum CompareItemPopupEntryAction;
    const auto player = Player::Current();
    switch (action) {
        case CompareItemPopupEntryAction::None: return;
        case CompareItemPopupEntryAction::Equip: EquipAtBestPlace(item); break;
        case EquipRight: player->EquipItem(item, HandHeldRight, true); break;
        case EquipLeft: player->EquipItem(item, HandHeldLeft, true); break;
        case EquipFinger1: player->EquipItem(item, Finger1, true); break;
        case EquipFinger2: player->EquipItem(item, Finger2, true); break;
        case EquipFinger3: player->EquipItem(item, Finger3, true); break;
        case EquipFinger4: player->EquipItem(item, Finger4, true); break;
        case Unequip: player->UnequipItem(item, true, true); break;
        case Drink:
        case Use:
        case Eat:
            // While the player is still consuming something, the choice is passed over, though the
            // cells are reloaded all the same.
            if (!player->IsConsuming()) player->ConsumeItem(item, true);
            break;
        case Drop:
            if (!MayPartWith(*item)) return;
            // Only what really left the inventory goes into the loot bag, or the item would be
            // there twice.
            if (player->RemoveItemFromInventory(item)) player->DropInLootBag(item);
            break;
        case Destroy:
            if (MayPartWith(*item)) AskToDestroy(item);
            return;
        case MoveToStorage:
            // Success goes on to the reload. On failure the item stays where it is and the player
            // is told that the storage is full.
            if (player->TryMoveItemToStorage(item, -1, -1, false)) break;
            Services::Instance->UIManager()->ConfirmPopup->Tell(LocalizationHelper::GetLocalizedString("InventoryView/StorageFull"));
            return;
        // An action without a case throws, so a new one that the card offers here needs its own
        // case.
        default: throw Engine::InvalidOperationError("Invalid Action while in Inventory!");
    }
    LoadInventory();
}

}
