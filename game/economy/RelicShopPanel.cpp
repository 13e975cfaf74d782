/*
 * Fills a shop page with the relics of one kind that the player can wear and doesn't own yet, lets
 * him try one on and sells it for shards. RefreshEntries is the hub: opening the page, changing
 * the kind and buying all rebuild the entries through it, and each entry reports back through the
 * three callbacks given in Setup. _selectedRelicShopEntry is the relic being tried on, while
 * _selectedEntryIndex is the place of the gamepad, and the two can differ. What OnEnabled
 * registers and shows, OnDisabled takes back.
 */
#include "game/economy/RelicShopPanel.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/economy/RelicShopEntry.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterCameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::RelicShopPanel, Engine::Component)
    FIELD(_tabs)
    FIELD(_relicShopEntry)
    FIELD(_relicsTabContent)
    FIELD(_noMoreRelicsPackagesLabel)
    FIELD(_shardsCounter)
    FIELD(_warningRoot)
    FIELD(_warningText)
    FIELD(_wingsAndCapesWarningLocalizedString)
    FIELD(_hairColorWarningLocalizedString)
    FIELD(_tattooColorWarningLocalizedString)
    OPERATION(ButtonForSubMenuPressed)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::Util::ExtensionMethods::InputExtensions;
using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

// The values are positions in _tabs, since the result of FindShownTab is compared with them. Tabs
// and names have to be reordered together.
enum SubTab { CapesAndWings, Clothes, Weapons, Hair, Tattoos };

// Defaulted here and not in the header, which only declares ButtonAndViewConnection: the vector of
// tabs needs the complete type to destroy its elements.
RelicShopPanel::RelicShopPanel() = default;
RelicShopPanel::~RelicShopPanel() = default;

// Null as long as there are no Services. OnDisabled tests for that; the other methods take a
// player for granted.
static Engine::Ref<Player> TheOneOfTheWorld() { return Services::Instance ? Services::Instance->Player : nullptr; }

// Capes, clothes and weapons are told apart by equipmentType, hair and tattoos by appearanceType.
// An index outside the enum matches nothing, which leaves the shelf empty.
static bool BelongsTo(int subTab, const ItemVisuals& visuals) {
    const EquipmentType type = visuals.equipmentType;
    const bool isForTheBack = type == EquipmentType::Cape || type == EquipmentType::Wings;
    switch (subTab) {
        case CapesAndWings: return isForTheBack;
        // Clothes are whatever the other equipment tabs don't claim, so a new EquipmentType lands
        // here unless it is excluded.
        case Clothes: return !isForTheBack && type != EquipmentType::None && type != EquipmentType::HandHeld;
        case Weapons: return type == EquipmentType::HandHeld;
        case Hair: return visuals.appearanceType == AppearanceType::Hair || visuals.appearanceType == AppearanceType::Beard;
        case Tattoos: return visuals.appearanceType == AppearanceType::FaceTattoo;
        default: return false;
    }
}

// Each call makes a new object, so the relic tried on, the one inspected and the one bought are
// separate. The id must be known to the repository, which RefreshEntries has checked for every
// entry on the shelf.
static Engine::Shared<PersistentItem> MakeRelic(const IAP::RelicShopEntryData& data) {
    return Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(data.ItemId));
}

// --- opening and closing ---

void RelicShopPanel::OnEnabled() {
    Component::OnEnabled();
    _store = Owner().FindAbove<IapShopView>();
    _scrollRect = _relicsTabContent->FindAbove<Engine::ScrollView>();
    _currentSubTabIndex = 0;
    _selectedEntryIndex = -1;
    // MoveCameraBasedOnTab does nothing without a figure, so the figure is shown first.
    EquipmentSlots::ShowFigure();
    RefreshEntries();
    MoveCameraBasedOnTab(false);
    // The listener below reports later changes, so the first amount is written by hand. The
    // argument is ignored.
    UpdateShardsCounter({});
    TheOneOfTheWorld()->AddListenerOnCharacterStatChanged(
        CharacterStat::PremiumCurrency, Engine::Bind<&RelicShopPanel::UpdateShardsCounter>(this));
    if (const auto map = GameInput::FindMap("Relics")) map->Enable();
}

void RelicShopPanel::OnDisabled() {
    // Unregistering, ClearEntries and the camera all need the player, who may already be gone at
    // shutdown.
    if (!Services::IsQuittingOrPaused && TheOneOfTheWorld()) {
        TheOneOfTheWorld()->RemoveListenerOnCharacterStatChanged(
            CharacterStat::PremiumCurrency, Engine::Bind<&RelicShopPanel::UpdateShardsCounter>(this));
        ClearEntries();
        if (const auto map = GameInput::FindMap("Relics")) map->Disable();
        _currentSubTabIndex = 0;
        // The camera is looked up below the figure, so it goes back to its default view before the
        // figure is hidden.
        MoveCameraBasedOnTab(true);
        EquipmentSlots::HideFigure();
    }
    Component::OnDisabled();
}

// --- the shelf ---

