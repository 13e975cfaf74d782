#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"

#include <map>
#include <vector>

namespace Skills { enum class SkillID; }
namespace World { enum class AreaID; }

namespace Character {

enum class CharacterArchetype;
enum class CharacterStat;

// The base of every actor: player, villagers, enemies. A logic object; its visible body comes and goes.
class Character : public Engine::Component {
public:
    // The effective value of a stat, with everything that changes it.
    virtual float GetCharacterStat(CharacterStat stat) const;
    // Kept within the stat's limits; listeners hear of a change.
    void SetCharacterStat(CharacterStat stat, float value);
    int MaxHealth() const;
    // The level of an ability or passive, from bought skills and from items.
    virtual int GetSkillLevel(Skills::SkillID skill, bool includeSkills = true, bool includeItems = true) const;

    // For whoever shows one stat of this character.
    void AddListenerOnCharacterStatChanged(CharacterStat stat, Engine::Handler<CharacterStat> handler);
    void RemoveListenerOnCharacterStatChanged(CharacterStat stat, const Engine::Handler<CharacterStat>& handler);
    void CharacterStatChanged(CharacterStat stat);

    // Where he stands; the area entered last is the last.
    std::vector<::World::AreaID> CurrentAreas;

private:
    std::map<CharacterStat, float> _stats;      // what differs from the usual
    std::map<CharacterStat, Engine::Event<CharacterStat>> _statListeners;

    REFLECTED
};

}
