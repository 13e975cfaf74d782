#pragma once
#include "engine/object/Asset.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Reflected.h"

#include <typeinfo>
#include <vector>

namespace Skills::Passives {
class CharacterStatPassiveSkill;
}

namespace Skills {

class Skill;
enum class SkillID;

// All abilities and passives of the game.
class SkillRepository : public Engine::AssetObject {
public:
    // The one of the world; none outside it.
    static Engine::Asset<SkillRepository> GetInstance();

    const std::vector<Engine::Asset<Skill>>& Skills() const { return _skills; }
    // None for an unknown id.
    Engine::Asset<Skill> GetSkill(SkillID skill) const;
    // None for a skill that changes no stat by itself. Whoever gathers a stat asks about each skill that somebody has.
    const Passives::CharacterStatPassiveSkill* GetStatPassive(SkillID skill) const;
    // Those that wait for levels of this one, in the repository's order.
    std::vector<Engine::Asset<Skill>> GetSkillsLockedBy(SkillID skill) const;
    // For reading a skill's own numbers: raises an error when there is none of that id and class.
    template <class T>
    Engine::Asset<T> GetSkill(SkillID skill) const {
        const Engine::Asset<T> found(std::dynamic_pointer_cast<const T>(GetSkill(skill).Pointer()));
        if (!found) ThrowNotA(typeid(T), skill);
        return found;
    }

    // What every new character can do, with its level.
    Engine::OrderedMap<SkillID, int> DefaultUnlockedSkills;
    int DefaultUnlockedSkillPoints() const;

private:
    [[noreturn]] static void ThrowNotA(const std::type_info& type, SkillID skill);
    void OnRead();

    std::vector<Engine::Asset<Skill>> _skills;
    Engine::OrderedMap<SkillID, std::size_t> _places;  // in _skills; every blow asks for dozens of them
    Engine::OrderedMap<SkillID, const Passives::CharacterStatPassiveSkill*> _statPassives;

    REFLECTED
};

}