void RelicShopPanel::ClearEntries() {
    // The choice and the look tried on go together with the entries. Otherwise the figure would
    // keep wearing a relic that no entry can take off again.
    _selectedRelicShopEntry = nullptr;
    TheOneOfTheWorld()->SetPreviewItem({});
    // The list is already empty when the first entry is destroyed, so nothing called from there
    // can find one that is going away.
    for (const auto& entry : std::exchange(_relicEntries, {})) entry->Owner().Destroy();
}

// Leaves _selectedEntryIndex alone, so each caller resets it or caps it to the new size.
void RelicShopPanel::RefreshEntries() {
    ClearEntries();
    const int subTab = FindShownTab(_tabs);
    const auto player = TheOneOfTheWorld();
    // A reference into the save data, so the push_back below is what gets remembered. Relics under
    // the other tabs stay unseen until their own tab is shown.
    auto& seen = *::Core::SaveManager::Instance->SaveDataDTO->seenRelicShopItems;
    bool isAnyNew = false;
    for (const IAP::RelicShopEntryData& data : IAP::IapManager::Instance->IapShopRepository()->RelicShopEntries) {
        const auto item = Services::Instance->ItemRepository()->GetItem(data.ItemId);
        // The null tests stand before the calls that need the item and its visuals. HasRelic is
        // what takes a relic off the shelf after it was bought.
        if (!item || item->ItemType != ItemType::Relic || !item->ItemVisuals || player->HasRelic(data.ItemId) ||
            !item->ItemVisuals->HasClothesForGender(player->Gender, false) || !BelongsTo(subTab, *item->ItemVisuals))
            continue;
        const auto entry = Engine::Instantiate(_relicShopEntry, _relicsTabContent)->Get<RelicShopEntry>();
        entry->Setup(data, {this, &RelicShopPanel::OnPurchaseRelicShopEntry}, {this, &RelicShopPanel::OnSelectRelicShopEntry},
            {this, &RelicShopPanel::OnInspectRelicShopEntry});
        _relicEntries.push_back(entry);
        if (std::ranges::find(seen, data.ItemId) != seen.end()) continue;
        seen.push_back(data.ItemId);
        // Each unseen relic goes to the very front: if A and then B are new, the shelf shows B, A
        // and after them the rest.
        entry->Owner().SetSiblingIndex(0);
        isAnyNew = true;
    }
    ShowWarning(subTab);
    // Sent once after the loop, however many were new, so listeners find the seen list complete.
    if (isAnyNew) ::Core::Signals::Signals::Get<::Core::Signals::OnHasUnseenRelicShopItemsChanged>().Dispatch();
    _noMoreRelicsPackagesLabel->SetActive(_relicEntries.empty());
    if (_scrollRect) _scrollRect->SetHorizontalPosition(0);
}

void RelicShopPanel::ShowWarning(int subTab) {
    const Engine::LocalizedString* const warning = subTab == CapesAndWings ? &_wingsAndCapesWarningLocalizedString
        : subTab == Hair                                                   ? &_hairColorWarningLocalizedString
        : subTab == Tattoos                                                ? &_tattooColorWarningLocalizedString
                                                                           : nullptr;
    // Clothes and Weapons have no warning: the pointer stays null, the root is hidden and the old
    // text stays in it unseen.
    _warningRoot->SetActive(warning);
    if (warning) _warningText->SetText(warning->Get());
}

void RelicShopPanel::UpdateShardsCounter(CharacterStat) { _shardsCounter->SetText(std::to_string(TheOneOfTheWorld()->PremiumCurrency())); }

void RelicShopPanel::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    _currentSubTabIndex = ShowTab(_tabs, button);
    // The old index pointed into the list of the previous tab.
    _selectedEntryIndex = -1;
    RefreshEntries();
    MoveCameraBasedOnTab(false);
}

void RelicShopPanel::MoveCameraBasedOnTab(bool isInstant) {
    const auto figure = ::UIManager::Current()->UiPlayerPuppet;
    const auto camera = figure ? figure->Owner().FindBelow<::Character::CharacterCameraController>(true) : nullptr;
    if (!camera) return;
    const float height = TheOneOfTheWorld()->GetCharacterAppearanceData(false, false, false)._height;
    // An instant move is the one made on closing. It takes 0, CapesAndWings, whatever tab is open,
    // and so ends in the default view.
    const int subTab = isInstant ? 0 : FindShownTab(_tabs);
    if (subTab == Hair || subTab == Tattoos) camera->MoveCameraFace(height, isInstant);
    else camera->MoveCameraDefault(height, isInstant);
}

// --- a relic ---

void RelicShopPanel::OnSelectRelicShopEntry(Engine::Ref<RelicShopEntry> entry) {
    // The old choice is dropped first in every case. Tapping B while A is worn switches to B;
    // tapping B once more takes it off and leaves nothing chosen.
    const auto before = std::exchange(_selectedRelicShopEntry, nullptr);
    if (before) before->SetSelected(false);
    if (before == entry) return TheOneOfTheWorld()->SetPreviewItem({});
    _selectedRelicShopEntry = entry;
    entry->SetSelected(true);
    const auto relic = MakeRelic(entry->Data());
    relic->equippedInSlot = relic->GetPrimarySlotType();
    TheOneOfTheWorld()->SetPreviewItem(relic);
}

