/*
 * Turns a difficulty setting and its level into a number and a label. GetValueText takes its
 * percentages from GetValue, so the two agree on them.
 */
#include "game/dungeons/DungeonModifierExtensions.h"

#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "game/core/LocalizationHelper.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/util/FloatExtensions.h"

namespace World::Dungeons {

using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// Stops numbers that belong to no member; GetValue's default case would otherwise treat them as
// ordinary shares.
static void Check(DungeonModifier modifier) {
    if (!Engine::IsEnumMember(modifier)) throw Engine::OutOfRangeError("modifier", static_cast<long long>(modifier));
}

// The key is built from the number of the member, so renumbering the enum would mix up the texts.
std::string DungeonModifierExtensions::GetLocalizedName(DungeonModifier modifier) {
    return ::Localization::LocalizationHelper::GetLocalizedString("DungeonModifier/Name/" + std::to_string(static_cast<int>(modifier)));
}

int DungeonModifierExtensions::GetMaxLevel(DungeonModifier modifier) {
    Check(modifier);
    // The 3 has to match the length of both tables in GetValue.
    return modifier == DungeonModifier::None ? 0 : 3;
}

float DungeonModifierExtensions::GetValue(DungeonModifier modifier, int level) {
    static constexpr float Shares[] = {0.25f, 0.5f, 0.75f}, EliteShares[] = {0.05f, 0.07f, 0.1f};
    Check(modifier);
    switch (modifier) {
        case DungeonModifier::EnemyShield:
        case DungeonModifier::EnemyPassives: return static_cast<float>(level);
        // Levels count from 1 and the table from 0: level 2 reads the second share, 0.07. Levels
        // outside 1 to 3 give 0.
        case DungeonModifier::EliteSpawnRate: return level >= 1 && level <= 3 ? EliteShares[level - 1] : 0;
        case DungeonModifier::None: return 0;
        default: return level >= 1 && level <= 3 ? Shares[level - 1] : 0;
    }
}

std::string DungeonModifierExtensions::GetValueText(DungeonModifier modifier, int level) {
    Check(modifier);
    // Comes before the test for None, so None at level 0 also reads "-".
    if (level == 0) return "-";
    if (modifier == DungeonModifier::None) return "";
    if (modifier == DungeonModifier::EnemyShield) return std::to_string(level);
    if (modifier == DungeonModifier::EnemyPassives) return "+" + std::to_string(level);
    return "+" + std::to_string(RoundToInt(GetValue(modifier, level) * 100)) + "%";
}

}
