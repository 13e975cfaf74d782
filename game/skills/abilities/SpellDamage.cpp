/*
 * Computes the damage range of a weapon-based spell and raises both ends by the caster's
 * PowerfulControl bonus, taken as a share of that same range.
 */
#include "game/skills/abilities/SpellDamage.h"

#include "game/character/Character.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

namespace Skills::Abilities {

// The share is taken of the second range and added to the first, so several bonuses on one base
// don't compound: {15, 30} raised by 0.5 of {10, 20} gives {20, 40}.
std::pair<int, int> Raised(std::pair<int, int> range, std::pair<int, int> of, float share) {
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    return {
        range.first + RoundToInt(share * static_cast<float>(of.first)), range.second + RoundToInt(share * static_cast<float>(of.second))};
}

std::pair<int, int> GetSpellDamageRange(const Engine::Ref<::Character::Character>& character, const PersistentItem* weapon,
    float weaponDamageModifier, ::DamageType damageType) {
    const auto range =
        ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(character, weapon, 0, 0, weaponDamageModifier, damageType);
    return Raised(range, range, Passives::PassiveBonus(character, SkillID::PowerfulControl));
}

}
