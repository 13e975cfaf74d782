/*
 * Works out what a passive's list of stat changes is worth at a given level, as a modification to
 * apply or as text. GetCharacterStatModification looks up one stat and scales its entry.
 * GetDescription goes through that lookup for the first entry, while Value and StatName read the
 * first entry directly. An empty list is reported as an error after reading, and the methods then
 * answer with nothing, 0 or an empty text.
 */
#include "game/skills/passives/CharacterStatPassiveSkill.h"

#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/core/LocalizationHelper.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

REFLECT(Skills::Passives::CharacterStatPassiveSkill, Skills::Passives::PassiveSkill)
    FIELD(_characterStatModifications)
    AFTER_READING(ReportMissingChanges)
END

namespace Skills::Passives {

using ::Character::CharacterStatModification;

void CharacterStatPassiveSkill::ReportMissingChanges() {
    if (_characterStatModifications.empty()) Engine::Log::Error("the passive {0} changes no stat", Engine::EnumName(SkillID()));
}

std::optional<CharacterStatModification> CharacterStatPassiveSkill::GetCharacterStatModification(
    ::Character::CharacterStat stat, int level) const {
    // The first entry for a stat wins; a second one for the same stat is never reached.
    const auto found = std::ranges::find(_characterStatModifications, stat, &CharacterStatModification::CharacterStat);
    if (found == _characterStatModifications.end()) return std::nullopt;
    // Levels beyond MaxLevel add nothing: at 0.02 a level and a highest level of 5, level 7 gives
    // 0.1.
    return CharacterStatModification(stat, found->ModificationType, found->Value * static_cast<float>(std::min(level, MaxLevel())));
}

float CharacterStatPassiveSkill::Value(int level) const {
    return _characterStatModifications.empty() ? 0 : _characterStatModifications.front().Value * static_cast<float>(level);
}

std::string CharacterStatPassiveSkill::StatName() const {
    return _characterStatModifications.empty()
        ? ""
        : ::Character::CharacterStatExtensions::GetLocalizedName(_characterStatModifications.front().CharacterStat);
}

std::string CharacterStatPassiveSkill::GetDescription(Who, int level) const {
    if (_characterStatModifications.empty()) return "";
    // The stat comes from the list itself, so the lookup finds an entry and the optional can be
    // dereferenced below without a check.
    const auto change = GetCharacterStatModification(_characterStatModifications.front().CharacterStat, level);
    return ::Localization::LocalizationHelper::GetLocalizedString(
        "Skills/ChangesStat", ::Util::ExtensionMethods::StringExtensions::AddHighlight(change->GetValueString(false)), StatName());
}

}
