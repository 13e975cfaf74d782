#pragma once
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/routine/Routine.h"
#include "engine/scene/AssetStore.h"
#include "game/world/areas/DailyBrutalData.h"
#include "game/world/areas/DailyBrutalSaveData.h"

#include <array>
#include <vector>

class SaveDataDTO;
namespace Battles {
class BattleController;
}
namespace Character {
class Character;
class Enemy;
enum class CharacterStat;
}
namespace Engine {
class Template;
}
namespace QuestSystem {
class Quest;
}
namespace Skills::Npc {
class NpcSkillSetScriptableObject;
}

namespace World {

enum class PremiumChestType;
namespace ConditionalEvents {
class Condition;
}
namespace LootBags {
class LootBag;
}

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
    static constexpr int Count = 6;

    int ID = 0;  // in saves
    Engine::AssetReference AddressablePortrait;
    Engine::LocalizedString LocalizedName, LocalizedDescription;
    Engine::Asset<Engine::Template> Kind;
    Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> SkillSet;  // none: that of his kind

    // 1, the weakest, to Count. He is made when somebody first asks for him.
    Engine::Ref<::Character::Enemy> GetBrutalForTier(int tier) const;

private:
    mutable std::array<Engine::Ref<::Character::Enemy>, Count> _brutals;

    REFLECTED
};

// How much stronger than his kind a Brutal of a tier is, and what he has with him.
struct DailyBrutalTier {
    float Size = 1, HealthFactor = 1, DamageFactor = 1;
    int GoldDrop = 0, ShardsDrop = 0, BloodstoneDrop = 0, ExperienceDrop = 0;

    REFLECTED
};

// What a tier's victory is worth, from and to.
struct DailyBrutalReward {
    int MinExperience = 0, MaxExperience = 0, MinGold = 0, MaxGold = 0, MinShards = 0, MaxShards = 0;

    REFLECTED
};

// Routes on which the day's Brutal may roam while a condition holds.
struct ConditionalDailyBrutalPatrolRoutes {
    Engine::Shared<ConditionalEvents::Condition> Condition;
    std::vector<DailyBrutalPatrolRoute> PatrolRoutes;

    REFLECTED
};

// Great hunts. The world's own Brutals are counted as they fall. Each day brings another one, the same for all players, who is hunted at a
// strength that the player chooses; who kills seven earns a chest. The day is that of the phone, once the server agrees.
class BrutalManager : public Engine::Component {
public:
    static Engine::Ref<BrutalManager> Instance;

    // --- the world's own ---
    const std::vector<WorldBrutal>& WorldBrutals() const { return _worldBrutals; }
    const WorldBrutal* LastKilledWorldBrutal() const { return _lastKilledWorldBrutal; }  // in this run of the game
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
    int CachedPlayerLevel = 0;             // both as last seen: what changes can open the hunt
    bool CachedQuestConditionMet = false;  // the sanctum is known
    bool IsDailyBrutalPlayerLevelRequirementMet() const;
    bool IsDailyBrutalFeatureUnlocked() const;
    bool HasUnseenDailyBrutalUpdates() const;
    void SetHasUnseenDailyBrutalUpdates(bool hasUnseen);
    const std::vector<DailyBrutalTiers>& DailyBrutals() const { return _dailyBrutals; }
    const DailyBrutalTiers& GetDailyBrutalTiers(int id) const;
    const DailyBrutalTiers& GetDailyBrutalTiersForDate(Engine::DateTime date) const;
    // Whose turn it is, day by day: no family comes back within a week.
    const std::vector<int>& DailyBrutalRotation() const { return _dailyBrutalRotation; }
    // After the player has chosen another tier, too. In fights and below the gate all stays as it is until the player is back.
    void UpdateDailyBrutalState();

    // --- its rewards: the same whenever they are asked for ---
    struct Rewards {
        int Experience = 0, Gold = 0, Shards = 0;
        bool operator==(const Rewards&) const = default;
    };
    Rewards GetDailyBrutalRewards(Engine::DateTime date, int tier, int streak) const;
    const DailyBrutalReward& GetDailyBrutalTierReward(int tier) const;
    PremiumChestType GetWeeklyRewardRarity(Engine::DateTime date, int totalStreakDays) const;
    // A common one, or that of a whole week.
    PremiumChestType GetChestForStreakDay(std::size_t day) const;
    // Experience at once, and the rest in a bag beside the player. What he doesn't fetch before the next kill or week is brought to him, and
    // waits: midnight may find the game open, and nobody there.
    Engine::Ref<LootBags::LootBag> PayStreakDay(std::size_t day, bool isBrought = false);
    float XpBonusPerStreakDay() const { return _xpBonusPerStreakDay; }
    std::vector<DailyBrutalSaveData> DailyBrutalStreak;  // at most seven days; missed ones don't break it
    std::vector<Engine::DateTime> LastTenDailyBrutalKills;
    int OngoingStreaks = 0;  // the sevens before
    int GetTotalDailyBrutalStreakDayCount() const { return static_cast<int>(DailyBrutalStreak.size()) + 7 * OngoingStreaks; }
    void ForceSetDailyBrutalStreak(int streak);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    friend class DailyBrutalTiers;
    using Fighters = std::vector<Engine::Ref<::Character::Character>>;

    void MakeRotation();
    Engine::Ref<::Character::Enemy> MakeBrutal(const DailyBrutalTiers& family, int tier);
    void OnClockCompared(bool agrees);
    Engine::Routine UpdateOnceBack();
    Engine::Routine ForceStreakOnceBack(int streak);
    Engine::Routine UpdateWhenConnected();
    void SpawnDailyBrutal();
    void RespawnDailyBrutal();
    void ResetDailyBrutal();
    void PlaceDailyBrutal();
    DailyBrutalPatrolRoute GetPatrolRoute() const;
    void RememberKill(Engine::DateTime date);
    void BringPay(std::size_t days);

    void OnNewDay() { UpdateDailyBrutalState(); }
    void OnOpponentsDefeated(Engine::Ref<::Battles::BattleController> battle, Fighters opponents);
    void OnQuestProgressed(Engine::Shared<QuestSystem::Quest> quest);
    void OnExperienceChanged(::Character::CharacterStat);
    void CheckDailyBrutalTutorialPopup();
    void SaveData(Engine::Shared<::SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);

    std::vector<WorldBrutal> _worldBrutals;
    int _worldBrutalsBronzeAchievementThreshold = 5, _worldBrutalsSilverAchievementThreshold = 10,
        _worldBrutalsGoldAchievementThreshold = 15;
    const WorldBrutal* _lastKilledWorldBrutal = nullptr;

    int _dailyBrutalsRequiredLevel = 10;
    std::vector<ConditionalDailyBrutalPatrolRoutes> _conditionalDailyBrutalPatrolRoutes;
    std::vector<DailyBrutalTiers> _dailyBrutals;
    std::vector<DailyBrutalTier> _dailyBrutalTiers;      // six
    std::vector<DailyBrutalReward> _dailyBrutalRewards;  // one a tier
    float _xpBonusPerStreakDay = 0.25f;
    ::World::DailyBrutalData _dailyBrutalData;
    std::vector<int> _dailyBrutalRotation;  // places in _dailyBrutals
    Engine::RoutineHandle _delayedUpdateRoutine;

    REFLECTED
};

}
