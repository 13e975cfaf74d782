/*
 * Runs the store screen: it lays packs into fixed slots, switches tabs and sees a purchase
 * through. OnEnabled fills the shelves from the repository and shows the current tab. A pressed
 * slot comes back as PurchaseEntry, which keeps the pack in _purchased and shows the loading
 * window until success, failure or a time limit ends the wait in EndPurchase. While _purchased is
 * set, no other purchase can start. OnFrame rebuilds the daily shelf when the date changes, and
 * steers tabs and slots by gamepad.
 */
#include "game/economy/IapShopView.h"

#include "engine/device/ProductCatalogue.h"
#include "engine/input/InputActions.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiEvents.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopEntry.h"
#include "game/economy/IapShopRepository.h"
#include "game/input/GameInput.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/PanelFitter.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

REFLECT(UI::IapShopView, UI::Views::View)
    FIELD(_tabs)
    FIELD(_shardsTabEntries)
    FIELD(_specialTabEntries)
    FIELD(_dailyTabEntries)
    FIELD(_noMoreShardsPackagesLabel)
    FIELD(_noMoreSpecialPackagesLabel)
    FIELD(_noMoreDailyPackagesLabel)
    FIELD(_shardsTabContent)
    FIELD(_specialTabContent)
    FIELD(_dailyTabContent)
    FIELD(_purchasingLocalizedString)
    FIELD(_shopUnavailableLocalizedString)
    FIELD(_comesLaterLocalizedString)
    OPERATION(ButtonForSubMenuPressed)
END

namespace UI {

using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ControllerSupport::GameInput;
using IAP::IapManager;
using Entries = IAP::IapShopRepository::Entries;

// Defined here because the header only declares ButtonAndViewConnection, and a vector of an
// incomplete type can't be destroyed.
IapShopView::IapShopView() = default;
IapShopView::~IapShopView() = default;

static void Tell(const std::string& message) { ::UIManager::Current()->ConfirmPopup->Tell(message); }

void IapShopView::OpenAt(Tab tab) {
    const auto store = ::UIManager::Current()->AccessView<IapShopView>();
    // The tab comes first, as OnEnabled shows whatever _currentTabIndex holds.
    store->OpenTab(tab);
    store->OpenViaViewManager();
}

void IapShopView::OfferShards(const std::string& no) {
    const auto interface = ::UIManager::Current();
    interface->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("PremiumChest/NotEnoughShards"),
        {interface,
            [](bool yes) {
                if (yes) OpenAt(Shards);
            }},
        LocalizationHelper::GetLocalizedString("OpenShop"), no.empty() ? ConfirmPopup::CloseLocalizedString().Get() : no);
}

// --- opening and closing ---

void IapShopView::Open() {
    View::Open();
    // Who has played on with another phone is asked where he goes on before he pays.
    if (const auto backup = ::Core::AutomaticBackup::Instance) backup->SendSoon();
    const bool isOpen = IapManager::Instance->IsInitialized();
    if (isOpen && !::World::Dungeons::DungeonManager::IsInDungeon()) return;
    // Reached in a dungeon or while the store isn't ready. Either way the view closes, but only a
    // store that isn't ready is explained to the player.
    CloseViaViewManager();
    if (!isOpen) Tell(_shopUnavailableLocalizedString.Get());
}

void IapShopView::OnEnabled() {
    View::OnEnabled();
    SetupEntries();
    OpenTab(_currentTabIndex);
    Signals::Get<::Core::Signals::OnPurchaseSucceeded>().AddListener(Engine::Bind<&IapShopView::OnPurchaseSucceeded>(this));
    if (const auto map = GameInput::FindMap("IAP")) map->Enable();
}

void IapShopView::OnDisabled() {
    // Whoever closes the store during a purchase stops waiting for it; else the failure listener
    // and the loading window would stay behind.
    EndPurchase();
    Signals::Get<::Core::Signals::OnPurchaseSucceeded>().RemoveListener(Engine::Bind<&IapShopView::OnPurchaseSucceeded>(this));
    if (const auto map = GameInput::FindMap("IAP")) map->Disable();
    _cursor.Leave();
    View::OnDisabled();
}

// --- what lies on the shelves ---

std::optional<IapShopView::Shelf> IapShopView::ShelfOf(int tab) {
    switch (tab) {
        case Shards: return Shelf{&_shardsTabEntries, _noMoreShardsPackagesLabel, _shardsTabContent};
        case Specials: return Shelf{&_specialTabEntries, _noMoreSpecialPackagesLabel, _specialTabContent};
        case Daily: return Shelf{&_dailyTabEntries, _noMoreDailyPackagesLabel, _dailyTabContent};
        // Relics have no slots here, so a caller that may be given that tab must check for
        // nullopt.
        default: return std::nullopt;
    }
}

