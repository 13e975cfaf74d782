/*
 * Turns the permanent dungeon upgrades into one positive effect on a character's stats. The
 * upgrade values come from the dungeon manager: the constructor reads them into the list of stat
 * changes, and the description asks for them anew each time.
 */
#include "game/battles/statuseffects/DungeonStatusEffect.h"

#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/core/LocalizationHelper.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"

namespace Battles::StatusEffects {

using ::Character::CharacterStat, ::Character::ModificationType;
using ::World::Dungeons::DungeonManager, ::World::Dungeons::DungeonPermanentUpgrade;

static float ValueOf(DungeonPermanentUpgrade upgrade) {
    const auto dungeons = DungeonManager::Instance;
    // Without a manager each upgrade counts as 0, so the effect can still be made and simply
    // changes nothing.
    return dungeons ? dungeons->GetUpgradeValue(upgrade) : 0;
}

static CharacterStatStatusEffect::Modifications FromUpgrades() {
    // Read once, while the effect is being made, so its stat changes stay as they were then. An
    // upgrade worth 0 still gets its entry.
    CharacterStatStatusEffect::Modifications modifications{
        {CharacterStat::MaxHealth, ModificationType::Percentage, ValueOf(DungeonPermanentUpgrade::MaxHealth)}};
    // One upgrade serves all six kinds of damage: a value of 0.1 gives each of them 0.1.
    for (const CharacterStat damage : {CharacterStat::SlashingDamage, CharacterStat::PiercingDamage, CharacterStat::BluntDamage,
             CharacterStat::ArcaneDamage, CharacterStat::HolyDamage, CharacterStat::DarkDamage})
        modifications.emplace_back(damage, ModificationType::Percentage, ValueOf(DungeonPermanentUpgrade::Damage));
    return modifications;
}

DungeonStatusEffect::DungeonStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target)
    : CharacterStatStatusEffect(
          source, target, StatusEffects::StatusEffectId::DungeonEffects, StatusEffects::StatusEffectType::Positive, FromUpgrades(), -1) {}

std::string DungeonStatusEffect::StatusEffectDescription() const {
    std::string text;
    const auto tell = [&text](DungeonPermanentUpgrade upgrade, const char* entry) {
        const float value = ValueOf(upgrade);
        // Upgrades without a value are left out, so the text can be empty. A value of 0.1 is told
        // as 10.
        if (value > 0)
            text += ::Localization::LocalizationHelper::GetLocalizedString(
                        std::string("StatusEffects/Description/DungeonEffects/") + entry, value * 100) +
                "\n";
    };
    tell(DungeonPermanentUpgrade::MaxHealth, "MaxHealth");
    tell(DungeonPermanentUpgrade::Damage, "Damage");
    return text;
}

}
