/*
 * Shows three items and hands the chosen one to the player. A roll goes from PerformRoll through
 * the dice popup to PerformRoll(int), while a set chest goes straight to Show; both end in Open,
 * which fills the cells. A cell's callback leads to Inspect and the comparison cards, whose answer
 * returns through OnInspected to the stored _onItemSelected before the popup closes. A reroll
 * closes the popup and begins again with a new die. The counts of rolls and used rerolls lie in
 * DungeonManager's CurrentRunData, so they outlast the popup.
 */
#include "game/dungeons/DungeonLootPopup.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonLootOffer.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

// None of the methods below assigns these fields, and Open uses the texts and buttons without a
// null check, so they have to be filled before the first offer.
REFLECT(UI::Dungeon::DungeonLootPopup, ControllerSupport::PriorityComponent)
    FIELD(_items)
    FIELD(_names)
    FIELD(_headerText)
    FIELD(_essenceText)
    FIELD(_rerollRoot)
    FIELD(_rerollButton)
    FIELD(_adRerollButton)
    FIELD(_rerollLabel)
    FIELD(_adRerollLabel)
    OPERATION(RerollWithPermanentUpgrade)
    OPERATION(RerollWithAd)
END

namespace UI::Dungeon {

using ::Ads::AdManager;
using ::Ads::AdPlacement;
using ::Character::Player;
using ::ControllerSupport::GameInput;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ::World::Dungeons::DungeonLootOffer;
using ::World::Dungeons::DungeonManager;
using ::World::Dungeons::DungeonPermanentUpgrade;

// OnFrame spells this name out again as the prefix of its two actions, so a change here has to be
// made there too.
static constexpr const char* Map = "Dungeon Loot Popup";

// OnDisabled undoes these steps in reverse order. World input stays blocked between Block and
// Release even if the map isn't found.
void DungeonLootPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    _worldInput.Block();
    if (const auto map = GameInput::FindMap(Map)) map->Enable();
}
void DungeonLootPopup::OnDisabled() {
    if (const auto map = GameInput::FindMap(Map)) map->Disable();
    _worldInput.Release();
    PriorityComponent::OnDisabled();
}

// Both popups are asked because a roll begins in the dice popup, while this one is still closed.
// Without a UIManager the answer is no.
bool DungeonLootPopup::IsChoicePending() {
    const auto interface = ::UIManager::Current();
    const auto isShown = [](const auto& popup) { return popup && popup->Owner().IsActive(); };
    return interface && (isShown(interface->DiceRollPopup) || isShown(interface->DungeonLootPopup));
}

// --- the offer ---

void DungeonLootPopup::PerformRoll() {
    if (!DungeonManager::Instance) return;
    const int die = DungeonLootOffer::RollDie();
    DiceRollPopup::OpenRoll(die, true, {this, [this, die] { PerformRoll(die); }});
}

// The count rises only after Show has returned: while ForRoll works, the run still holds the
// number of earlier rolls at this depth, and an offer that throws isn't counted.
void DungeonLootPopup::PerformRoll(int diceRoll) {
    Show(DungeonLootOffer::ForRoll(diceRoll), 0, true);
    if (const auto& run = DungeonManager::Instance->CurrentRunData) ++run->DungeonLootRolls;
}

void DungeonLootPopup::PerformSetRoll() {
    static constexpr int MaxEssence = 50;
    // The essence equals the depth within 0 to 50: depth 12 gives 12, depth 73 gives 50, and the
    // -1 that means no run gives 0.
    const int essence = std::clamp(DungeonManager::Instance->CurrentDungeonDepth(), 0, MaxEssence);
    try {
        Show(DungeonLootOffer::ForSetChest(), essence, false);
    } catch (...) {
        // A failed draw or an offer of the wrong size ends here, before the essence is paid or the
        // chest counted.
        return ::Util::Analytics::LogCurrentExceptionToCrashlytics();
    }
    // His whatever he chooses.
    Player::Current()->AddResource(ResourceType::Essence, essence, "Set Chest");
    if (const auto& run = DungeonManager::Instance->CurrentRunData) ++run->DungeonSetChestRolls;
}

void DungeonLootPopup::TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<OwnedItem>& loot) {
    DungeonLootOffer::TryApplyUpgradedLootPermanentUpgradeToLoot(loot);
}

