#pragma once
#include "game/character/CharacterStatModification.h"
#include "game/skills/passives/PassiveSkill.h"

#include <optional>

namespace Skills::Passives {

// Changes stats by so much a level. Whoever bought and wears one has it twice, each part up to its highest level.
class CharacterStatPassiveSkill : public PassiveSkill {
public:
    const std::vector<::Character::CharacterStatModification>& BaseCharacterStatModifications() const {
        return _characterStatModifications;
    }
    // None: it leaves that stat alone.
    std::optional<::Character::CharacterStatModification> GetCharacterStatModification(::Character::CharacterStat stat, int level) const;
    // Of its first change; the others are alike.
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;

protected:
    // So much of the first change at this level; 0 without one.
    float Value(int level) const;
    std::string StatName() const;

private:
    void ReportMissingChanges();

    std::vector<::Character::CharacterStatModification> _characterStatModifications;

    REFLECTED
};

}
