#include "game/economy/AdManager.h"

#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/AdPlacement.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/ui/framework/NotificationsManager.h"

#include <algorithm>

REFLECT(Ads::AdManager, Engine::Component)
END

namespace Ads {

using enum AdPlacement;

Engine::Ref<AdManager> AdManager::Instance;

void AdManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

Engine::Routine AdManager::TryShowAdRoutine(AdPlacement, Engine::Callback<void(bool)> callback) {
    callback(false);
    co_return;
}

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
    throw Engine::OutOfRangeError("placement", static_cast<long long>(placement));
}

static DailyStats& Today() { return *::Core::SaveManager::Instance->SaveDataDTO->dailyStats; }
// One barrel, wherever it is opened.
static int BarrelsOpened() { return Today().GetAdsWatched(FarseerBarrel) + Today().GetAdsWatched(FarseerBarrelHUD); }

bool AdManager::MayPlayAdToday(AdPlacement placement) {
    const int count = placement == FarseerBarrel || placement == FarseerBarrelHUD ? BarrelsOpened() : Today().GetAdsWatched(placement);
    return count < AdPlacementExtensions::GetMaxAdsPerDay(placement) && Today().AdsWatched() < MaxAdsPerDay;
}

int AdManager::GetAdsLeftToday(AdPlacement placement) {
    const int most = AdPlacementExtensions::GetMaxAdsPerDay(placement);
    return std::clamp(std::min(MaxAdsPerDay - Today().AdsWatched(), most - Today().GetAdsWatched(placement)), 0, most);
}

void AdManager::IncreaseAdsWatched(AdPlacement placement, int count) {
    Today().SetAdsWatched(Today().AdsWatched() + 1);
    Today().SetAdsWatched(placement, Today().GetAdsWatched(placement) + count);
    Today().SetAdsLastWatchedTimeUtc(placement, Engine::DateTime::UtcNow());
}

void AdManager::OpenFarseerBarrel() {
    const auto player = Services::Instance->Player;
    const int count = AdPlacementExtensions::GetMaxAdsPerDay(FarseerBarrel) - BarrelsOpened();
    if (count <= 0) return;
    IncreaseAdsWatched(FarseerBarrel, count);
    int shards = 0, bloodstones = 0;
    for (int i = 0; i < count; ++i) {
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
}

}
