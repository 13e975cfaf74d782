/*
 * Runs the wardrobe page: it gathers the relics that fit the shown tab, sorts them, fills a grid
 * of cells and reacts to clicks on them. RefreshEntries is the centre, and whatever changes the
 * tab, the order or what is worn calls it again. A click leads either to the compare popup, for
 * equipping, or to the purchase popup, which previews the relic on the player until it is bought
 * or dismissed. OnEnabled attaches the gold listener and the input map, and OnDisabled takes them
 * away again, along with previews and open dropdowns.
 */
#include "game/ui/menus/RelicsPanel.h"

#include "engine/input/InputActions.h"
#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/CharacterCameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/ui/menus/InventoryCell.h"

#include <algorithm>
#include <limits>

REFLECT_ENUM(UI::RelicSorting, Default, Unlocked, Locked, Exclusive, PriceDescending, PriceAscending)
REFLECT(UI::RelicsPanel, Engine::Component)
    FIELD(_tabs)
    FIELD(_inventoryGridItem)
    FIELD(_inventoryGridItemContainer)
    FIELD(_hairColors)
    FIELD(_beardColors)
    FIELD(_tattooColors)
    FIELD(_hairColorDropdown)
    FIELD(_beardColorDropdown)
    FIELD(_tattooColorDropdown)
    FIELD(_filterAndSortDropdown)
    FIELD(_synchronizeHairAndBeardColorToggle)
    FIELD(_hideHelmetToggle)
    FIELD(_currenciesText)
    FIELD(_transmogCounterLabel)
    FIELD(_transmogSettings)
    FIELD(_appearanceSettings)
    FIELD(_armorHint)
    FIELD(_sortingDropdown)
    FIELD(_purchaseTransmogPopup)
    FIELD(_purchaseTransmogPopupItem)
    FIELD(_purchaseTransmogPopupDescriptionLabel)
    FIELD(_purchaseTransmogPopupBuyButton)
    FIELD(_purchaseTransmogPopupCancelButton)
    FIELD(_purchaseTransmogPopupBuyButtonLabel)
    FIELD(_purchaseTransmogPopupCancelButtonLabel)
    FIELD(_purchaseTransmogPopupBuySound)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(TryBuyTransmog)
    OPERATION(DismissPurchaseTransmogPopup)
    OPERATION(ToggleFilterAndSortDropdown)
    OPERATION(ToggleHairColorDropdown)
    OPERATION(ToggleBeardColorDropdown)
    OPERATION(ToggleTattooColorDropdown)
    OPERATION(SetHairColor)
    OPERATION(SetBeardColor)
    OPERATION(SetTattooColor)
    OPERATION(OnSynchronizeHairAndBeardColorToggleChanged)
    OPERATION(OnHideHelmetToggleChanged)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::Core::SaveManager;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ControllerSupport::GameInput;

// The key is built from the number, so PriceAscending reads "RelicSorting/5". Reordering the enum
// would give the options each other's texts.
std::string RelicSortingExtensions::GetLocalizedName(RelicSorting sorting) {
    return LocalizationHelper::GetLocalizedString("RelicSorting/" + std::to_string(static_cast<int>(sorting)));
}

// --- what belongs on which page ---

struct WardrobePage {
    std::vector<EquipmentType> Equipment;
    std::vector<AppearanceType> Appearance;
};
// The position in this table is the tab index, so the order has to agree with that of _tabs.
// IsAppearanceTab depends on it too: 6 is the row with hair and beard, 7 the one with face
// tattoos.
static const WardrobePage Pages[] = {
    {{EquipmentType::Cape, EquipmentType::Wings}, {}},
    {{EquipmentType::HeadArmor}, {}},
    {{EquipmentType::ChestArmor}, {}},
    {{EquipmentType::HandArmor}, {}},
    {{EquipmentType::LegArmor}, {}},
    {{EquipmentType::FeetArmor}, {}},
    {{}, {AppearanceType::Hair, AppearanceType::Beard}},
    {{}, {AppearanceType::FaceTattoo}},
    {{EquipmentType::HandHeld}, {}},
};

