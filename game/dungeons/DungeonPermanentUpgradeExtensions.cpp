/*
 * Answers what a permanent upgrade is worth, what it costs and whether it can be had yet. One
 * fixed table holds the levels, prices and values, and Find is the way into it for the other
 * functions. Locks are not in the table: IsLocked works them out at each call from the save, the
 * level of another upgrade or the level of the player.
 */
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"

#include "engine/object/Error.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>
#include <vector>

namespace World::Dungeons {

using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using enum DungeonPermanentUpgrade;

namespace {

enum class Amount { Nothing, Number, Percent };

// Values holds one number per level, or nothing for an upgrade without an amount. GetValue goes by
// the length of the list and not by MaxLevel, so a list that is too short would give 0 at the top
// levels.
struct Row {
    DungeonPermanentUpgrade Upgrade;
    int MaxLevel, Cost;
    std::vector<float> Values;  // of the levels
    Amount Shown = Amount::Nothing;
    const char* Sign = "";
};

const Row& Find(DungeonPermanentUpgrade upgrade) {
    // Built at the first call and kept until the program ends, so the references handed out stay
    // valid.
    static const std::vector<Row> Rows = {
        {None, 0, 0, {}},
        {BloodFountainHeal, 5, 50, {0.2f, 0.4f, 0.6f, 0.8f, 1}, Amount::Percent},
        {ForgeChance, 3, 200, {0.05f, 0.07f, 0.1f}, Amount::Percent, "+"},
        {BloodstoneGeode, 1, 250, {}},
        {BellBuff, 1, 75, {}},
        {AbyssalPortal, 1, 25, {}},
        {PotionSlots, 2, 500, {1, 2}, Amount::Number, "+"},
        {BloodPotHeal, 4, 50, {0.3f, 0.6f, 1, 2}, Amount::Percent, "+"},
        {SetDropRate, 5, 500, {0.01f, 0.02f, 0.03f, 0.04f, 0.05f}, Amount::Percent, "×"},
        {GoldPickup, 3, 100, {0.05f, 0.1f, 0.15f}, Amount::Percent},
        {BloodstonePickup, 3, 100, {10, 15, 20}, Amount::Number},
        {BloodFountainPotion, 1, 200, {}},
        {WeaponChest, 1, 250, {}},
        {Taunt, 1, 25, {}},
        {ReduceEnvironmentHazardDamage, 3, 75, {0.5f, 0.75f, 1}, Amount::Percent},
        {Damage, 5, 250, {0.05f, 0.1f, 0.15f, 0.2f, 0.25f}, Amount::Percent, "+"},
        {MaxHealth, 5, 250, {0.1f, 0.2f, 0.3f, 0.4f, 0.5f}, Amount::Percent, "+"},
        {Reroll, 3, 100, {1, 2, 3}, Amount::Number, "+"},
        {UpgradedLoot, 1, 500, {}},
        {AbyssalWeapons, 1, 1000, {}},
    };
    for (const Row& row : Rows)
        if (row.Upgrade == upgrade) return row;
    // Each member of the enum has a row, None included. A new member needs one too, or its lookups
    // end here.
    throw Engine::OutOfRangeError("permanentUpgrade", static_cast<long long>(upgrade));
}

// The key ends in the number of the member, so the order of the enum is tied to the texts.
std::string Text(const char* entry, DungeonPermanentUpgrade upgrade) {
    return LocalizationHelper::GetLocalizedString(
        std::string("DungeonPermanentUpgrade/") + entry + "/" + std::to_string(static_cast<int>(upgrade)));
}

}

namespace DungeonPermanentUpgradeExtensions {

std::string GetLocalizedName(DungeonPermanentUpgrade upgrade) { return Text("Name", upgrade); }
std::string GetLocalizedDescription(DungeonPermanentUpgrade upgrade) { return Text("Description", upgrade); }
int GetMaxLevel(DungeonPermanentUpgrade upgrade) { return Find(upgrade).MaxLevel; }

float GetValue(DungeonPermanentUpgrade upgrade, int level) {
    const std::vector<float>& values = Find(upgrade).Values;
    // Damage at level 2 reads the second value, 0.1.
    return level >= 1 && level <= static_cast<int>(values.size()) ? values[static_cast<std::size_t>(level) - 1] : 0;
}

int GetUpgradeCost(DungeonPermanentUpgrade upgrade, int currentLevel) {
    // Reroll is the one upgrade whose price rises: 100 from its row for the first level, then 500,
    // then 800.
    if (upgrade == Reroll && currentLevel >= 1) return currentLevel == 1 ? 500 : 800;
    return Find(upgrade).Cost;
}

// A tenth of the essence that comes back, but at least 1: for 1400 essence the price is 140
// shards.
int GetResetCost(DungeonPermanentUpgrade, int essence) { return std::max(RoundToInt(static_cast<float>(essence) / 10), 1); }

bool IsLocked(DungeonPermanentUpgrade upgrade) {
    // Called just for its exception; an unknown number would otherwise reach the default case and
    // count as unlocked.
    Find(upgrade);
    switch (upgrade) {
        case None: return true;
        case ForgeChance: {
            const auto saves = ::Core::SaveManager::Instance;
            // Counts as locked while there is no save to ask.
            return !saves || !saves->SaveDataDTO || !saves->SaveDataDTO->YarnBooleans->Get("$bloodstoneCraftingUnlocked");
        }
        case BloodFountainPotion: {
            const auto dungeons = DungeonManager::Instance;
            // The 5 is the MaxLevel of BloodFountainHeal in the table above, so the two have to
            // change together.
            return !dungeons || dungeons->GetDungeonPermanentUpgradeLevel(BloodFountainHeal) < 5;
        }
        case AbyssalWeapons: return ::Services::Instance->Player->Level() < 30;
        default: return false;
    }
}

bool IsHiddenWhileLocked(DungeonPermanentUpgrade upgrade) { return upgrade == AbyssalWeapons; }

std::optional<std::string> GetAmountText(DungeonPermanentUpgrade upgrade, int level) {
    const Row& row = Find(upgrade);
    if (row.Shown == Amount::Nothing) return {};
    const bool isShare = row.Shown == Amount::Percent;
    // The share is scaled before rounding, so 0.25 becomes "+25%". At level 0 the value is 0 and
    // an upgrade with an amount still gets a text, such as "+0%".
    return row.Sign + std::to_string(RoundToInt(GetValue(upgrade, level) * (isShare ? 100 : 1))) + (isShare ? "%" : "");
}

}

}
