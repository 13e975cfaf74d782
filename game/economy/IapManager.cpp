/*
 * Sells shop entries and hands over what they hold. PurchaseProduct sends free packs through a
 * clock check and paid ones to the store, whose answer comes back through ProcessPurchase or
 * OnPurchaseFailed. Successful routes end in GiveProductContent, which fills a loot bag, writes
 * the purchase into the save and dispatches OnPurchaseSucceeded. Paid content that can't be given
 * anywhere at once is held in _pendingPurchases until its routine calls ConfirmPendingPurchase.
 * StartStore has to fill _products before a paid purchase can begin.
 */
#include "game/economy/IapManager.h"

#include "engine/device/Purchases.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/backend/FailureType.h"
#include "game/backend/ServerClock.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/IapPendingPurchase.h"
#include "game/economy/IapShopRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/util/IntExtensions.h"
#include "game/util/StringExtensions.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"

#include <algorithm>
#include <limits>

REFLECT(IAP::IapManager, Engine::Component)
    FIELD(_iapShopRepository)
END

namespace IAP {

using ::Core::SaveManager;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
using ::World::RewardType;
using ::World::LootBags::LootBagManager;
using Engine::DateTime;
using Engine::StoreProduct;

Engine::Ref<IapManager> IapManager::Instance;

// With the text of this name.
static void Fail(const std::string& text, const std::string& reason = "") {
    Signals::Get<::Core::Signals::OnPurchaseFailed>().Dispatch(LocalizationHelper::GetLocalizedString("IAP/" + text, reason));
}

// --- the store ---

void IapManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
    // A copy of the asset, since the free packs are refreshed in place and the asset should keep
    // its own contents.
    _today = Engine::MakeShared<IAP::IapShopRepository>(*_iapShopRepository);
}

void IapManager::OnStarted() {
    Component::OnStarted();
    StartRoutine(StartStore());
}

Engine::Routine IapManager::StartStore() {
    Engine::Purchases& store = Engine::Purchases::Get();
    const auto services = store.StartServices("production");
    co_await services;
    // Without it the store's page says that it is closed.
    if (services.Error()) co_return;
    const auto products = store.Initialise({{this, &IapManager::ProcessPurchase}, {this, &IapManager::OnPurchaseFailed}});
    co_await products;
    // On an error the list stays empty, which is how IsInitialized knows that the store is closed.
    if (!products.Error()) _products = products.Result();
}

const Engine::Shared<IapShopRepository>& IapManager::IapShopRepository() {
    // Refreshes when someone first asks on a new date: packs made on Monday are renewed by the
    // first call on Tuesday. Use this method rather than _today, which may still hold yesterday's
    // packs.
    if (const DateTime today = DateTime::Today(); _refreshedOn != today) {
        _refreshedOn = today;
        _today->RefreshFreePacks();
    }
    return _today;
}

std::optional<StoreProduct> IapManager::GetProductForSKU(const std::string& productId) const {
    const auto found = std::ranges::find(_products, productId, &StoreProduct::Id);
    return found == _products.end() ? std::nullopt : std::optional(*found);
}

// --- buying ---

void IapManager::PurchaseProduct(Engine::Shared<const IapShopEntryData> entry) {
    // Free packs come first, so they can be claimed while the store is closed. The product check
    // keeps an id that the store doesn't sell from reaching Buy.
    if (entry->IsFree) ClaimFreePack(entry);
    else if (!IsInitialized()) Fail("PurchasingUnavailable");
    else if (!GetProductForSKU(entry->Id)) Fail("ProductUnavailable");
    else Engine::Purchases::Get().Buy(entry->Id);
}

// Nothing is given until the server has answered; a device clock that disagrees and a failed
// request both end in the same message. The entry is captured by value to keep it alive until
// then.
void IapManager::ClaimFreePack(const Engine::Shared<const IapShopEntryData>& entry) {
    ::Backend::ServerClock::CompareWithDevice({this,
                                                  [this, entry](bool agrees) {
                                                      // Who travels west may have claimed tomorrow's already.
                                                      const DateTime last =
                                                          SaveManager::Instance->SaveDataDTO->GetIapShopEntry(entry->Id).LastPurchaseDate;
                                                      // A claim dated the 11th blocks the pack while the
                                                      // device says the 10th or 11th, and frees it on the
                                                      // 12th. Packs that aren't daily skip the date test.
                                                      if (!agrees || (entry->IsDaily && last.Date() >= DateTime::Today()))
                                                          return Fail("TimeCheckFailed");
                                                      GiveProductContent(std::nullopt, entry);
                                                      SaveManager::Instance->AutoSaveSoon();
                                                  }},
        {this, [](::Backend::FailureType type, std::string message) {
             Analytics::LogErrorToCrashlytics(
                 Engine::Format("Failed to get server time in local time: {0} - {1}", Engine::EnumName(type), message));
             Fail("TimeCheckFailed");
         }});
}

