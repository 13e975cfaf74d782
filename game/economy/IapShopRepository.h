#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"
#include "game/world/objects/Reward.h"

#include <string>
#include <vector>

namespace Engine {
class SoundEvent;
class Sprite;
}

namespace IAP {

class IapCondition;

// A pack that the store sells or, a few times, gives away.
class IapShopEntryData {
public:
    std::string Id;          // the product's in the phone's store
    std::string PriceInUsd;  // a designer's note; players see the price of the phone's store
    Engine::LocalizedString LocalizedName, LocalizedContent, LocalizedContentPC;
    // The slot shows the name alone; who wants to know more asks for it.
    bool HideContentsTextInMagnifyingPopup = false;
    bool ForceContentToOuterLabel = false;
    std::vector<::World::Reward> Rewards;
    bool IsFree = false;
    bool IsDaily = false;  // once a day
    Engine::Asset<Engine::Sprite> Background;
    Engine::Asset<Engine::SoundEvent> SoundEvent;

    bool AreConditionsMet() const;
    // With the amounts of its rewards. Empty when the text asks for more than there are.
    std::string GetLocalizedContentString() const;
    // Nothing of it has to find room with the player.
    bool CanGiveAnywhereImmediately() const { return _canGiveAnywhereImmediately && Rewards.empty(); }
    // Of this character, today.
    bool WasBoughtToday() const;

private:
    bool _canGiveAnywhereImmediately = false;
    std::vector<Engine::Shared<IapCondition>> _conditions;

    REFLECTED
};

// A look that the relic shop sells for shards.
struct RelicShopEntryData {
    int ItemId = 0;
    int Cost = 0;
    Engine::Asset<Engine::SoundEvent> SoundEvent;
};

// All that the store offers, see content/store/products.yaml.
class IapShopRepository : public Engine::AssetObject {
public:
    static constexpr const char* FreeShardsId = "com.brackenvaleworks.lodestar.shardsfreedaily";
    static constexpr int MinFreeShards = 20, MaxFreeShards = 22;
    static constexpr const char* FreeEssenceId = "com.brackenvaleworks.lodestar.essencefreedaily";
    static constexpr int MinFreeEssence = 10, MaxFreeEssence = 20;

    using Entries = std::vector<Engine::Shared<IapShopEntryData>>;
    Entries ShardsTabEntries, SpecialTabEntries;
    Entries DailyTabEntries;  // the free shards come first, the free essence second
    std::vector<RelicShopEntryData> RelicShopEntries;

    // None when there is no such pack. Relics aren't products.
    Engine::Shared<const IapShopEntryData> TryGetDataForSKU(const std::string& productId) const;
    // How much the two free packs hold today.
    void RefreshFreePacks();
};

// What is drawn with it is the same all day.
int SeedOfToday();

}