// A tab outside the table, a relic without a definition and an item that isn't a relic all give
// false, so such a case yields an empty cell rather than an error.
static bool BelongsOn(int tab, const PersistentItem& relic) {
    if (tab < 0 || tab >= static_cast<int>(std::size(Pages)) || !relic.item || relic.item->ItemType != ItemType::Relic) return false;
    const WardrobePage& page = Pages[tab];
    return std::ranges::find(page.Equipment, relic.item->GetEquipmentType()) != page.Equipment.end() ||
        std::ranges::find(page.Appearance, relic.item->GetAppearanceType()) != page.Appearance.end();
}

// Candidates makes new objects for relics that the player lacks. Those aren't in his list, and
// that is how the panel tells goods from belongings.
static bool IsOwned(const Engine::Shared<PersistentItem>& relic) {
    const auto& relics = Player::Current()->Relics;
    return std::ranges::find(relics, relic) != relics.end();
}
static bool IsTransmog(const PersistentItem& relic) {
    return relic.item && relic.item->ItemType == ItemType::Relic && ItemTagExtensions::HasAnyFlag(relic.item->ItemTags, ItemTag::Transmog);
}
static bool IsForSale(const Engine::Shared<PersistentItem>& relic) { return relic && IsTransmog(*relic) && !IsOwned(relic); }

std::string RelicsPanel::GetTransmogPriceString(int price) {
    if (price < 1000) return std::to_string(price);
    // Rounds to tenths of a thousand, halves upwards. 1250 gives 12 + 1 = 13, hence "1.3k"; 1949
    // gives 19, "1.9k"; 1950 gives 20, and as the last digit is then 0 it is dropped: "2k".
    const int tenths = price / 100 + (price % 100 >= 50 ? 1 : 0);
    return std::to_string(tenths / 10) + (tenths % 10 != 0 ? "." + std::to_string(tenths % 10) : "") + "k";
}

RelicsPanel::RelicsPanel() = default;
RelicsPanel::~RelicsPanel() = default;

bool RelicsPanel::IsAppearanceTab(int tab) const { return tab == 6 || tab == 7; }

// Owned relics come first, in the order of the player's list, then the discovered ones that he
// doesn't own. The sorting modes build on this order.
std::vector<Engine::Shared<PersistentItem>> RelicsPanel::Candidates(int tab) const {
    const auto player = Player::Current();
    std::vector<OwnedItem> relics;
    std::ranges::copy_if(player->Relics, std::back_inserter(relics), [tab](const OwnedItem& relic) { return BelongsOn(tab, *relic); });
    for (const int id : player->DiscoveredTransmogRelics) {
        // A relic that he has already is skipped, since the loop above has added it; otherwise it
        // would appear twice. An id unknown to the repository is skipped by the same null test.
        const auto definition = player->HasRelic(id) ? nullptr : ::Services::Instance->ItemRepository()->GetItem(id);
        if (!definition) continue;
        const auto relic = Engine::MakeShared<PersistentItem>(definition);
        relic->HasBeenSeen = true;
        if (BelongsOn(tab, *relic)) relics.push_back(relic);
    }
    return relics;
}

