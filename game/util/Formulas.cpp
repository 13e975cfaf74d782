/*
 * Holds the rules for season ranks and for upgrading items with bloodstones. The price of one
 * upgrade step is the base for the others: unbinding adds up these prices, and the chance of
 * success measures the offered stones against them. The forge view supplies earlier failures and
 * the boost.
 */
#include "game/util/Formulas.h"

#include "game/economy/BloodstoneCraftingView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

namespace Util {

using namespace ::Util::ExtensionMethods::FloatExtensions;

// --- seasons ---

int Formulas::GetSeasonRank(int seasonRating) { return seasonRating / 5; }
// Counts down within a rank: a rating of 13 is rank 2 with 2 teeth, and 15 is rank 3 with 5 again.
int Formulas::GetSeasonTeeth(int seasonRating) { return 5 - seasonRating % 5; }

// --- the bloodstone forge ---

int Formulas::GetRequiredBloodstonesForItemUpgrade(const Item& item, int currentBloodLevel) {
    // A level that can't be upgraded gets a price that no one can pay.
    if (currentBloodLevel < 0 || currentBloodLevel >= PersistentItem::MaxUpgradeLevel) return std::numeric_limits<int>::max();
    const int base = currentBloodLevel + 1;
    // Rare and lesser items below level 20 are cheaper. At a base of 8 a Rare item of level 15
    // costs 8 - 3 - 2 = 3, while a Common one of level 10 would come to -2 and costs 1.
    if (item.Rarity > Rarity::Rare || item.ItemLevel >= 20) return base;
    const int rarityAdjustment = item.Rarity == Rarity::Common ? -5 : -3;
    const int levelAdjustment = item.ItemLevel <= 10 ? -5 : -2;
    return std::max(base + rarityAdjustment + levelAdjustment, 1);
}

int Formulas::GetBloodstoneReturnForUnbind(const Item& item, int currentBloodLevel) {
    std::int64_t spent = 0;
    // Starting below the maximum keeps the unpayable price out of the sum. Three levels at full
    // price make 1 + 2 + 3 = 6 and return 3.
    for (int level = std::min(currentBloodLevel, PersistentItem::MaxUpgradeLevel) - 1; level >= 0; --level)
        spent += GetRequiredBloodstonesForItemUpgrade(item, level);
    return std::max(RoundToInt(static_cast<float>(spent) * 0.5f), 1);
}

float Formulas::GetSuccessProbabilityForBloodstoneItemUpgrade(
    const Item& item, int currentBloodLevel, int bloodstones, bool includeResidueBonus, bool includeForgeBoost) {
    using ::UI::Bloodstone_Crafting::BloodstoneCraftingView;
    float probability = 0.5f - 0.045f * static_cast<float>(currentBloodLevel);
    if (includeResidueBonus)
        probability =
            std::min(1.0f, probability + 0.05f * static_cast<float>(BloodstoneCraftingView::GetBloodstoneForgeFailureCount(item.ID)));
    const auto required = static_cast<float>(GetRequiredBloodstonesForItemUpgrade(item, currentBloodLevel));
    // Surplus stones close the gap to certainty, entirely at five times the price. At level 4 the
    // chance is 0.32; with a price of 5 and 15 stones the surplus is 0.5, which gives 0.32 + 0.68
    // * 0.5 = 0.66.
    const float surplus = std::clamp((static_cast<float>(bloodstones) - required) / (4 * required), 0.0f, 1.0f);
    probability += (1 - probability) * surplus;
    // Added after the surplus, so the boost counts in full and isn't reduced by the gap already
    // closed.
    if (includeForgeBoost && BloodstoneCraftingView::IsForgeBoostActive())
        probability = std::clamp(probability + BloodstoneCraftingView::GetForgeBoostAmount(), 0.0f, 1.0f);
    return probability;
}

// Leaves out failures and boost, so it can be lower than the chance with them.
float Formulas::GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(const Item& item, int currentBloodLevel, int bloodstones) {
    return GetSuccessProbabilityForBloodstoneItemUpgrade(item, currentBloodLevel, bloodstones, false, false);
}

float Formulas::GetBloodLevelScalar(const Engine::Shared<const Item>&, int currentBloodLevel) {
    static constexpr float Scalars[] = {0, 0.05f, 0.1f, 0.15f, 0.2f, 0.25f, 0.35f, 0.45f, 0.6f, 0.75f, 1.0f};
    // The item plays no part. Steps grow from level 6 on, and levels outside the table give 0.
    return currentBloodLevel >= 0 && currentBloodLevel <= 10 ? Scalars[currentBloodLevel] : 0;
}

}
