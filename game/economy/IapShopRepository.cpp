/*
 * Describes the packs of the store and finds them by product id. A pack tells from its conditions
 * whether it may be offered, and from the save whether it was taken today. The free packs at the
 * head of the daily tab get their amounts from RefreshFreePacks, which draws with the day as seed
 * and puts changed copies in place of the old packs.
 */
#include "game/economy/IapShopRepository.h"

#include "engine/draw/Sprite.h"
#include "engine/object/DateTime.h"
#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "game/core/RandomStateScope.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapCondition.h"

#include <algorithm>

REFLECT(IAP::IapShopEntryData)
    FIELD(Id)
    FIELD(PriceInUsd)
    FIELD(LocalizedName)
    FIELD(LocalizedContent)
    FIELD(LocalizedContentPC)
    FIELD(HideContentsTextInMagnifyingPopup)
    FIELD(ForceContentToOuterLabel)
    FIELD(Rewards)
    FIELD(IsFree)
    FIELD(IsDaily)
    FIELD(_canGiveAnywhereImmediately)
    FIELD(Background)
    FIELD(SoundEvent)
    FIELD(_conditions)
END
REFLECT(IAP::RelicShopEntryData)
    FIELD(ItemId)
    FIELD(Cost)
    FIELD(SoundEvent)
END
REFLECT(IAP::IapShopRepository, Engine::AssetObject)
    FIELD(ShardsTabEntries)
    FIELD(SpecialTabEntries)
    FIELD(DailyTabEntries)
    FIELD(RelicShopEntries)
END

namespace IAP {

using ::World::Reward;
using ::World::RewardType;

// --- one pack ---

bool IapShopEntryData::AreConditionsMet() const {
    // A pack without conditions is offered: all_of is true for an empty list.
    return std::ranges::all_of(_conditions, [this](const auto& condition) { return condition->EvaluateCondition(Id); });
}

std::string IapShopEntryData::GetLocalizedContentString() const {
    std::vector<Engine::SmartArgument> amounts;
    for (const Reward& reward : Rewards) amounts.emplace_back(reward.Amount());
    try {
        return LocalizedContent.Resolve(amounts);
    } catch (const Engine::FormatError&) {
        return "";
    }
}

bool IapShopEntryData::WasBoughtToday() const {
    // Compares calendar days, not hours: what was bought at 23:50 can be taken again at 00:00.
    return ::Core::SaveManager::Instance->SaveDataDTO->GetIapShopEntry(Id).LastPurchaseDate.Date() == Engine::DateTime::Today();
}

// --- all of them ---

Engine::Shared<const IapShopEntryData> IapShopRepository::TryGetDataForSKU(const std::string& productId) const {
    for (const Entries* const tab : {&ShardsTabEntries, &SpecialTabEntries, &DailyTabEntries})
        for (const auto& entry : *tab)
            if (entry->Id == productId) return entry;
    return {};
}

// Keeps the low 32 bits of the ticks, so a count of 4294967301 would give 5.
int SeedOfToday() { return static_cast<int>(static_cast<std::uint32_t>(Engine::DateTime::Today().Ticks())); }

void IapShopRepository::RefreshFreePacks() {
    const auto put = [this](std::size_t position, RewardType type, int amount) {
        // Works on a copy, since others may hold the old pack by a Shared and still read its
        // rewards.
        const auto pack = Engine::MakeShared<IapShopEntryData>(*DailyTabEntries[position]);
        pack->Rewards = {Reward(type, amount)};
        DailyTabEntries[position] = pack;
    };
    const ::Util::RandomStateScope today(SeedOfToday());
    // Range leaves out its upper end, hence the + 1: 20, 21 or 22 shards can come. Both draws
    // share one seed, so swapping them changes the amounts.
    put(0, RewardType::PremiumCurrency, Engine::Random::Range(MinFreeShards, MaxFreeShards + 1));
    put(1, RewardType::Essence, Engine::Random::Range(MinFreeEssence, MaxFreeEssence + 1));
}

}