void RelicsPanel::SortRelics(std::vector<OwnedItem>& relics) const {
    // The sort is stable, so relics with equal keys keep the order that Candidates gave them.
    const auto by = [&relics](auto key) { std::ranges::stable_sort(relics, {}, key); };
    switch (_sorting) {
        // Candidates already puts owned relics in front, so neither mode has anything left to do.
        case RelicSorting::Default:
        case RelicSorting::Unlocked: return;
        // False sorts before true, so the relics that he doesn't own move to the front.
        case RelicSorting::Locked: return by([](const OwnedItem& relic) { return IsOwned(relic); });
        // By the same rule relics without the Transmog tag come first and the tagged ones after
        // them.
        case RelicSorting::Exclusive: return by([](const OwnedItem& relic) { return IsTransmog(*relic); });
        // Prices are negated to run downwards: unowned relics at 500 and 200 get -500 and -200,
        // and owned ones get 0, which puts them behind everything that costs something.
        case RelicSorting::PriceDescending: return by([](const OwnedItem& relic) { return IsOwned(relic) ? 0 : -relic->GetPrice(); });
        case RelicSorting::PriceAscending:
            // The largest int keeps owned relics at the end here too, behind every lower price.
            return by([](const OwnedItem& relic) { return IsOwned(relic) ? std::numeric_limits<int>::max() : relic->GetPrice(); });
    }
    // Reached only with a value outside the enum, as every named mode returns above.
    throw Engine::OutOfRangeError("sorting", static_cast<int>(_sorting));
}

// Rebuilds the content of the grid from the player's present state. It keeps nothing from the last
// call but the cells, so it can be called after any change.
void RelicsPanel::RefreshEntries() {
    const auto player = Player::Current();
    const int tab = FindShownTab(_tabs);
    std::vector<OwnedItem> relics = Candidates(tab);
    // The appearance pages keep the order of Candidates; the chosen sorting applies to gear pages
    // only.
    if (!IsAppearanceTab(tab)) SortRelics(relics);
    // Rounds up to whole rows, with a floor of 20 cells. With 23 relics it is (23 + 4) / 5 * 5 =
    // 25; with 7 it would be 10, so the floor of 20 holds.
    const std::size_t needed = std::max<std::size_t>(MinimumEntries, (relics.size() + Columns - 1) / Columns * Columns);
    while (_inventoryGridItems.size() < needed)
        _inventoryGridItems.push_back(Engine::Instantiate(_inventoryGridItem, _inventoryGridItemContainer)->Get<InventoryGridItem>());
    // Goes over all cells, not just the needed ones. Cells are never removed, so those left from a
    // fuller tab must be given a null item or they would go on showing old relics.
    for (std::size_t i = 0; i < _inventoryGridItems.size(); ++i) {
        const OwnedItem relic = i < relics.size() ? relics[i] : nullptr;
        const auto& cell = _inventoryGridItems[i];
        cell->SetItem(relic, player->Gender, {}, false, {this, &RelicsPanel::OnClickItem});
        const bool isForSale = IsForSale(relic);
        // A purse that holds exactly the price is enough, which agrees with the test in
        // ShowPurchaseTransmogPopup.
        const bool isTooDear = isForSale && player->PrimaryCurrency() < relic->GetPrice();
        cell->SetPrice(isForSale
                ? (isTooDear ? "<color=red>" : "") + GetTransmogPriceString(relic->GetPrice()) + "<size=150%><sprite=\"Gold\" index=0>"
                : "");
    }
    _transmogSettings->SetActive(!IsAppearanceTab(tab));
    _appearanceSettings->SetActive(IsAppearanceTab(tab));
    _armorHint->SetActive(!IsAppearanceTab(tab));
    // Counts over everything he owns, not over the shown tab, because the total beside it covers
    // the whole repository.
    const auto owned = std::ranges::count_if(player->Relics, [](const OwnedItem& relic) { return IsTransmog(*relic); });
    _transmogCounterLabel->SetText("<color=red>" + std::to_string(owned) + "</color><color=grey>/</color>" +
        std::to_string(::Services::Instance->ItemRepository()->TotalTransmogCount()));
}

// The tab has to be switched first: RefreshEntries and MoveCameraBasedOnTab both ask _tabs which
// one is shown and would otherwise work on the old page.
void RelicsPanel::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    ShowTab(_tabs, button);
    RefreshEntries();
    MoveCameraBasedOnTab(false);
    if (_filterAndSortDropdown) _filterAndSortDropdown->SetActive(false);
    ClosePickers();
}