void DungeonLootPopup::Show(std::vector<OwnedItem> offer, int essence, bool canReroll) {
    // Checked before the list is indexed. PerformSetRoll catches this error, while
    // PerformRoll(int) passes it on to its caller.
    if (offer.size() != 3) throw Engine::InvalidOperationError("An offer needs three things");
    Open(offer[0], offer[1], offer[2], essence, {this, &DungeonLootPopup::OnRollItemSelected},
        LocalizationHelper::GetLocalizedString("Dungeons/RoomClearRewardHeader"), CompareEntryContext::DungeonRollLoot, canReroll);
}

// What it is called, how a weapon strikes, and how much armour protects.
static std::string Describe(const PersistentItem& item) {
    std::string text = item.item->GetName();
    // Armour goes first: an item that has some returns here, even if it can also be held in the
    // hand.
    if (const int armor = item.GetArmor(); armor > 0)
        return text + "\n<size=90%>" + LocalizationHelper::GetLocalizedString("ItemCard/Armor", armor) + "</size>";
    if (item.item->GetHandHeldType() == HandHeldType::None) return text;
    const auto damage = ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(Player::Current(), &item, 0, 0, 1, ::DamageType::None);
    text +=
        "\n<size=90%>" + ::Util::HelperMethods::GetRangeString(damage) + " " + DamageTypeExtensions::GetSpriteAsset(item.GetDamageType());
    const auto mechanic = HandHeldTypeExtensions::GetMechanicType(item.item->GetHandHeldType());
    if (mechanic != HandHeldMechanicType::None)
        text += "\n" + HandHeldMechanicTypeExtensions::GetSpriteAsset(mechanic) + " " +
            HandHeldMechanicTypeExtensions::GetLocalizedName(mechanic);
    // The size tag opened before the damage is closed only here, so the line of the mechanic is
    // drawn at 90% as well.
    return text + "</size>";
}

void DungeonLootPopup::Open(OwnedItem left, OwnedItem middle, OwnedItem right, int essence, OnItemSelected onItemSelected,
    const std::string& headerText, CompareEntryContext context, bool canReroll) {
    _context = context;
    _onItemSelected = std::move(onItemSelected);
    _headerText->SetText(headerText);
    const OwnedItem offer[] = {left, middle, right};
    // The shorter of the two lists sets the bound, so neither is read past its end. A cell without
    // a name label is still filled.
    for (int i = 0; i < std::ssize(_items) && i < std::ssize(offer); ++i) {
        const auto place = static_cast<std::size_t>(i);
        // The callback keeps the position and not the item, so Inspect reads whatever the cell
        // holds when it is chosen.
        _items[place]->SetItem(
            offer[i], Player::Current()->Gender, {}, false, {this, [this, i](Engine::Ref<InventoryItem>) { Inspect(i); }});
        if (place < _names.size()) _names[place]->SetText(Describe(*offer[i]));
    }
    _essenceText->SetText("+" + std::to_string(essence) + "<sprite=\"Essence\" index=0>");
    _essenceText->Owner().SetActive(essence > 0);
    Owner().SetActive(true);
    UpdateRerollUI(canReroll);
}

// The cells lose their items and callbacks here, and Inspect returns at once for an empty cell.
void DungeonLootPopup::Close() {
    _cursor.Leave();
    for (const auto& item : _items) item->SetItem({}, Player::Current()->Gender, {}, false, {});
    Owner().SetActive(false);
}

// --- rolling anew ---

int DungeonLootPopup::RerollsLeft() const {
    const auto manager = DungeonManager::Instance;
    if (!manager) return 0;
    const int bought = ::Util::ExtensionMethods::FloatExtensions::RoundToInt(manager->GetUpgradeValue(DungeonPermanentUpgrade::Reroll));
    // With 3 bought and 1 used, 2 are left; with more used than bought it stays at 0. Without a
    // run nothing counts as used.
    return std::max(0, bought - (manager->CurrentRunData ? manager->CurrentRunData->RerollsUsed : 0));
}

static void ShowButton(
    const Engine::Ref<Engine::Button>& button, const Engine::Ref<Engine::UiText>& label, const char* text, int left, bool isOn) {
    label->SetText(LocalizationHelper::GetLocalizedString(text, left));
    label->SetAlpha(isOn ? 1 : 0.5f);
    button->SetInteractable(isOn);
}