// Takes a paid purchase from the store. Entries that can be given anywhere are handed over and
// confirmed at once; the others wait in the list for their routine.
void IapManager::ProcessPurchase(StoreProduct product, std::string purchaseId) {
    // The store may repeat itself while the first one still waits.
    if (std::ranges::any_of(_pendingPurchases, [&](const auto& pending) { return pending->PurchaseId == purchaseId; })) return;
    const auto entry = IapShopRepository()->TryGetDataForSKU(product.Id);
    // A newer version of the game will know it.
    if (!entry) return Fail("ComesLater");
    if (entry->CanGiveAnywhereImmediately()) {
        GiveProductContent(product, entry, purchaseId);
        return Engine::Purchases::Get().Confirm(purchaseId);
    }
    const auto pending = Engine::MakeShared<IapPendingPurchase>(product, purchaseId);
    // The list must hold the purchase before the routine runs: its reference keeps the object
    // alive, and the repeat check above looks here.
    _pendingPurchases.push_back(pending);
    StartRoutine(pending->GiveAndConfirm());
}

void IapManager::OnPurchaseFailed(StoreProduct, Engine::PurchaseFailure reason) {
    Fail("PurchaseFailed", ::Util::ExtensionMethods::StringExtensions::SplitPascalCase(Engine::EnumName(reason)));
}

void IapManager::ConfirmPendingPurchase(const IapPendingPurchase& purchase) {
    Engine::Purchases::Get().Confirm(purchase.PurchaseId);
    // This may drop the last reference to the purchase, so neither this method nor the caller may
    // touch it afterwards; Confirm, which reads its id, therefore comes first.
    std::erase_if(_pendingPurchases, [&](const auto& pending) { return pending.Get() == &purchase; });
}

// --- what a pack holds ---

bool IapManager::GiveProductContent(const StoreProduct& product, const std::string& purchaseId) {
    const auto entry = IapShopRepository()->TryGetDataForSKU(product.Id);
    if (entry) GiveProductContent(product, entry, purchaseId);
    return static_cast<bool>(entry);
}

void IapManager::GiveProductContent(
    const std::optional<StoreProduct>& product, const Engine::Shared<const IapShopEntryData>& entry, const std::string& purchaseId) {
    ::World::LootBags::LootBagContent content;
    // Several rewards of one kind add up in the bag: 100 and 500 essence become 600. The sum is
    // kept within limits instead of overflowing.
    const auto add = [](int& total, int amount) { total = AddWithinLimits(total, amount); };
    for (const ::World::Reward& reward : entry->Rewards) {
        switch (reward.Type()) {
            case RewardType::PrimaryCurrency: add(content.Gold, reward.Amount()); break;
            case RewardType::PremiumCurrency: add(content.Shards, reward.Amount()); break;
            case RewardType::BloodStone: add(content.Bloodstones, reward.Amount()); break;
            case RewardType::Essence: add(content.Essence, reward.Amount()); break;
            case RewardType::Item:
                for (const auto& item : reward.GetItemsToGive()) content.Loot.push_back(Engine::MakeShared<PersistentItem>(item));
                break;
            case RewardType::YarnBool:
            case RewardType::YarnFloat:
            // These act on the player directly and leave the bag's content alone, so a pack of
            // nothing else spawns no bag but is still recorded below.
            case RewardType::YarnString: reward.GiveReward(::Services::Instance->Player); break;
            default: break;
        }
    }
    SaveDataDTO& save = *SaveManager::Instance->SaveDataDTO;
    if (!content.IsEmpty()) {
        // What was paid for waits for ever.
        const float lifetime = entry->IsFree ? LootBagManager::MaxLifetimeInSeconds : std::numeric_limits<float>::max();
        const auto bags = LootBagManager::Instance;
        bags->SpawnLootBag(bags->GetSuggestedLootBagSpawnPosition(), content, lifetime)->OpenInPopup();
        for (const auto& [name, amount] : {std::pair("Gold", content.Gold), std::pair("Shards", content.Shards),
                 std::pair("Bloodstones", content.Bloodstones), std::pair("Essence", content.Essence)})
            if (amount > 0) Analytics::OnEarnVirtualCurrency(name, amount, "IAP Purchase");
        add(entry->IsFree ? save.playerTotalEssenceGottenFromFreeIAP : save.playerTotalEssenceGottenFromPaidIAP, content.Essence);
    }
    // Written with or without a bag. The count serves the purchase limits, the date the daily
    // claims, and the id lets IapPendingPurchase recognise in a save what was already given.
    IapShopEntrySaveData& record = (*save.iapShopEntries)[entry->Id];
    ++record.Purchases;
    record.LastPurchaseDate = DateTime::Now();
    if (!purchaseId.empty()) record.GivenPurchases.push_back(purchaseId);
    // Sent last, so that listeners such as the daily mark read the updated record.
    Signals::Get<::Core::Signals::OnPurchaseSucceeded>().Dispatch(product, entry);
}

// --- earlier purchases ---

void IapManager::RestorePurchases() { StartRoutine(Restore()); }

Engine::Routine IapManager::Restore() {
    // An empty text means success. This one stands if the store never opened; otherwise the
    // store's answer replaces it.
    std::string problem = "Store unavailable";
    if (IsInitialized()) {
        const auto answer = Engine::Purchases::Get().Restore();
        co_await answer;
        problem = answer.Result();
    }
    ::UI::ConfirmPopup::ShowNotice(LocalizationHelper::GetLocalizedString(problem.empty() ? "IAP/Restored" : "IAP/RestoreFailed", problem),
        ::UI::ConfirmPopupTextStyle::Exocet);
}

}
