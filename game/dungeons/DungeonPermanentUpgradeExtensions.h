#pragma once
#include <optional>
#include <string>

namespace World::Dungeons {

enum class DungeonPermanentUpgrade;

// What the upgrades do, and what they cost.
namespace DungeonPermanentUpgradeExtensions {
std::string GetLocalizedName(DungeonPermanentUpgrade upgrade);
std::string GetLocalizedDescription(DungeonPermanentUpgrade upgrade);
int GetMaxLevel(DungeonPermanentUpgrade upgrade);
// A share, or an amount; 0 below level 1, and of those that are only had or not.
float GetValue(DungeonPermanentUpgrade upgrade, int level);
int GetUpgradeCost(DungeonPermanentUpgrade upgrade, int currentLevel);  // in essence, for the next level
int GetResetCost(DungeonPermanentUpgrade upgrade, int essence);         // in shards, for as much essence as comes back
bool IsLocked(DungeonPermanentUpgrade upgrade);
bool IsHiddenWhileLocked(DungeonPermanentUpgrade upgrade);
std::optional<std::string> GetAmountText(DungeonPermanentUpgrade upgrade, int level);  // "+10%"; none where there is no amount
}

}