// --- trying on, wearing, buying ---

void RelicsPanel::OnClickItem(Engine::Ref<InventoryItem> item) {
    const OwnedItem relic = item ? item->GetItem() : nullptr;
    if (!relic) return;
    // Unowned transmog relics go to the purchase popup and never reach the compare popup, so
    // InspectItemCallback isn't asked to equip something that hasn't been paid for.
    if (IsForSale(relic)) return ShowPurchaseTransmogPopup(relic);
    const auto context =
        relic->equippedInSlot != ItemSlotType::None ? CompareEntryContext::RelicsEquipped : CompareEntryContext::RelicsNotEquipped;
    ::UIManager::Current()->CompareItemPopup->InspectItem(
        relic, Player::Current(), context, {this, &RelicsPanel::InspectItemCallback}, true);
}

// Carries out what was chosen in the compare popup and redraws the grid afterwards. An action not
// listed here throws before the redraw.
void RelicsPanel::InspectItemCallback(CompareItemPopupEntryAction action, OwnedItem item) {
    const auto player = Player::Current();
    switch (action) {
        case CompareItemPopupEntryAction::Equip: player->EquipItem(item, item->GetPrimarySlotType(), true); break;
        case CompareItemPopupEntryAction::EquipRight: player->EquipItem(item, ItemSlotType::HandHeldRight, true); break;
        case CompareItemPopupEntryAction::EquipLeft: player->EquipItem(item, ItemSlotType::HandHeldLeft, true); break;
        case CompareItemPopupEntryAction::Unequip: player->UnequipItem(item, false, true); break;
        default: throw Engine::OutOfRangeError("action", static_cast<int>(action));
    }
    RefreshEntries();
}

void RelicsPanel::ShowPurchaseTransmogPopup(const OwnedItem& relic) {
    const auto player = Player::Current();
    // The relic is marked as if worn for as long as the preview lasts. Both ways out,
    // TryBuyTransmog and DismissPurchaseTransmogPopup, set the slot back to None; a new way out
    // has to do the same.
    relic->equippedInSlot = relic->GetPrimarySlotType();
    player->SetPreviewItem(relic);
    _purchaseTransmogPopupItem->SetItem(relic, player->Gender, {}, false, {});
    _purchaseTransmogPopupDescriptionLabel->SetText(
        LocalizationHelper::GetLocalizedString("Relics/PurchaseTransmogPopupDescription", relic->item->GetName()));
    // One test drives the label's red price, its colour and whether the button reacts, so the
    // three can't disagree.
    const bool canAfford = player->PrimaryCurrency() >= relic->GetPrice();
    _purchaseTransmogPopupBuyButtonLabel->SetText((canAfford ? "" : "<color=red>") +
        LocalizationHelper::GetLocalizedString("Shop/BuyButton", GetTransmogPriceString(relic->GetPrice())));
    _purchaseTransmogPopupBuyButtonLabel->SetColor(canAfford ? Engine::Color::White : Engine::Color{0.294f, 0.294f, 0.294f, 1});
    _purchaseTransmogPopupBuyButton->SetInteractable(canAfford);
    _purchaseTransmogPopupBuyButton->AwaitReader();
    _purchaseTransmogPopupCancelButtonLabel->SetText("<size=90%>" + LocalizationHelper::GetLocalizedString("Cancel"));
    _purchaseTransmogPopup->SetActive(true);
    if (GameInput::IsUsingGamepad()) SetPurchaseButton(0);
}

