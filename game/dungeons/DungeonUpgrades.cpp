// The run's difficulty settings, and what essence has bought for all runs.
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/dungeons/DungeonSaveData.h"

#include <algorithm>

namespace World::Dungeons {

// Null as long as the save manager or its data is missing. The getters below turn that into level
// 0, while SetDungeonPermanentUpgradeLevel needs a loaded save.
static Engine::Shared<DungeonSaveData> SavedDungeons() {
    const auto saves = ::Core::SaveManager::Instance;
    return saves && saves->SaveDataDTO ? saves->SaveDataDTO->dungeonSaveData : Engine::Shared<DungeonSaveData>();
}

// Outside a dungeon each modifier reads as 0, even where the save holds a level for it.
int DungeonManager::GetModifierLevel(DungeonModifier modifier) {
    const auto saved = IsInDungeon() ? SavedDungeons() : nullptr;
    return saved ? saved->DungeonModifiers->Get(modifier) : 0;
}

float DungeonManager::GetRewardBonusFromModifiers() const {
    // Highest first, because the first stage reached wins: levels 2 and 1 add up to 3 and give
    // 0.15, as does a sum of 4; from 5 on it stays 0.25.
    static constexpr std::pair<int, float> Stages[] = {{5, 0.25f}, {3, 0.15f}, {1, 0.05f}};
    const auto saved = SavedDungeons();
    int sum = 0;
    if (saved)
        for (const auto& [modifier, level] : *saved->DungeonModifiers) sum += std::max(level, 0);
    for (const auto& [needed, bonus] : Stages)
        if (sum >= needed) return bonus;
    return 0;
}

// Clamped on reading too, so a saved level above the maximum counts as the maximum.
int DungeonManager::GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade) const {
    const auto saved = SavedDungeons();
    const int level = saved ? saved->PermanentUpgrades->Get(upgrade) : 0;
    return std::clamp(level, 0, DungeonPermanentUpgradeExtensions::GetMaxLevel(upgrade));
}

// Stores before it dispatches, so that a listener asking for the level gets the new one.
void DungeonManager::SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade, int level) {
    (*SavedDungeons()->PermanentUpgrades)[upgrade] = std::clamp(level, 0, DungeonPermanentUpgradeExtensions::GetMaxLevel(upgrade));
    ::Core::Signals::Signals::Get<::Core::Signals::OnDungeonPermanentUpgradeLevelChanged>().Dispatch(upgrade);
}

float DungeonManager::GetUpgradeValue(DungeonPermanentUpgrade upgrade) const {
    return DungeonPermanentUpgradeExtensions::GetValue(upgrade, GetDungeonPermanentUpgradeLevel(upgrade));
}

bool DungeonManager::HasAnyPermanentUpgradesThatRequireDungeonStatusEffect() const {
    return GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::MaxHealth) >= 1 ||
        GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::Damage) >= 1;
}

}
