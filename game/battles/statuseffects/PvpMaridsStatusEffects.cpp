/*
 * Writes the list of the season's rules for duels, and swaps the stronger effect of whoever goes
 * second for the plain one when its last turn comes.
 */
#include "game/battles/statuseffects/PvpMaridsStatusEffects.h"

#include "game/backend/PVPSeasonData.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/core/LocalizationHelper.h"

namespace Battles::StatusEffects {

std::string PvpMaridsStatusEffect::StatusEffectDescription() const {
    // The first line takes whatever modification stands first, so the list mustn't be empty and
    // must begin with maximum health. The other values come straight from the season.
    const std::pair<const char*, float> lines[] = {
        {"MaxHealth", CharacterStatModifications().front().Value},
        {"CritChance", _season->MaridCritChance},
        {"CritDamage", _season->MaridCritDamage},
        {"WeaponDamage", _season->MaridDamage},
        {"StunBuildup", _season->MaridStunChance},
        {"BlockChance", _season->MaridBlock},
        {"DodgeChance", _season->MaridDodge},
        {"PotionEfficiency", _season->MaridPotionEfficiency},
        {"AfterlifeHealEfficiency", _season->MaridAfterlifeHealEfficiency},
        {"BiteHealEfficiency", _season->MaridBiteHealEfficiency},
    };
    std::string text;
    // Factors are shown as percentages: 0.15 becomes 15. The last line ends with a break, too.
    for (const auto& [rule, factor] : lines)
        text += ::Localization::LocalizationHelper::GetLocalizedString(
                    std::string("StatusEffects/Description/PvpMaridsEffects/") + rule, factor * 100) +
            "\n";
    return text;
}

Engine::Routine PvpMaridsGoingSecondStatusEffect::TickTurnsInternal() {
    // Earlier ticks change nothing; the swap waits until TurnsLeft is 1.
    if (TurnsLeft() != 1) co_return;
    const Who carrier = StatusEffectTarget();
    // He keeps his health, as far as he may still have it. One after the other: both together would leave him next to nothing for a moment.
    const int health = carrier->Health();
    ForceRemoveStatusEffect();
    carrier->AddStatusEffect(Engine::MakeShared<PvpMaridsStatusEffect>(carrier, carrier, _modificationsAfterwards, _season));
    carrier->SetHealth(health);
}

}
