#include "game/dungeons/DungeonRunData.h"

#include "engine/object/Reflect.h"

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
END

namespace World::Dungeons {

void DungeonRunData::EnsureNoNullContainers() {
    if (!AbilitiesUsed) AbilitiesUsed = NewSaveMap<::Skills::SkillID, int>();
    if (!OpenedChests) OpenedChests = NewSaveList<Engine::Guid>();
    if (!ShopBoughtInventory) ShopBoughtInventory = NewSaveMap<std::string, std::vector<int>>();
}

void DungeonRunData::CopyFrom(const DungeonRunData& other) {
    *this = other;
    const auto copy = [](auto& shared) {
        if (shared) shared = Engine::MakeShared<std::remove_cvref_t<decltype(*shared)>>(*shared);
    };
    copy(AbilitiesUsed);
    copy(OpenedChests);
    copy(ShopBoughtInventory);
    EnsureNoNullContainers();
}

}