void RelicsPanel::TryBuyTransmog() {
    // With the popup closed or empty the relic is null, and the test below returns before any
    // payment is tried.
    const OwnedItem relic = HasPurchaseTransmogPopupOpen() ? _purchaseTransmogPopupItem->GetItem() : nullptr;
    // The relic is tested first, so its price is read only when there is one. If Pay returns false
    // the popup stays open with its preview.
    if (!relic || !Purchase{ResourceType::Gold, relic->GetPrice(), relic->Name(), "Transmog"}.Pay()) return;
    const auto player = Player::Current();
    // The preview ends and the mark of being worn is taken off before the real relic is put on, so
    // that the two don't overlap.
    player->SetPreviewItem(nullptr);
    relic->equippedInSlot = ItemSlotType::None;
    // AddRelic gets the definition, and what is equipped is the relic that it returns, not the
    // object that was on trial in the popup.
    player->EquipItem(player->AddRelic(relic->item, ItemSlotType::None, true), relic->GetPrimarySlotType(), false);
    // Has to follow AddRelic: the relic then comes from the player's own list, and the cell loses
    // its price.
    RefreshEntries();
    if (_purchaseTransmogPopupBuySound) Engine::Sound::Play(_purchaseTransmogPopupBuySound);
    DismissPurchaseTransmogPopup();
}

// Undoes what ShowPurchaseTransmogPopup set up: preview, slot mark, popup item and highlight. With
// the popup closed it does nothing, so OnDisabled and others may call it at any time.
void RelicsPanel::DismissPurchaseTransmogPopup() {
    if (!HasPurchaseTransmogPopupOpen()) return;
    const auto player = Player::Current();
    if (player) player->SetPreviewItem(nullptr);
    // The slot is reset before the next line empties the cell, after which the relic could no
    // longer be reached from here.
    if (const OwnedItem relic = _purchaseTransmogPopupItem->GetItem()) relic->equippedInSlot = ItemSlotType::None;
    _purchaseTransmogPopupItem->SetItem(nullptr, {}, {}, false, {});
    HighlightPurchaseButton(-1);
    _purchaseTransmogPopup->SetActive(false);
}

bool RelicsPanel::HasPurchaseTransmogPopupOpen() const { return _purchaseTransmogPopup && _purchaseTransmogPopup->IsActive(); }

// --- the order of things ---

void RelicsPanel::SetupSortingDropdown() {
    _sortingDropdown->RemoveAllDropdownOptions();
    // Options are added in the order of the enum, so an option's index is its RelicSorting value,
    // which OnSortingChosen relies on. PriceAscending has to stay last, or later modes would be
    // missing from the list.
    for (int i = 0; i <= static_cast<int>(RelicSorting::PriceAscending); ++i)
        _sortingDropdown->AddDropdownOption(RelicSortingExtensions::GetLocalizedName(static_cast<RelicSorting>(i)));
    // Restores the choice after the options were rebuilt, without a notification that would call
    // OnSortingChosen and refresh the grid for nothing.
    _sortingDropdown->SetValueWithoutNotify(static_cast<int>(_sorting));
    _needsToSetupSortingDropdown = false;
}

void RelicsPanel::OnSortingChosen(int option) {
    // A negative option, such as -1 for no choice, becomes 0 and thus Default.
    _sorting = static_cast<RelicSorting>(std::max(option, 0));
    RefreshEntries();
}

bool RelicsPanel::HasSortingDropdownOpen() const { return _sortingDropdown && _sortingDropdown->IsOpen(); }

void RelicsPanel::ToggleFilterAndSortDropdown() {
    if (_filterAndSortDropdown) _filterAndSortDropdown->SetActive(!_filterAndSortDropdown->IsActive());
}

// --- opening and closing ---

void RelicsPanel::OnCreated() {
    Component::OnCreated();
    _gridScrollRect = _inventoryGridItemContainer ? _inventoryGridItemContainer->FindAbove<Engine::ScrollView>() : nullptr;
}