void RelicShopPanel::OnInspectRelicShopEntry(Engine::Ref<RelicShopEntry> entry) {
    ::UIManager::Current()->CompareItemPopup->InspectItem(
        MakeRelic(entry->Data()), TheOneOfTheWorld(), CompareEntryContext::GenericInspectCenter, {}, true);
}

void RelicShopPanel::OnPurchaseRelicShopEntry(Engine::Ref<RelicShopEntry> entry) {
    // Copied at the start, as RefreshEntries destroys the entry before this method ends.
    const IAP::RelicShopEntryData data = entry->Data();
    const auto player = TheOneOfTheWorld();
    // Two taps in one frame buy one.
    if (player->HasRelic(data.ItemId)) return;
    const auto relic = MakeRelic(data);
    // Nothing is handed over unless Pay succeeds. If it fails, the player is led to the tab for
    // shards and the shelf stays as it was.
    if (!Purchase{ResourceType::Shards, data.Cost, relic->item->Name, "Relic Purchase"}.Pay()) return _store->OpenTab(IapShopView::Shards);
    // Has to come before RefreshEntries, which leaves out the relics that HasRelic reports.
    player->AddPersistentRelicToRelics(relic, ItemSlotType::None);
    player->EquipItem(relic, relic->GetPrimarySlotType(), false);
    if (data.SoundEvent) Engine::Sound::Play(data.SoundEvent);
    RefreshEntries();
    // He looks on from where he stood. The next one isn't chosen yet, or one press too many would buy it.
    _selectedEntryIndex = std::min(_selectedEntryIndex, static_cast<int>(_relicEntries.size()) - 1);
    ShowPlaceOfPad();
}

// --- gamepads ---

void RelicShopPanel::OnFrame() {
    if (!GameInput::Hears(*this) || !GameInput::IsUsingGamepad()) return;
    Engine::UiEvents::Select(nullptr);
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) SwitchToSubTabByIndex(-1);
    else if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) SwitchToSubTabByIndex(1);
    Engine::Vector2 direction;
    // Any direction leads from the kinds to the first one.
    if (GameInput::Instance->TryGetNavigationDirection(direction) && (_selectedEntryIndex < 0 || std::abs(direction.X) > 0.5f))
        NavigateToEntry(direction.X > 0 ? 1 : -1);
    EquipmentSlots::TurnFigureByStick(_rotatedThisFrame);
    // The index may be -1 while the gamepad is still on the tabs, or past the end after the shelf
    // has changed.
    if (_selectedEntryIndex < 0 || _selectedEntryIndex >= static_cast<int>(_relicEntries.size()) || !GameInput::WasSubmitted()) return;
    const auto entry = _relicEntries[static_cast<std::size_t>(_selectedEntryIndex)];
    // Pressing on the relic already tried on buys it; pressing on another one only chooses it.
    if (entry == _selectedRelicShopEntry) InteractableExtensionMethods::Click(entry->BuyButton());
    else entry->Select();
}

void RelicShopPanel::SwitchToSubTabByIndex(int step) {
    // Steps over hidden tabs and doesn't wrap round. From tab 1 with step 1 and tab 2 hidden it
    // opens tab 3; from the last tab nothing happens.
    for (int i = _currentSubTabIndex + step; i >= 0 && i < static_cast<int>(_tabs.size()); i += step)
        if (const auto& button = _tabs[static_cast<std::size_t>(i)].button; button->Owner().IsActiveInHierarchy())
            return ButtonForSubMenuPressed(button);
}

void RelicShopPanel::NavigateToEntry(int step) {
    if (_relicEntries.empty()) return;
    // From the tabs it goes to entry 0 whatever the step. After that it stops at both ends: with 4
    // entries, a step right from 3 stays at 3.
    const int index = _selectedEntryIndex < 0 ? 0 : std::clamp(_selectedEntryIndex + step, 0, static_cast<int>(_relicEntries.size()) - 1);
    if (index == _selectedEntryIndex) return;
    _selectedEntryIndex = index;
    // Choosing a relic that is already chosen would take it off, so that case is skipped.
    if (const auto entry = _relicEntries[static_cast<std::size_t>(index)]; entry != _selectedRelicShopEntry) entry->Select();
    ShowPlaceOfPad();
}

void RelicShopPanel::ShowPlaceOfPad() {
    if (_selectedEntryIndex < 0) return;
    for (int i = 0; const auto& entry : _relicEntries) Highlight::Show(&entry->Owner(), i++ == _selectedEntryIndex);
    // The place becomes a fraction from 0 to 1: entry 2 of 5 gives 2 / 4 = 0.5. A single entry
    // would divide by zero.
    if (_scrollRect && _relicEntries.size() > 1)
        ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToHorizontalPosition(
            _scrollRect, static_cast<float>(_selectedEntryIndex) / static_cast<float>(_relicEntries.size() - 1));
}

}
