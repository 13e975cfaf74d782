#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Guid.h"
#include "engine/object/Vector.h"
#include "game/core/save/SaveContainers.h"
#include "game/backend/EventID.h"
#include "game/battles/BattleAbilitySorting.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/Lineage.h"
#include "game/character/NpcID.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/EnemySaveDataDTO.h"
#include "game/core/save/NpcSaveDataDTO.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/economy/CraftingData.h"
#include "game/economy/IapShopEntrySaveData.h"
#include "game/items/HandHeldType.h"
#include "game/progression/QuestCompletionData.h"
#include "game/progression/QuestPartSaveData.h"
#include "game/skills/SkillID.h"
#include "game/title/TutorialID.h"
#include "game/util/BitArray.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/areas/DailyBrutalSaveData.h"
#include "game/world/objects/LootBagSaveData.h"
#include "game/world/objects/PremiumChestType.h"

#include <array>
#include <optional>
#include <string>

class PersistentItem;

// The whole state of one character, one JSON document. Order and spelling of the members bind: old saves and cloud copies have
// them. Everybody who persists anything copies his part in before a save, and reads it after a load.
class SaveDataDTO {
public:
    // What a reader fills in. Many containers are none until then.
    SaveDataDTO() = default;
    // A new character.
    SaveDataDTO(const std::string& playerName, float positionX, float positionY, int playerHealth,
        const ::Character::CharacterAppearanceData& appearance, ::Character::Lineage playerLineage);

    std::string GetRawJson() const;
    // Raises FormatError. Entries that a newer version wrote are left out and reported; the rest loads.
    static Engine::Shared<SaveDataDTO> FromJson(std::string_view json);
    // Old files leave containers out that everybody reads.
    void CreateMissingContainers();

    void AddEnemySaveData(const Engine::Guid& id, Engine::Shared<EnemySaveDataDTO> data);
    Engine::Shared<EnemySaveDataDTO> GetEnemySaveData(const Engine::Guid& id) const;
    void AddNpcSaveData(const Engine::Guid& id, Engine::Shared<NpcSaveDataDTO> data);
    Engine::Shared<NpcSaveDataDTO> GetNpcSaveData(const Engine::Guid& id) const;
    ::IAP::IapShopEntrySaveData GetIapShopEntry(const std::string& productId) const;
    bool IsChestOpened(const Engine::Guid& id) const;
    void SetChestOpened(const Engine::Guid& id);
    bool IsMaridMonumentUnlocked(const Engine::Guid& id) const;
    void UnlockMaridMonument(const Engine::Guid& id);
    bool IsBelltowerUnlocked(const Engine::Guid& id) const;
    void SetBelltowerUnlocked(const Engine::Guid& id);
    int GetPremiumChestSeed(::World::PremiumChestType chestType) const;
    void IncreasePremiumChestCount(::World::PremiumChestType chestType);
    void SetAllRelicsAsSeen();

    // Identity and bookkeeping.
    bool fatalError = false;  // only on the document that stands for an unreadable slot: never played, never written
    int saveCount = 0;
    std::int64_t saveTime = 0;  // UTC ticks of the last save
    std::string saveFirstCreatedVersion = "1.2.102";
    std::string saveVersion;  // the version that saved last; decides what must be migrated
    double playTime = 0;      // seconds
    std::string guid;         // the character's identity, here and in the cloud
    std::string createdBy;    // backend user id
    std::string appsFlyerID;  // the install that made the character
    std::string name;
    int seed = 0;  // decides chests, shops, level-up choices
    ::Character::Lineage lineage{};
    Engine::Vector2 playerPosition;
    SaveList<::World::AreaID> discoveredAreas;
    ::Character::CharacterAppearanceData characterAppearanceData;

    // Belongings and progress.
    SaveList<Engine::Shared<PersistentItem>> inventory;
    SaveList<Engine::Shared<PersistentItem>> storage;
    SaveList<Engine::Shared<PersistentItem>> relics;
    SaveList<int> discoveredTransmogRelics;
    SaveList<int> discoveredSetItems;
    bool hasUnseenTransmogItems = false;
    int unlockedStorageRows = 0;
    SaveMap<::Character::CharacterLevelUpImprovement, int> playerLevelUpImprovements;
    SaveMap<::Skills::SkillID, int> skills;
    int extraSkillPoints = 0;
    std::array<::UI::Crafting::CraftingData, 4> crafting;
    std::int64_t characterCreatedAt = 0;  // Unix milliseconds
    std::int64_t lastUpdatedAtServer = 0;
    int playerHealth = 0;
    int playerFocus = 0;
    int playerPrimaryCurrency = 0;
    int playerPremiumCurrency = 0;
    int playerTotalShardsSpent = 0;
    int playerBloodStones = 0;
    int playerTotalBloodstonesSpent = 0;
    int playerEssence = 0;
    int playerTotalEssenceSpent = 0;
    int playerTotalEssenceGottenFromDungeon = 0;
    int playerTotalEssenceGottenFromCurrencyExchange = 0;
    int playerTotalEssenceGottenFromPaidIAP = 0;
    int playerTotalEssenceGottenFromFreeIAP = 0;
    int playerTotalShardsSpentOnEssenceExchange = 0;
    int playerTotalXP = 0;
    int playerLevel = 0;
    int playerDeaths = 0;
    bool playerHideHelmet = false;
    SaveList<::World::BelltowerBuff> discoveredBelltowerBuffs = NewSaveList({::World::BelltowerBuff::None});  // ends with exactly one None
    ::World::BelltowerBuff belltowerBuff{};

