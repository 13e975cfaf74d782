/*
 * Turns a bell tower's blessing into a percentage change of one character stat, with the strength
 * of each fixed here; a new blessing needs its own case, or asking for it throws.
 */
#include "game/world/areas/BelltowerBuff.h"

#include "engine/object/Error.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"

namespace World {

::Character::CharacterStatModification BelltowerBuffExtensions::GetCharacterStatModification(BelltowerBuff buff) {
    using ::Character::CharacterStat;
    const auto percent = [](CharacterStat stat, float value) {
        return ::Character::CharacterStatModification(stat, ::Character::ModificationType::Percentage, value);
    };
    switch (buff) {
        case BelltowerBuff::MaxHealth: return percent(CharacterStat::MaxHealth, 0.2f);
        case BelltowerBuff::DodgeChance: return percent(CharacterStat::DodgeChance, 0.05f);
        case BelltowerBuff::BlockChance: return percent(CharacterStat::BlockChanceModifier, 0.1f);
        case BelltowerBuff::WeaponDamage: return percent(CharacterStat::WeaponDamageModifier, 0.15f);
        case BelltowerBuff::CritChance: return percent(CharacterStat::CritChance, 0.05f);
        // Leaves the switch and ends in the throw below, as a number outside the enum does, so
        // callers must rule None out first.
        case BelltowerBuff::None: break;
    }
    throw Engine::OutOfRangeError("buff", static_cast<long long>(buff));
}

}
