#pragma once
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/scene/AssetStore.h"
#include "game/world/areas/DailyBrutalData.h"
#include "game/world/areas/DailyBrutalSaveData.h"

#include <vector>

namespace Character {
class Character;
class Enemy;
}

namespace World {

enum class PremiumChestType;

// A great enemy who has his place in the world.
struct WorldBrutal {
    Engine::AssetReference AddressablePortrait;
    Engine::LocalizedString LocalizedDescription;
    Engine::Ref<::Character::Enemy> Brutal;
    bool IsGodBrutal = false;

    REFLECTED
};

// A family of great enemies, one of whom can be hunted on its days.
class DailyBrutalTiers {
public:
    int ID = 0;
    Engine::AssetReference AddressablePortrait;
    Engine::LocalizedString LocalizedDescription;

    // 1, the weakest, to 6.
    Engine::Ref<::Character::Enemy> GetBrutalForTier(int tier) const;

    REFLECTED
};

// What a tier's victory is worth, from and to.
struct DailyBrutalReward {
    int MinExperience = 0, MaxExperience = 0, MinGold = 0, MaxGold = 0, MinShards = 0, MaxShards = 0;

    REFLECTED
};

// To be built: great hunts. The world's own Brutals are counted as they fall. Each day brings another one, the same for all players,
// who is hunted at a strength that the player chooses; who kills seven earns a chest.
class BrutalManager : public Engine::Component {
public:
    static Engine::Ref<BrutalManager> Instance;

    // --- the world's own ---
    const std::vector<WorldBrutal>& WorldBrutals() const { return _worldBrutals; }
    const WorldBrutal* LastKilledWorldBrutal() const { return nullptr; }
    int GetWorldBrutalsCount(bool includeGodBrutals) const;
    int GetWorldBrutalsKilledCount() const;
    bool HasKilledAllWorldBrutals(bool includingGodBrutals) const;
    bool HasUnlockedWorldBrutalsBronzeAchievement() const;
    bool HasUnlockedWorldBrutalsSilverAchievement() const;
    bool HasUnlockedWorldBrutalsGoldAchievement() const;
    const WorldBrutal* GetWorldBrutalFromCharacter(Engine::Ref<::Character::Character> character) const;
    // Something about them that the player hasn't read yet.
    bool HasUnseenWorldBrutalUpdates() const;
    void SetHasUnseenWorldBrutalUpdates(bool hasUnseen);

    // --- the day's ---
    const ::World::DailyBrutalData& DailyBrutalData() const { return _dailyBrutalData; }
    int DailyBrutalsRequiredLevel() const { return _dailyBrutalsRequiredLevel; }
    bool IsDailyBrutalPlayerLevelRequirementMet() const;
    bool IsDailyBrutalFeatureUnlocked() const;
    bool HasUnseenDailyBrutalUpdates() const;
    void SetHasUnseenDailyBrutalUpdates(bool hasUnseen);
    const DailyBrutalTiers& GetDailyBrutalTiers(int id) const;
    const DailyBrutalTiers& GetDailyBrutalTiersForDate(Engine::DateTime date) const;
    // After the player has chosen another tier, too.
    void UpdateDailyBrutalState();

    // --- its rewards: the same whenever they are asked for ---
    struct Rewards {
        int Experience = 0, Gold = 0, Shards = 0;
    };
    Rewards GetDailyBrutalRewards(Engine::DateTime date, int tier, int streak) const;
    const DailyBrutalReward& GetDailyBrutalTierReward(int tier) const;
    PremiumChestType GetWeeklyRewardRarity(Engine::DateTime date, int totalStreakDays) const;
    float XpBonusPerStreakDay() const { return _xpBonusPerStreakDay; }
    std::vector<DailyBrutalSaveData> DailyBrutalStreak;  // at most seven days; missed ones don't break it
    std::vector<Engine::DateTime> LastTenDailyBrutalKills;
    int OngoingStreaks = 0;  // the sevens before
    int GetTotalDailyBrutalStreakDayCount() const { return static_cast<int>(DailyBrutalStreak.size()) + 7 * OngoingStreaks; }
    void ForceSetDailyBrutalStreak(int streak);

private:
    std::vector<WorldBrutal> _worldBrutals;
    int _worldBrutalsBronzeAchievementThreshold = 5, _worldBrutalsSilverAchievementThreshold = 10,
        _worldBrutalsGoldAchievementThreshold = 15;
    int _dailyBrutalsRequiredLevel = 10;
    std::vector<DailyBrutalTiers> _dailyBrutals;
    std::vector<DailyBrutalReward> _dailyBrutalRewards;  // one a tier
    float _xpBonusPerStreakDay = 0.25f;
    ::World::DailyBrutalData _dailyBrutalData;

    REFLECTED
};

}