    // The world, its map, and the battle screen.
    SaveMap<int, ::Util::BitArray> fog;  // what was explored, by map
    std::optional<Engine::Vector2> customMapMarker;
    Engine::DateTime lastUnstuckTime;
    Engine::Vector2 postionBeforeTeleportToMarid;  // spelled so in every save
    ::Battles::UI::BattleAbilitySorting battleAbilitySorting{};
    SaveMap<::Skills::SkillID, int> battleAbilityUsageCount = NewSaveMap<::Skills::SkillID, int>();
    SaveList<::Skills::SkillID> battleAbilityCustomOrder = NewSaveList<::Skills::SkillID>();

    // Days and Brutal fights.
    Engine::Shared<DailyStats> dailyStats;
    SaveList<::World::DailyBrutalSaveData> dailyBrutalSaveData = NewSaveList<::World::DailyBrutalSaveData>();
    SaveList<Engine::DateTime> lastTenDailyBrutalKills = NewSaveList<Engine::DateTime>();
    int ongoingDailyBrutalStreaks = 0;
    Engine::DateTime lastDailyBrutalKilledDate;
    int lastChosenDailyBrutalTier = 1;
    bool hasUnseenWorldBrutalChanges = true;

    // Chests, loot, shops and things of the world.
    SaveMap<::World::PremiumChestType, int> premiumChestCounts = NewSaveMap<::World::PremiumChestType, int>();
    int wonPveFights = 0;
    int lastPremiumChestFightCount = 0;
    SaveMap<Engine::Guid, Engine::Shared<EnemySaveDataDTO>> enemySaveData;
    SaveMap<Engine::Guid, Engine::Shared<NpcSaveDataDTO>> npcSaveData = NewSaveMap<Engine::Guid, Engine::Shared<NpcSaveDataDTO>>();
    SaveList<::World::LootBags::LootBagSaveData> lootBagSaveData;
    Engine::DateTime lastBloodstonePremiumChestOpenedDate;
    SaveMap<int, std::optional<Engine::DateTime>> challengesSaveData;
    SaveMap<::Character::NpcID, int> defeatedEnemies = NewSaveMap<::Character::NpcID, int>();
    SaveMap<std::string, std::vector<int>> shopBoughtInventories = NewSaveMap<std::string, std::vector<int>>();
    SaveMap<std::string, ::IAP::IapShopEntrySaveData> iapShopEntries = NewSaveMap<std::string, ::IAP::IapShopEntrySaveData>();
    SaveList<int> seenRelicShopItems = NewSaveList<int>();
    Engine::Guid lastVisitedMaridMonument;
    SaveList<Engine::Guid> unlockedMaridMonuments;
    SaveList<Engine::Guid> openedChests;
    SaveList<Engine::Guid> unlockedBelltowers;
    SaveMap<::Backend::EventID, Engine::OrderedMap<int, Engine::DateTime>> eventChestsLastOpenedTimesUTC =
        NewSaveMap<::Backend::EventID, Engine::OrderedMap<int, Engine::DateTime>>();

    // Quests, tutorials, dungeons, dialogue.
    SaveMap<int, QuestCompletionData> completedQuests = NewSaveMap<int, QuestCompletionData>();
    SaveMap<int, ::QuestSystem::QuestPartSaveData> activeQuests = NewSaveMap<int, ::QuestSystem::QuestPartSaveData>();
    int trackedSideQuestID = 0;
    bool hasOpenedChatView = false;
    bool hasOpenedMapView = false;
    SaveList<::UI::Tutorials::TutorialID> completedTutorials = NewSaveList<::UI::Tutorials::TutorialID>();
    bool hasStartedPremiumChestTutorial = false;
    Engine::Shared<DungeonSaveData> dungeonSaveData;  // none until the first look at a dungeon
    bool hasUsedBloodstoneForge = false;
    SaveList<HandHeldType> discoveredHandHeldTypes = NewSaveList({HandHeldType::None});  // ends with exactly one None
    int pvpWins = 0;
    SaveList<int> defeatedDailyBrutalTiers = NewSaveList<int>();
    SaveMap<std::string, float> YarnFloats = NewSaveMap<std::string, float>();  // variables of the dialogue scripts
    SaveMap<std::string, bool> YarnBooleans = NewSaveMap<std::string, bool>();
    SaveMap<std::string, std::string> YarnStrings = NewSaveMap<std::string, std::string>();
    bool HasSeenIntroCutscene = false;
    SaveList<std::string> visitedNodes = NewSaveList<std::string>();
};
