/*
 * Data that lasts longer than any one run stands here beside the state needed to go on with a
 * saved one. DungeonManager takes the object from the save document, repairs it on loading, and
 * writes into it through WriteRun and EndRun. The run in play is a separate copy, so
 * CurrentRunData here is only as new as the last write.
 */
#pragma once
#include "game/core/save/SaveContainers.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/dungeons/DungeonRecord.h"
#include "game/dungeons/DungeonRunData.h"

class PersistentItem;

// All that dungeons leave in the save: settings, totals, the best run, the run under way, and the dungeon character.
struct DungeonSaveData {
    DungeonSaveData() { EnsureNoNullContainers(); }
    // Saves of old versions lack some.
    void EnsureNoNullContainers();
    void LimitNumbers();

    SaveMap<::World::Dungeons::DungeonModifier, int> DungeonModifiers;
    SaveMap<::World::Dungeons::DungeonPermanentUpgrade, int> PermanentUpgrades;
    SaveList<int> OpenedGuaranteedSetChests;
    int TimesEntered = 0, TotalKills = 0, TotalSetChestsOpened = 0, LastRunKills = 0, LastRunDepth = 0, LastRunClearedDepth = 0,
        ValidDepthsClearedSinceLastSetChestDropped = 0;
    ::World::Dungeons::DungeonRecord DungeonRecord;
    // Null when no run is saved.
    Engine::Shared<::World::Dungeons::DungeonRunData> CurrentRunData;
    SaveList<Engine::Shared<PersistentItem>> Inventory, Storage, Relics;
    SaveList<int> DiscoveredTransmogRelics;
    SaveMap<::Character::CharacterLevelUpImprovement, int> LevelUpImprovements;
    SaveMap<::Skills::SkillID, int> Skills;
    int ExtraSkillPoints = 0, PrimaryCurrency = 0, PremiumCurrency = 0, Bloodstones = 0, Essence = 0, TotalXp = 0, Level = 0;
    ::World::BelltowerBuff BelltowerBuff{};
    bool HideHelmet = false;
    // Health above 0 tells BecomeDungeonPlayer that a character was saved here; at 0 he is made
    // from the world's player instead.
    int Health = 0, Focus = 0;
    ::Character::CharacterAppearanceData CharacterAppearanceData;
};
