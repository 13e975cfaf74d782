/*
 * Holds a full account of one run: how the character stood in the overworld, what the run itself
 * counted, what the dungeon character carried, and the totals up to then. Describe in
 * DungeonRewards.cpp fills it, DungeonSaveData keeps it, and UpdateDungeonRecord sends its JSON to
 * the backend. The containers are shared pointers, so whoever fills one has to copy them.
 */
#pragma once
#include "game/core/save/SaveContainers.h"
#include "game/backend/BackendItem.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/skills/SkillID.h"
#include "game/world/areas/BelltowerBuff.h"

#include <string>

namespace World::Dungeons {

// The player's best dungeon run.
struct DungeonRecord {
    std::string ToJson() const;

    std::string Version, Lineage, CharacterArchetype;
    int OverworldLevel = 0, OverworldGold = 0, OverworldShards = 0, OverworldBloodstones = 0, OverworldEssence = 0;
    double OverworldPlaytime = 0;
    // ClearedDepth alone decides whether a later run replaces the record.
    int CurrentDepth = 0, ClearedDepth = 0, Kills = 0, DamageTaken = 0, DamageDealt = 0, TimesHit = 0, TimesDodged = 0, TimesBlocked = 0,
        TimesRevived = 0, SetChestsOpened = 0;
    double Playtime = 0;
    SaveList<::Backend::BackendItem> Inventory;
    SaveMap<::Character::CharacterLevelUpImprovement, int> LevelUpImprovements;
    SaveMap<::Skills::SkillID, int> Skills, AbilitiesUsed;
    int ExtraSkillPoints = 0, Gold = 0, Shards = 0, Bloodstones = 0, Essence = 0, TotalXp = 0, Level = 0;
    ::World::BelltowerBuff BelltowerBuff{};
    int TotalSetChestsOpened = 0, TotalTimesEntered = 0, TotalKills = 0;
    SaveMap<DungeonModifier, int> Modifiers;
    SaveMap<DungeonPermanentUpgrade, int> PermanentUpgrades;
};

}
