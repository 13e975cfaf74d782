#pragma once
#include "engine/object/Component.h"

namespace Skills { enum class SkillID; }

namespace Character {

enum class CharacterArchetype;
enum class CharacterStat;

// The base of every actor: player, villagers, enemies. A logic object; its visible body comes and goes.
class Character : public Engine::Component {
public:
    // The effective value of a stat, with everything that changes it.
    virtual float GetCharacterStat(CharacterStat stat) const;
    int MaxHealth() const;
    // The level of an ability or passive, from bought skills and from items.
    virtual int GetSkillLevel(Skills::SkillID skill, bool includeSkills = true, bool includeItems = true) const;

    REFLECTED
};

}