void DungeonLootPopup::UpdateRerollUI(bool canReroll) {
    _rerollRoot->SetActive(canReroll);
    // An offer that can't be rerolled hides the root and also switches both buttons off, whatever
    // is left of the rerolls.
    ShowButton(_rerollButton, _rerollLabel, "DungeonLootPopup/Reroll", RerollsLeft(), canReroll && RerollsLeft() > 0);
    ShowButton(_adRerollButton, _adRerollLabel, "DungeonLootPopup/RerollFree", AdManager::GetAdsLeftToday(AdPlacement::DungeonDiceReroll),
        canReroll && AdManager::MayPlayAdToday(AdPlacement::DungeonDiceReroll));
}

// The pad actions in OnFrame call the reroll methods directly, past the buttons. This check keeps
// a hidden or used-up reroll from being spent that way.
static bool CanPress(const Engine::Ref<Engine::Button>& button) {
    return button->Owner().IsActiveInHierarchy() && button->IsInteractable();
}

void DungeonLootPopup::RerollWithPermanentUpgrade() {
    if (!CanPress(_rerollButton)) return;
    // Counted before the new roll, so that RerollsLeft is already one lower when Open draws the
    // buttons again.
    if (const auto& run = DungeonManager::Instance->CurrentRunData) ++run->RerollsUsed;
    Close();
    PerformRoll();
}

void DungeonLootPopup::RerollWithAd() {
    if (!CanPress(_adRerollButton)) return;
    Close();
    AdManager::IncreaseAdsWatched(AdPlacement::DungeonDiceReroll, 1);
    PerformRoll();
}

// --- the choice ---

void DungeonLootPopup::Inspect(int index) {
    const auto& item = _items[static_cast<std::size_t>(index)]->GetItem();
    if (!item) return;
    const auto cards = ::Services::Instance->UIManager()->CompareItemPopup;
    const int count = static_cast<int>(_items.size());
    cards->InspectItem(item, Player::Current(), _context, {this, &DungeonLootPopup::OnInspected}, true);
    // The arrows run in a circle. Adding count keeps the left step from going negative: from 0 of
    // 3 it gives (0 + 3 - 1) % 3 = 2, and the right step from 2 gives 0. Each step calls Inspect
    // again, which sets the arrows for the new position.
    cards->UseComparisonArrows({this, [this, index, count](OwnedItem) { Inspect((index + count - 1) % count); }},
        {this, [this, index, count](OwnedItem) { Inspect((index + 1) % count); }});
}

void DungeonLootPopup::OnInspected(CompareItemPopupEntryAction action, OwnedItem item) {
    // The choice is handled before Close. A callback that opened this popup again would therefore
    // see it shut at once.
    _onItemSelected(action, item);
    Close();
}

void DungeonLootPopup::OnRollItemSelected(CompareItemPopupEntryAction action, OwnedItem item) {
    using enum CompareItemPopupEntryAction;
    if (action == Take || action == Equip) {
        ItemSlotType slot = action == Equip ? CompareItemPopup::GetCurrentComparisonSlot() : ItemSlotType::None;
        // An item that doesn't fit the compared slot is still taken, but goes to the inventory
        // without being equipped.
        if (slot != ItemSlotType::None && !item->CanBeEquippedInSlot(slot)) slot = ItemSlotType::None;
        item->HasBeenSeen = true;
        // Equipment is handed over as the PersistentItem that was offered; for other types only
        // the underlying Item is passed on.
        if (item->item->ItemType == ItemType::Equipment) Player::Current()->AddPersistentItemCopyToInventory(item, slot, true);
        else Player::Current()->AddItemToInventory(item->item, slot, true);
    }
    ::Core::SaveManager::Instance->AutoSave();
}

// --- keys and pads ---

void DungeonLootPopup::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    // A frame that moves the cursor ends here, so it can't also spend a reroll.
    if (_cursor.Navigate(_items)) return Inspect(_cursor.Index());
    if (!GameInput::IsUsingGamepad()) return;
    // When both actions come in the same frame, only this one is tried, even if its button
    // refuses.
    if (InputExtensions::Triggered(GameInput::FindAction("Dungeon Loot Popup/Reroll"))) RerollWithPermanentUpgrade();
    else if (InputExtensions::Triggered(GameInput::FindAction("Dungeon Loot Popup/Reroll Ad"))) RerollWithAd();
}

}