std::vector<Engine::Ref<IapShopEntry>> IapShopView::ShownEntries() {
    const auto shelf = ShelfOf(_currentTabIndex);
    auto entries = shelf ? *shelf->Slots : std::vector<Engine::Ref<IapShopEntry>>();
    std::erase_if(entries, [](const auto& entry) { return !entry->Owner().IsActive(); });
    return entries;
}

void IapShopView::SetupEntries() {
    const auto offer = IapManager::Instance->IapShopRepository();
    SetupShelf(Shards, offer->ShardsTabEntries);
    SetupShelf(Specials, offer->SpecialTabEntries);
    SetupDailyEntries();
}

void IapShopView::Put(const Engine::Ref<IapShopEntry>& slot, const Engine::Shared<const IAP::IapShopEntryData>& entry) {
    if (entry) slot->Setup(entry, {this, &IapShopView::PurchaseEntry}, {this, &IapShopView::InspectEntry});
    else slot->Owner().SetActive(false);
}

void IapShopView::SetupShelf(int tab, const Entries& entries) {
    // One pass fills the slots in order, each with the next pack whose conditions hold. With packs
    // A, B and C, of which B fails, three slots get A, C and nothing. Packs that find no slot left
    // are not shown.
    auto next = entries.begin();
    for (const auto& slot : *ShelfOf(tab)->Slots) {
        next = std::find_if(next, entries.end(), [](const auto& entry) { return entry->AreConditionsMet(); });
        Put(slot, next == entries.end() ? nullptr : *next++);
    }
    FinishShelf(tab);
}

// The two free packs, another offer of shards each day, and some essence.
void IapShopView::SetupDailyEntries() {
    static constexpr const char* DailyEssence = "com.brackenvaleworks.lodestar.essence750daily";
    const auto offer = IapManager::Instance->IapShopRepository();
    const Entries& entries = offer->DailyTabEntries;
    Entries candidates;
    // Skips the first pack, the free shards: RefreshFreePacks gives it shards as its reward, so it
    // would pass the test below and could lie on the shelf twice.
    std::copy_if(entries.begin() + 1, entries.end(), std::back_inserter(candidates), [](const auto& entry) {
        return entry->AreConditionsMet() && !entry->Rewards.empty() &&
            entry->Rewards.front().Type() == ::World::RewardType::PremiumCurrency;
    });
    Engine::Shared<const IAP::IapShopEntryData> shardsOfToday;
    if (!candidates.empty()) {
        // Seeded with the day, so that filling the shelf again after a purchase draws the same
        // pack as long as the candidates stay the same. Without the seed each refresh could change
        // the offer.
        const ::Util::RandomStateScope today(IAP::SeedOfToday());
        shardsOfToday = candidates[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(candidates.size())))];
    }
    Put(_dailyTabEntries[0], entries[0]);
    Put(_dailyTabEntries[1], entries[1]);
    Put(_dailyTabEntries[2], shardsOfToday);
    if (const auto essence = offer->TryGetDataForSKU(DailyEssence)) Put(_dailyTabEntries[3], essence);
    _dailyRefreshedTime = Engine::DateTime::Today();
    FinishShelf(Daily);
}

void IapShopView::FinishShelf(int tab) {
    const Shelf shelf = *ShelfOf(tab);
    // Has to come after the slots are filled, since Setup may itself hide a slot whose pack can't
    // be had.
    shelf.NothingLeft->SetActive(std::ranges::none_of(*shelf.Slots, [](const auto& slot) { return slot->Owner().IsActive(); }));
    if (const auto fitter = shelf.Content->Get<Util::PanelFitter>()) fitter->Fit();
}

// --- tabs ---

void IapShopView::OpenTab(int tab) { ButtonForSubMenuPressed(_tabs.at(static_cast<std::size_t>(tab)).button); }

void IapShopView::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    _currentTabIndex = ShowTab(_tabs, button);
    // The cursor's index belongs to the cards of the tab just left.
    _cursor.Leave();
}

// --- buying ---

