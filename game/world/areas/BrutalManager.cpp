#include "game/world/areas/BrutalManager.h"

#include "engine/object/Reflect.h"
#include "game/world/characters/PatrolRoute.h"
#include "game/world/objects/PremiumChestType.h"

REFLECT(World::DailyBrutalPatrolRoute)
    FIELD(Route)
    FIELD(LocalizedHint)
END
REFLECT(World::WorldBrutal)
    FIELD(AddressablePortrait)
    FIELD(LocalizedDescription)
    FIELD(IsGodBrutal)
END
REFLECT(World::DailyBrutalTiers)
    FIELD(ID)
    FIELD(AddressablePortrait)
    FIELD(LocalizedDescription)
END
REFLECT(World::DailyBrutalReward)
    FIELD(MinExperience)
    FIELD(MaxExperience)
    FIELD(MinGold)
    FIELD(MaxGold)
    FIELD(MinShards)
    FIELD(MaxShards)
END
REFLECT(World::BrutalManager, Engine::Component)
    FIELD(_worldBrutals)
    FIELD(_worldBrutalsBronzeAchievementThreshold)
    FIELD(_worldBrutalsSilverAchievementThreshold)
    FIELD(_worldBrutalsGoldAchievementThreshold)
    FIELD(_dailyBrutalsRequiredLevel)
    FIELD(_dailyBrutals)
    FIELD(_dailyBrutalRewards)
    FIELD(_xpBonusPerStreakDay)
END

namespace World {

Engine::Ref<BrutalManager> BrutalManager::Instance;

Engine::Ref<::Character::Enemy> DailyBrutalTiers::GetBrutalForTier(int) const { return {}; }

int BrutalManager::GetWorldBrutalsCount(bool) const { return 0; }
int BrutalManager::GetWorldBrutalsKilledCount() const { return 0; }
bool BrutalManager::HasKilledAllWorldBrutals(bool) const { return false; }
bool BrutalManager::HasUnlockedWorldBrutalsBronzeAchievement() const { return false; }
bool BrutalManager::HasUnlockedWorldBrutalsSilverAchievement() const { return false; }
bool BrutalManager::HasUnlockedWorldBrutalsGoldAchievement() const { return false; }
const WorldBrutal* BrutalManager::GetWorldBrutalFromCharacter(Engine::Ref<::Character::Character>) const { return nullptr; }
bool BrutalManager::HasUnseenWorldBrutalUpdates() const { return false; }
void BrutalManager::SetHasUnseenWorldBrutalUpdates(bool) {}

bool BrutalManager::IsDailyBrutalPlayerLevelRequirementMet() const { return false; }
bool BrutalManager::IsDailyBrutalFeatureUnlocked() const { return false; }
bool BrutalManager::HasUnseenDailyBrutalUpdates() const { return false; }
void BrutalManager::SetHasUnseenDailyBrutalUpdates(bool) {}
const DailyBrutalTiers& BrutalManager::GetDailyBrutalTiers(int) const { throw Engine::OutOfRangeError("ID was not found. (id)"); }
const DailyBrutalTiers& BrutalManager::GetDailyBrutalTiersForDate(Engine::DateTime) const { return _dailyBrutals.at(0); }
void BrutalManager::UpdateDailyBrutalState() {}

BrutalManager::Rewards BrutalManager::GetDailyBrutalRewards(Engine::DateTime, int, int) const { return {}; }
const DailyBrutalReward& BrutalManager::GetDailyBrutalTierReward(int tier) const {
    return _dailyBrutalRewards.at(static_cast<std::size_t>(tier) - 1);
}
PremiumChestType BrutalManager::GetWeeklyRewardRarity(Engine::DateTime, int) const { return PremiumChestType::None; }
void BrutalManager::ForceSetDailyBrutalStreak(int) {}

}
