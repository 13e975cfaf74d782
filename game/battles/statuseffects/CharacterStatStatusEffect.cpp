/*
 * Answers which change a stat gets from this effect, and tells the carrier when its sums are out
 * of date. Setup runs the base class first and then UpdateStats, which subclasses also call when
 * their values move.
 */
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"

#include "game/character/Character.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

namespace Battles::StatusEffects {

std::optional<::Character::CharacterStatModification> CharacterStatStatusEffect::GetCharacterStatModification(
    ::Character::CharacterStat stat) const {
    // Stops at the first match, so a second entry for the same stat shows in the description but
    // isn't answered here.
    const auto found = std::find_if(
        _modifications.begin(), _modifications.end(), [stat](const auto& modification) { return modification.CharacterStat == stat; });
    return found == _modifications.end() ? std::nullopt : std::optional(*found);
}

void CharacterStatStatusEffect::SetupInternal() {
    StatusEffect::SetupInternal();
    UpdateStats();
}

void CharacterStatStatusEffect::UpdateStats() {
    // The cache goes first: a listener that reads the stat when told of the change could otherwise
    // get the old sum.
    for (const auto& modification : _modifications) {
        StatusEffectTarget()->ClearCachedCharacterStatModifications(modification.CharacterStat);
        StatusEffectTarget()->OnCharacterStatChanged(modification.CharacterStat);
    }
}

std::string CharacterStatStatusEffect::StatusEffectDescription() const {
    std::string description;
    for (const auto& modification : _modifications)
        description += (description.empty() ? "" : "\n") +
            ::Util::ExtensionMethods::StringExtensions::AddHighlight(modification.GetValueString(false)) + " " +
            ::Character::CharacterStatExtensions::GetLocalizedName(modification.CharacterStat);
    return description;
}

}
