#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"

#include "game/dungeons/DungeonPermanentUpgrade.h"

#include <vector>

namespace World::Dungeons {

namespace {

struct Row {
    DungeonPermanentUpgrade upgrade;
    int maxLevel;
    std::vector<float> values;  // of the levels
};

const Row& Find(DungeonPermanentUpgrade upgrade) {
    using enum DungeonPermanentUpgrade;
    static const std::vector<Row> Rows = {
        {BloodFountainHeal, 5, {0.2f, 0.4f, 0.6f, 0.8f, 1}},
        {ForgeChance, 3, {0.05f, 0.07f, 0.1f}},
        {BloodstoneGeode, 1, {}},
        {BellBuff, 1, {}},
        {AbyssalPortal, 1, {}},
        {PotionSlots, 2, {1, 2}},
        {BloodPotHeal, 4, {0.3f, 0.6f, 1, 2}},
        {SetDropRate, 5, {0.01f, 0.02f, 0.03f, 0.04f, 0.05f}},
        {GoldPickup, 3, {0.05f, 0.1f, 0.15f}},
        {BloodstonePickup, 3, {10, 15, 20}},
        {BloodFountainPotion, 1, {}},
        {WeaponChest, 1, {}},
        {Taunt, 1, {}},
        {ReduceEnvironmentHazardDamage, 3, {0.5f, 0.75f, 1}},
        {Damage, 5, {0.05f, 0.1f, 0.15f, 0.2f, 0.25f}},
        {MaxHealth, 5, {0.1f, 0.2f, 0.3f, 0.4f, 0.5f}},
        {Reroll, 3, {1, 2, 3}},
        {UpgradedLoot, 1, {}},
        {AbyssalWeapons, 1, {}},
    };
    static const Row NoRow{None, 0, {}};
    for (const Row& row : Rows)
        if (row.upgrade == upgrade) return row;
    return NoRow;
}

}

int DungeonPermanentUpgradeExtensions::GetMaxLevel(DungeonPermanentUpgrade upgrade) { return Find(upgrade).maxLevel; }

float DungeonPermanentUpgradeExtensions::GetValue(DungeonPermanentUpgrade upgrade, int level) {
    const std::vector<float>& values = Find(upgrade).values;
    return level >= 1 && level <= static_cast<int>(values.size()) ? values[static_cast<std::size_t>(level) - 1] : 0;
}

std::string DungeonPermanentUpgradeExtensions::GetLocalizedName(DungeonPermanentUpgrade) { return {}; }
std::string DungeonPermanentUpgradeExtensions::GetLocalizedDescription(DungeonPermanentUpgrade) { return {}; }
int DungeonPermanentUpgradeExtensions::GetUpgradeCost(DungeonPermanentUpgrade, int) { return 0; }
int DungeonPermanentUpgradeExtensions::GetResetCost(DungeonPermanentUpgrade, int) { return 0; }
bool DungeonPermanentUpgradeExtensions::IsLocked(DungeonPermanentUpgrade) { return true; }
bool DungeonPermanentUpgradeExtensions::IsHiddenWhileLocked(DungeonPermanentUpgrade) { return false; }
std::string DungeonPermanentUpgradeExtensions::GetAmountText(DungeonPermanentUpgrade, int) { return {}; }

}
