#pragma once
#include "game/core/save/SaveContainers.h"
#include "engine/object/Guid.h"
#include "game/dungeons/DungeonState.h"
#include "game/skills/SkillID.h"

#include <string>

namespace World::Dungeons {

// The dungeon run under way, as far as it was saved.
struct DungeonRunData {
    DungeonRunData() { EnsureNoNullContainers(); }
    void EnsureNoNullContainers();
    // To what a player can reach: others would overflow in sums.
    void LimitNumbers();
    // Shares nothing with the other one.
    void CopyFrom(const DungeonRunData& other);

    std::string Version;
    DungeonState State{};
    int Seed = 0, CurrentDepth = 0, ClearedDepth = 0, Kills = 0, DamageTaken = 0, DamageDealt = 0, TimesHit = 0, TimesDodged = 0,
        TimesBlocked = 0, TimesRevived = 0;
    SaveMap<::Skills::SkillID, int> AbilitiesUsed;
    int SetChestsOpened = 0, AfterlifeChargesUsed = 0, GoldAdsWatched = 0, RerollsUsed = 0;
    double Playtime = 0;
    bool InBattle = false;
    int TimesQuitDuringBattle = 0, LootBoxesUsedBeforeSave = 0, DungeonLootRolls = 0, DungeonSetChestRolls = 0;
    SaveList<Engine::Guid> OpenedChests;
    SaveMap<std::string, std::vector<int>> ShopBoughtInventory;
    int SetChestDepth = 0;  // where he was promised one last: it stays, opened or not, until he goes on
};

}
