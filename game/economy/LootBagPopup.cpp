/*
 * Shows what a loot bag holds as a row of cards, to be taken one by one or all at once.
 * OpenLootBag keeps the bag and builds the cards, or takes the gold at once when the bag wants no
 * popup. A card's button leads through its callback to TakeEntry and from there, like TakeAll, to
 * TryTake, which changes first the bag and then the card. Taken cards stay in place, dimmed, until
 * the row is built again. Close lets go of the bag and removes it if it is empty.
 */
#include "game/economy/LootBagPopup.h"

#include "engine/input/InputAction.h"
#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveManager.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"

#include <algorithm>

REFLECT(UI::LootBagPopupEntry, Engine::Component)
    FIELD(_canvasGroup)
    FIELD(_inventoryGridItem)
    FIELD(_takeButton)
    FIELD(_amountLabel)
    OPERATION(Take)
END
REFLECT(UI::LootBagPopup, ControllerSupport::PriorityComponent)
    FIELD(_frame)
    FIELD(_scrollRect)
    FIELD(_entriesParent)
    FIELD(_entry)
    FIELD(_timerText)
    OPERATION(Close)
    OPERATION(TakeAll)
END

namespace UI {

using ::Character::Player;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ::World::LootBags::LootBagContent;
using ::World::LootBags::LootBagManager;
using ControllerSupport::GameInput;

// --- one thing ---

void LootBagPopupEntry::Setup(ResourceType currency, int amount, OnTake onTake) {
    _resourceType = currency;
    // TryTake tells items from currencies by whether there is an item, so a currency must not keep
    // one.
    _item = nullptr;
    _onTake = std::move(onTake);
    _inventoryGridItem->SetItem({}, Player::Current()->Gender, {}, false, {});
    _amountLabel->SetText("<size=200%>" + ResourceTypeExtensions::GetSpriteAsset(currency) + "</size>\n" + std::to_string(amount));
    SetTaken(false);
}

void LootBagPopupEntry::Setup(const Engine::Shared<::PersistentItem>& item, OnTake onTake) {
    _resourceType = ResourceType::Item;
    _item = item;
    _onTake = std::move(onTake);
    // An item's card can be inspected even after it was taken; a currency's card gets no callback.
    _inventoryGridItem->SetItem(item, Player::Current()->Gender, {}, false, {this, [this](Engine::Ref<InventoryItem>) { Inspect(); }});
    _amountLabel->SetText("");
    SetTaken(false);
}

void LootBagPopupEntry::SetTaken(bool taken) {
    _isTaken = taken;
    _takeButton->SetActive(!taken);
    _canvasGroup->SetAlpha(taken ? 0.5f : 1);
}

void LootBagPopupEntry::Take() { _onTake(this); }

void LootBagPopupEntry::Inspect() {
    // Taking from the comparison goes the same way as the card's button, so TakeEntry checks for
    // room there too.
    const CompareItemPopup::OnAction onAction{this, [this](CompareItemPopupEntryAction action, Engine::Shared<::PersistentItem>) {
                                                  if (action == CompareItemPopupEntryAction::Take) Take();
                                              }};
    Services::Instance->UIManager()->CompareItemPopup->InspectItem(
        _item, Player::Current(), _isTaken ? CompareEntryContext::LootBagTaken : CompareEntryContext::LootBag, onAction, true);
}

// --- the bag ---

void LootBagPopup::OpenLootBag(Engine::Ref<::World::LootBags::LootBag> bag) {
    _lootBag = bag;
    if (!bag->ShouldOpenPopup()) {
        // Without the popup only gold is taken; Close removes the bag if nothing else remains.
        if (bag->Take(ResourceType::Gold)) ::Audio::SoundEventReferences::PlaySound("LootBagTake");
        return Close();  // what a full purse can't take stays in it
    }
    Owner().SetActive(true);
    RefreshEntries();
}

void LootBagPopup::Close() {
    // Let go of first, so that a second Close neither removes nor saves anything.
    const auto bag = std::exchange(_lootBag, nullptr);
    if (bag && bag->Content().IsEmpty()) LootBagManager::Instance->RemoveLootBag(bag);
    Owner().SetActive(false);
    // What he has taken is his: else it lay in the bag again.
    if (bag) ::Core::SaveManager::Instance->AutoSaveSoon();
}

void LootBagPopup::RefreshEntries() {
    for (const auto& entry : _entries) entry->Owner().Destroy();
    _entries.clear();
    const auto add = [this](const auto&... what) {
        const auto entry = Engine::Instantiate(_entry, _entriesParent)->Get<LootBagPopupEntry>();
        entry->Setup(what..., {this, &LootBagPopup::TakeEntry});
        _entries.push_back(entry);
    };
    // A copy, so that sorting it leaves the bag's own order alone. Currencies become cards before
    // items do, so TakeAll gets to them before a full inventory can stop it.
    LootBagContent content = _lootBag->Content();
    for (const ResourceType currency : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence})
        if (const int amount = *content.Amount(currency); amount > 0) add(currency, amount);
    // The best first.
    std::stable_sort(
        content.Loot.begin(), content.Loot.end(), [](const auto& a, const auto& b) { return a->item->Rarity > b->item->Rarity; });
    // Items of equal rarity keep the bag's order, since the sort is stable.
    for (const auto& item : content.Loot) add(item);
    ScrollToFirst();
    _cursor.Leave();
}

void LootBagPopup::ScrollToFirst() {
    // New cards change the width of the row, so the layout runs now, before the row goes back to
    // its start.
    Engine::Layout::RebuildNow(*_scrollRect->Content());
    _scrollRect->SetHorizontalPosition(0);
}

