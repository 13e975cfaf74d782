/*
 * Plays one rewarded advertisement at a time and keeps the day's count of them in the save. A
 * request passes the daily limits, waits for an advertisement to load and hands it to the ad
 * service; the service's events then end it through Finish, which tells the caller the result. The
 * placement, callback and earned flag of the one in progress are shared between the routine and
 * those events. The counting functions are static and need a loaded save, but no initialized ad
 * service.
 */
#include "game/economy/AdManager.h"

#include "engine/device/RewardedAds.h"
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/Yodo1Ads.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"

#include <algorithm>

REFLECT(Ads::AdManager, Engine::Component)
    FIELD(_tryShowAdTimeout)
    FIELD(_errorLoadingAd)
    FIELD(_errorShowingAd)
END

namespace Ads {

using enum AdPlacement;
using ::Util::Analytics;

Engine::Ref<AdManager> AdManager::Instance;

void AdManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void AdManager::OnStarted() {
    Component::OnStarted();
    StartRoutine(Initialize());
}

// The flag is set last: no advertisement may start before the three listeners that end it are in
// place.
Engine::Routine AdManager::Initialize() {
    co_await Engine::NextFrame();
    co_await Engine::Until([] { return Yodo1Ads::Instance && Yodo1Ads::Instance->Initialized(); });
    Engine::RewardedAds& ads = Engine::RewardedAds::Get();
    ads.OpenFailed.Add(Engine::Bind<&AdManager::OnAdOpenFailed>(this));
    ads.Closed.Add(Engine::Bind<&AdManager::OnAdClosed>(this));
    ads.Earned.Add(Engine::Bind<&AdManager::OnAdEarned>(this));
    _isInitialized = true;
}

// --- one advertisement ---

bool AdManager::IsInitialized() const { return _isInitialized && Yodo1Ads::Instance && Yodo1Ads::Instance->Initialized(); }
// The placement doubles as the busy mark, so None must never be shown as a placement of its own.
bool AdManager::IsShowingAd() const { return _currentAdPlacement != None; }

void AdManager::LoadAd() {
    if (IsInitialized()) Yodo1Ads::Instance->LoadRewardAd();
}

void AdManager::TryShowAd(AdPlacement placement, OnShown callback) { StartRoutine(TryShowAdRoutine(placement, std::move(callback))); }

// The result comes through the callback, not with the end of the routine. A refused request is
// answered with false at once and leaves the state of a running one alone.
Engine::Routine AdManager::TryShowAdRoutine(AdPlacement placement, OnShown callback) {
    if (!IsInitialized() || !MayPlayAdToday(placement)) {
        callback(false);
        co_return;
    }
    if (IsShowingAd())
        Analytics::LogExceptionToCrashlytics(
            Engine::Format("Ads: Trying to show a new ad before the previous ad finished, this should not happen. Current: {0}, New: {1}.",
                Engine::EnumName(_currentAdPlacement), Engine::EnumName(placement)));
    _showAdCallback = std::move(callback);
    _currentAdPlacement = placement;
    _loadingWindow.Show();
    const auto isLoaded = [] { return Yodo1Ads::Instance->IsRewardedAdLoaded(); };
    // An advertisement that is already loaded is shown without waiting. Otherwise the wait ends
    // when one is loaded or the timeout has passed, which is why the question is asked again
    // below.
    if (!isLoaded()) {
        LoadAd();
        co_await Engine::Until(isLoaded, _tryShowAdTimeout);
    }
    if (isLoaded()) {
        Yodo1Ads::Instance->ShowRewardedAds(Engine::EnumName(placement));
        // The state stays set on purpose: OnAdClosed or OnAdOpenFailed finishes the request later.
        co_return;
    }
    ::UI::ConfirmPopup::ShowNotice(_errorLoadingAd.Get(), ::UI::ConfirmPopupTextStyle::Merriweather);
    Finish(false);
}

// The callback is dropped without being called, so its owner hears nothing more.
void AdManager::ResetState() {
    _showAdCallback = {};
    _currentAdEarned = false;
    _currentAdPlacement = None;
}

void AdManager::Finish(bool wasEarned) {
    _loadingWindow.Hide();
    // The callback is taken out and the state cleared before the call. A callback that asks for
    // the next advertisement would otherwise have its new request wiped.
    const auto callback = std::move(_showAdCallback);
    ResetState();
    callback(wasEarned);
}

// The use is counted here and not on closing, so an advertisement broken off early costs none of
// the day's uses. The caller is told later, when OnAdClosed passes the flag on.
void AdManager::OnAdEarned() {
    _currentAdEarned = true;
    _loadingWindow.Hide();
    IncreaseAdsWatched(_currentAdPlacement, 1);
    Analytics::WatchedAd(Engine::EnumName(_currentAdPlacement));
}

void AdManager::OnAdClosed() { Finish(_currentAdEarned); }

void AdManager::OnAdOpenFailed(int code, std::string message) {
    Analytics::LogErrorToCrashlytics(
        Engine::Format("Ads: Failed to show ad for {0}: {1} - {2}", Engine::EnumName(_currentAdPlacement), code, message));
    ::UI::ConfirmPopup::ShowNotice(_errorShowingAd.Get(), ::UI::ConfirmPopupTextStyle::Merriweather);
    Finish(false);
}

// --- how often ---

int AdPlacementExtensions::GetMaxAdsPerDay(AdPlacement placement) {
    switch (placement) {
        case None: return 0;
        case FarseerBarrel:
        case FarseerBarrelHUD:
        case ShopGold: return 5;
        case ForgeBoost:
        case DungeonDiceReroll: return 2;
        case ShopGoldDungeon: return 10;
    }
    // There is no default above, so a compiler can warn of an enumerator without a limit; a value
    // outside the enumeration ends here.
    throw Engine::OutOfRangeError("placement", static_cast<long long>(placement));
}

static DailyStats& Today() { return *::Core::SaveManager::Instance->SaveDataDTO->dailyStats; }
// One barrel, wherever it is opened.
static int BarrelsOpened() { return Today().GetAdsWatched(FarseerBarrel) + Today().GetAdsWatched(FarseerBarrelHUD); }

// Two limits hold together: the placement's own and the one for all places. Both barrels draw on
// one allowance, so 3 opened at one and 2 at the other make 5 and close both.
bool AdManager::MayPlayAdToday(AdPlacement placement) {
    const int count = placement == FarseerBarrel || placement == FarseerBarrelHUD ? BarrelsOpened() : Today().GetAdsWatched(placement);
    return count < AdPlacementExtensions::GetMaxAdsPerDay(placement) && Today().AdsWatched() < MaxAdsPerDay;
}

int AdManager::GetAdsLeftToday(AdPlacement placement) {
    const int most = AdPlacementExtensions::GetMaxAdsPerDay(placement);
    // With 10 watched in all and 3 of 5 at ShopGold, the smaller of 2 and 2 is left. The clamp
    // keeps a count beyond a limit from turning negative.
    return std::clamp(std::min(MaxAdsPerDay - Today().AdsWatched(), most - Today().GetAdsWatched(placement)), 0, most);
}

// The total rises by one per call, whatever the count: taking 5 barrels at once uses up 5 at the
// placement but 1 of the 12. The time written here is also what the forge's boost is measured
// from.
void AdManager::IncreaseAdsWatched(AdPlacement placement, int count) {
    Today().SetAdsWatched(Today().AdsWatched() + 1);
    Today().SetAdsWatched(placement, Today().GetAdsWatched(placement) + count);
    Today().SetAdsLastWatchedTimeUtc(placement, Engine::DateTime::UtcNow());
}

void AdManager::OpenFarseerBarrel() {
    // Also when nothing is left in it: the HUD's button may have been quicker.
    ::Core::SaveManager::Instance->SetValue(BarrelVariable, false);
    const auto player = Services::Instance->Player;
    const int count = AdPlacementExtensions::GetMaxAdsPerDay(FarseerBarrel) - BarrelsOpened();
    if (count <= 0) return;
    // Booked before anything is granted, and for all that is left, so a second call finds nothing.
    IncreaseAdsWatched(FarseerBarrel, count);
    int shards = 0, bloodstones = 0;
    for (int i = 0; i < count; ++i) {
        // Whole-number division makes the rewards rise in steps: at level 30 a barrel holds 30 / 4
        // * 2 + 10 = 24 shards or 30 / 10 * 2 + 4 = 10 bloodstones.
        if (Engine::Random::Range(0, 2) == 0) shards += player->Level() / 4 * 2 + 10;
        else bloodstones += player->Level() / 10 * 2 + 4;
    }
    std::string notice;
    for (const auto& [type, amount] : {std::pair(ResourceType::Shards, shards), std::pair(ResourceType::BloodStone, bloodstones)}) {
        if (amount == 0) continue;
        player->AddResource(type, amount, "Farseer Barrel");
        notice += (notice.empty() ? "+" : " +") + std::to_string(amount) + ResourceTypeExtensions::GetSpriteAsset(type);
    }
    if (!notice.empty()) Services::Instance->NotificationsManager->AddNotification(notice, ::UI::NotificationType::Rewards);
    ::Core::SaveManager::Instance->AutoSaveSoon();
}

}
