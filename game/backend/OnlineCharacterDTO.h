#pragma once
#include "game/character/CharacterAppearanceData.h"
#include "game/core/save/SaveContainers.h"

#include <cstdint>
#include <string>

class PersistentItem;
namespace Character {
enum class CharacterArchetype;
enum class CharacterLevelUpImprovement;
enum class Lineage;
}
namespace Skills {
enum class SkillID;
}
namespace World {
enum class BelltowerBuff;
}
namespace World::Dungeons {
enum class DungeonPermanentUpgrade;
}

namespace Backend {

// A character as other players see it: what goes to the server for duels and for the curious, and what comes back of others.
class OnlineCharacterDTO {
public:
    // Ready for use. Raises FormatError.
    static OnlineCharacterDTO FromJson(const std::string& json);
    std::string ToJson() const;

    // Finds the items' definitions and dresses the appearance in them. A second time changes nothing.
    void SetupRuntimeData();

    std::string Version, Name;  // who sends it puts his account's name here
    ::Character::Lineage Lineage{};
    std::string guid, createdBy, appsFlyerID;
    ::Character::CharacterArchetype CharacterArchetype{};
    std::int64_t CharacterCreatedAt = 0;  // Unix milliseconds
    ::Character::CharacterAppearanceData CharacterAppearanceData;
    SaveMap<::Character::CharacterLevelUpImprovement, int> LevelUpImprovements;
    SaveMap<::Skills::SkillID, int> Skills;
    SaveList<Engine::Shared<PersistentItem>> Equipment, Relics;  // what he wears
    bool HideHelmet = false;
    ::World::BelltowerBuff BelltowerBuff{};
    int GearScore = 0, Level = 0, Experience = 0;
    int Gold = 0, Shards = 0, Bloodstones = 0, Essence = 0;
    int TotalEssenceFromDungeon = 0, TotalEssenceFromPaidIAP = 0, TotalEssenceFromFreeIAP = 0, TotalEssenceFromExchange = 0;
    int TotalShardsSpentOnEssenceExchange = 0;
    int TotalDungeonEntries = 0, TotalDungeonKills = 0, DeepestDungeonDepth = 0;
    SaveMap<::World::Dungeons::DungeonPermanentUpgrade, int> PermanentUpgrades;
    int TotalSetChestsOpened = 0;
    bool ForgeUnlocked = false;
    double Playtime = 0;  // seconds

private:
    void LoadEquipmentVisualsIntoCharacterAppearanceData();
};

}