void IapShopView::PurchaseEntry(Engine::Ref<IapShopEntry> entry) {
    if (_purchased) return;
    // Set before the store is asked: an answer that came at once would otherwise find no purchase
    // to end.
    _purchased = entry->Data();
    _loadingWindow.Show(_purchasingLocalizedString.Get());
    Signals::Get<::Core::Signals::OnPurchaseFailed>().AddListener(Engine::Bind<&IapShopView::OnPurchaseFailed>(this));
    _waiting = StartRoutine(GiveUpWaiting());
    IapManager::Instance->PurchaseProduct(_purchased);
}

// What was paid for comes all the same, as soon as the store knows of it.
Engine::Routine IapShopView::GiveUpWaiting() {
    // Ends the wait if neither signal comes, as the loading window would otherwise stay.
    co_await Engine::RealSeconds(60);
    OnPurchaseFailed(_comesLaterLocalizedString.Get());
}

void IapShopView::EndPurchase() {
    // Emptying _purchased here makes a second call do nothing, such as the one from OnDisabled
    // after the purchase is over.
    if (!std::exchange(_purchased, nullptr)) return;
    Signals::Get<::Core::Signals::OnPurchaseFailed>().RemoveListener(Engine::Bind<&IapShopView::OnPurchaseFailed>(this));
    _loadingWindow.Hide();
    _waiting.Stop();
}

void IapShopView::OnPurchaseFailed(std::string message) {
    EndPurchase();
    Tell(message);
}

void IapShopView::OnPurchaseSucceeded(std::optional<Engine::StoreProduct>, Engine::Shared<const IAP::IapShopEntryData> entry) {
    // Done for each success, even one nobody waits for, as a daily pack or one with conditions may
    // have to leave its slot.
    SetupEntries();
    // An earlier one may have come in between, or long after he gave up.
    if (!_purchased || entry->Id != _purchased->Id) return;
    // The match is by id and not by pointer, since RefreshFreePacks swaps the objects. The
    // parameter keeps the entry alive once _purchased is cleared.
    EndPurchase();
    if (entry->SoundEvent) Engine::Sound::Play(entry->SoundEvent);
}

void IapShopView::InspectEntry(Engine::Ref<IapShopEntry> entry) {
    // Only rewards that are items can be looked at, and those for which GetItem returns nothing
    // are skipped. A pack without such items shows its text instead, but just when the slot hides
    // it.
    std::vector<Engine::Shared<PersistentItem>> items;
    for (const auto& reward : entry->Data()->Rewards)
        if (const auto item =
                reward.Type() == ::World::RewardType::Item ? Services::Instance->ItemRepository()->GetItem(reward.ItemId()) : nullptr)
            items.push_back(Engine::MakeShared<PersistentItem>(item));
    if (!items.empty())
        ::UIManager::Current()->CompareItemPopup->InspectItems(items, Services::Instance->Player, CompareEntryContext::GenericInspect, {});
    else if (entry->Data()->HideContentsTextInMagnifyingPopup) Tell(entry->Data()->GetLocalizedContentString());
}

// --- keys and gamepads ---

void IapShopView::OnFrame() {
    // Stands before the input checks, so that the shelf follows the date even while the view has
    // no input.
    if (_dailyRefreshedTime && *_dailyRefreshedTime != Engine::DateTime::Today()) SetupDailyEntries();
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return CloseViaViewManager();
    }
    if (!GameInput::IsUsingGamepad()) return _cursor.Leave();
    Engine::UiEvents::Select(nullptr);
    const int step = InputExtensions::Triggered(GameInput::Instance->TabLeftAction()) ? -1
        : InputExtensions::Triggered(GameInput::Instance->TabRightAction())           ? 1
                                                                                      : 0;
    // Tabs don't wrap: with four of them, left on the first gives clamp(-1, 0, 3) = 0, so nothing
    // is reopened.
    const int tab = std::clamp(_currentTabIndex + step, 0, static_cast<int>(_tabs.size()) - 1);
    if (tab != _currentTabIndex) OpenTab(tab);
    if (_currentTabIndex == Relics) return;  // hears keys and pads by itself
    const auto entries = ShownEntries();
    if (entries.empty()) return;
    std::vector<Engine::Ref<Engine::Object>> cards;
    for (const auto& entry : entries) cards.push_back(entry->Card());
    const bool isChosen = static_cast<bool>(_cursor.Navigate(cards));
    // Index counts through cards, which were built from entries one for one, so hidden slots don't
    // shift it.
    const auto selected = entries[static_cast<std::size_t>(_cursor.Index())];
    if (isChosen) selected->Purchase();
    else if (selected->IsInspectable() && InputExtensions::Triggered(GameInput::FindAction("IAP/Inspect"))) selected->Inspect();
}

}
