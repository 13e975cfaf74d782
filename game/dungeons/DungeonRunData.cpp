/*
 * Keeps the state of a run fit for use: its containers exist, its numbers stay in bounds, and its
 * copies are independent. DungeonManager has one such object for play and another in the save
 * document. CopyFrom carries the state between them, out in WriteRun and back in LoadSaveData.
 */
#include "game/dungeons/DungeonRunData.h"

#include "engine/object/Reflect.h"

#include <algorithm>

// A new member needs its line here as well, or reflection doesn't know it.
REFLECT(World::Dungeons::DungeonRunData)
    FIELD(Version)
    FIELD(State)
    FIELD(Seed)
    FIELD(CurrentDepth)
    FIELD(ClearedDepth)
    FIELD(Kills)
    FIELD(DamageTaken)
    FIELD(DamageDealt)
    FIELD(TimesHit)
    FIELD(TimesDodged)
    FIELD(TimesBlocked)
    FIELD(TimesRevived)
    FIELD(AbilitiesUsed)
    FIELD(SetChestsOpened)
    FIELD(AfterlifeChargesUsed)
    FIELD(GoldAdsWatched)
    FIELD(RerollsUsed)
    FIELD(Playtime)
    FIELD(InBattle)
    FIELD(TimesQuitDuringBattle)
    FIELD(LootBoxesUsedBeforeSave)
    FIELD(DungeonLootRolls)
    FIELD(DungeonSetChestRolls)
    FIELD(OpenedChests)
    FIELD(ShopBoughtInventory)
    FIELD(SetChestDepth)
END

namespace World::Dungeons {

void DungeonRunData::EnsureNoNullContainers() {
    if (!AbilitiesUsed) AbilitiesUsed = NewSaveMap<::Skills::SkillID, int>();
    if (!OpenedChests) OpenedChests = NewSaveList<Engine::Guid>();
    if (!ShopBoughtInventory) ShopBoughtInventory = NewSaveMap<std::string, std::vector<int>>();
}

void DungeonRunData::LimitNumbers() {
    // Two counters at the limit make 2,000,000,000, which still fits an int.
    constexpr int most = 1'000'000'000, deepest = 1'000'000;
    for (int* number :
        {&Kills, &DamageTaken, &DamageDealt, &TimesHit, &TimesDodged, &TimesBlocked, &TimesRevived, &SetChestsOpened, &AfterlifeChargesUsed,
            &GoldAdsWatched, &RerollsUsed, &TimesQuitDuringBattle, &LootBoxesUsedBeforeSave, &DungeonLootRolls, &DungeonSetChestRolls})
        *number = std::clamp(*number, 0, most);
    // Rooms count from 1, so a saved 0 becomes 1, while nothing cleared is a valid 0.
    CurrentDepth = std::clamp(CurrentDepth, 1, deepest);
    ClearedDepth = std::clamp(ClearedDepth, 0, deepest);
}

void DungeonRunData::CopyFrom(const DungeonRunData& other) {
    *this = other;
    // The assignment above copied only the pointers. Each container is now replaced by a copy of
    // its own; a new one has to be added below, or both runs would change it.
    const auto copy = [](auto& shared) {
        if (shared) shared = Engine::MakeShared<std::remove_cvref_t<decltype(*shared)>>(*shared);
    };
    copy(AbilitiesUsed);
    copy(OpenedChests);
    copy(ShopBoughtInventory);
    EnsureNoNullContainers();
}

}