void RelicsPanel::OnStarted() {
    Component::OnStarted();
    // A change of language only raises a flag; the options are rebuilt when the panel is next
    // enabled.
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&RelicsPanel::OnLocaleChanged>(this));
    SetupSortingDropdown();
    _sortingDropdown->OnValueChanged = {this, &RelicsPanel::OnSortingChosen};
    const auto& look = SaveManager::Instance->SaveDataDTO->characterAppearanceData;
    // Whether the colours are tied together isn't stored but inferred: the toggle starts on if the
    // saved hair and beard colours are the same. Setting it without the event keeps this from
    // recolouring the beard.
    _synchronizeHairAndBeardColorToggle->SetIsOnWithoutEvent(look._hairColor == look._beardColor);
    for (const Picker picker : {Hair, Beard, Tattoo}) RefreshColors(picker);
}

void RelicsPanel::OnEnabled() {
    Component::OnEnabled();
    if (_needsToSetupSortingDropdown) SetupSortingDropdown();
    EquipmentSlots::ShowFigure();
    RefreshEntries();
    MoveCameraBasedOnTab(false);
    const auto player = Player::Current();
    // Without the event, so that showing the saved state doesn't write it back to the player.
    _hideHelmetToggle->SetIsOnWithoutEvent(player->HideHelmet());
    InitializeControllerNavigation();
    // Draws the sum once by hand, because the listener added next is told only of later changes.
    ShowGold({});
    // OnDisabled removes the listener with the same stat and the same binding; the two calls have
    // to be kept alike.
    player->AddListenerOnCharacterStatChanged(CharacterStat::PrimaryCurrency, Engine::Bind<&RelicsPanel::ShowGold>(this));
    if (const auto map = GameInput::FindMap("Relics")) map->Enable();
    // Opening the panel counts as having seen the new relics. The flag is cleared before the
    // signal goes out, so that listeners who read it find the new value.
    SaveManager::Instance->SaveDataDTO->hasUnseenTransmogItems = false;
    Signals::Get<::Core::Signals::OnHasUnseenTransmogItemsChanged>().Dispatch();
}

void RelicsPanel::OnDisabled() {
    // The cleanup below needs a player and a running game. When either is missing, it is skipped
    // as a whole and only the base class is told.
    if (const auto player = Player::Current(); player && !Services::IsQuittingOrPaused) {
        // Comes first so that the previewed relic is off the player before the figure is hidden.
        DismissPurchaseTransmogPopup();
        EquipmentSlots::HideFigure();
        player->RemoveListenerOnCharacterStatChanged(CharacterStat::PrimaryCurrency, Engine::Bind<&RelicsPanel::ShowGold>(this));
        MoveCameraBasedOnTab(true);
        for (const auto& cell : _inventoryGridItems) cell->SetItem(nullptr, {}, {}, false, {});
        ClearGridSelection();
        if (_filterAndSortDropdown) _filterAndSortDropdown->SetActive(false);
        if (HasSortingDropdownOpen()) _sortingDropdown->Close();
        ClosePickers();
        if (const auto map = GameInput::FindMap("Relics")) map->Disable();
    }
    Component::OnDisabled();
}

// The stat is ignored: the sum is read from the player, which lets OnEnabled call this with an
// empty value.
void RelicsPanel::ShowGold(CharacterStat) {
    _currenciesText->SetText(
        "<size=200%><voffset=-0.1em><sprite=\"Gold\" index=0></voffset></size>" + std::to_string(Player::Current()->PrimaryCurrency()));
}

// Hair and tattoos are looked at from near.
void RelicsPanel::MoveCameraBasedOnTab(bool isLeaving) {
    const auto figure = ::UIManager::Current()->UiPlayerPuppet;
    const auto camera = figure ? figure->Owner().FindBelow<::Character::CharacterCameraController>(true) : nullptr;
    if (!camera) return;
    const float height = SaveManager::Instance->SaveDataDTO->characterAppearanceData._height;
    // Leaving counts as tab 0, which isn't an appearance tab, so the camera goes back to its
    // default view even from the hair or tattoo page.
    const int tab = isLeaving ? 0 : FindShownTab(_tabs);
    if (IsAppearanceTab(tab)) camera->MoveCameraFace(height, false);
    else camera->MoveCameraDefault(height, isLeaving);
}

}