// --- taking ---

bool LootBagPopup::TryTake(LootBagPopupEntry& entry) {
    const bool isTaken = entry.PersistentItem() ? _lootBag->TryTakeItem(entry.PersistentItem()) : _lootBag->Take(entry.Resource());
    // Asks the bag what is left, because a currency can be taken in part. Of 5 bloodstones with
    // room for 3, 2 stay: the card is set up again with 2 and can still be taken. It is marked as
    // taken only when nothing is left.
    LootBagContent left = _lootBag->Content();
    if (const int* const amount = left.Amount(entry.Resource()); amount && *amount > 0)
        entry.Setup(entry.Resource(), *amount, {this, &LootBagPopup::TakeEntry});
    else if (isTaken) entry.SetTaken(true);
    return isTaken;
}

// Of the currencies only what nobody can carry stays.
void LootBagPopup::TellWhatStays(const LootBagPopupEntry& entry) {
    // Has to follow TryTake: a currency card that still isn't taken then is one the bag kept
    // something of.
    if (entry.IsTaken() || entry.PersistentItem()) return;
    Services::Instance->UIManager()->ConfirmPopup->Tell(LocalizationHelper::GetLocalizedString("LootBag/MaxBloodstones"));
}

void LootBagPopup::TakeEntry(Engine::Ref<LootBagPopupEntry> entry) {
    if (entry->IsTaken()) return;
    // Only items are held up by a full inventory; currencies need no slot.
    if (entry->PersistentItem() && Player::Current()->GetFreeInventorySlotsCount() <= 0)
        return AskToMakeRoom(ConfirmPopup::CancelLocalizedString().Get());
    if (TryTake(*entry)) ::Audio::SoundEventReferences::PlaySound("LootBagTake");
    TellWhatStays(*entry);
    CloseWhenEmpty();
}

void LootBagPopup::TakeAll() {
    bool isAnyTaken = false;
    // Cards stand in the order RefreshEntries gave them: currencies, then items from the rarest
    // down. With two free slots and three items that fill one each, the best two are taken; then
    // the question comes up and the popup stays open.
    for (const auto& entry : _entries) {
        if (entry->IsTaken()) continue;
        if (entry->PersistentItem() && Player::Current()->GetFreeInventorySlotsCount() <= 0)
            return AskToMakeRoom(ConfirmPopup::CloseLocalizedString().Get());
        // TryTake stands on the left of ||, else the first success would keep the other cards from
        // being tried.
        isAnyTaken = TryTake(*entry) || isAnyTaken;
    }
    if (isAnyTaken) ::Audio::SoundEventReferences::PlaySound("LootBagTake");
    for (const auto& entry : _entries) TellWhatStays(*entry);
    CloseWhenEmpty();
}

void LootBagPopup::CloseWhenEmpty() {
    // The bag itself can be gone by now, so it is checked before its content is.
    if (!_lootBag || _lootBag->Content().IsEmpty()) Close();
}

void LootBagPopup::AskToMakeRoom(const std::string& no) {
    const auto interface = Services::Instance->UIManager();
    interface->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("LootBag/NoRoom"),
        {interface,
            [interface](bool yes) {
                if (!yes) return;
                // The tab is chosen before the view opens, so that it comes up with the inventory.
                interface->AccessView<::CharacterView>()->OpenInventoryTab();
                interface->OpenView<::CharacterView>();
            }},
        LocalizationHelper::GetLocalizedString("LootBag/OpenInventory"), no);
}

// --- input ---

void LootBagPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    NotificationsManager::StandBeside(_frame);  // what else a fight has brought
    ScrollToFirst();                            // opened while a fight still hid it, its entries have their size only now
    if (const auto map = GameInput::FindMap("Loot Bag")) map->Enable();
}

void LootBagPopup::OnDisabled() {
    if (const auto map = GameInput::FindMap("Loot Bag")) map->Disable();
    PriorityComponent::OnDisabled();
}

std::vector<Engine::Ref<LootBagPopupEntry>> LootBagPopup::ActiveEntries() const {
    auto entries = _entries;
    // The cursor passes over taken cards, so its index counts only those still to be had.
    std::erase_if(entries, [](const auto& entry) { return entry->IsTaken(); });
    return entries;
}

void LootBagPopup::OnFrame() {
    // Its time was up in the meantime, or somebody else took it away.
    if (!_lootBag) return Close();
    // A bag that lasts for ever shows no clock, and a time below zero is shown as zero.
    _timerText->SetText(
        _lootBag->LastsForEver() ? "" : Engine::FormatClock(Engine::TimeSpan::FromSeconds(std::max(_lootBag->GetTimeLeft(), 0.0f))));
    if (!HasInput()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return Close();
    }
    if (InputExtensions::Triggered(GameInput::FindAction("Loot Bag/Take All"))) return TakeAll();
    const auto entries = ActiveEntries();
    // Remembered so that the row scrolls only when the selection moves, and not on each frame.
    const auto before = _cursor.Selected();
    const auto chosen = _cursor.Navigate(entries);
    // The position runs from 0 to 1: with 5 cards, index 2 gives 2 / 4 = 0.5. A single card would
    // divide by zero, hence the check for more than one.
    if (_cursor.Selected() && _cursor.Selected() != before && entries.size() > 1)
        ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToHorizontalPosition(
            _scrollRect, static_cast<float>(_cursor.Index()) / static_cast<float>(entries.size() - 1));
    // Comes last, since taking can close the popup and let go of the bag.
    if (chosen) chosen->Take();
}

}
