/*
 * Finds skills by id. OnRead builds two indexes over the list once it is read, and the lookups
 * rely on them, while questions about locking walk the whole list.
 */
#include "game/skills/SkillRepository.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/CharacterStatPassiveSkill.h"

#include <algorithm>

REFLECT(Skills::SkillRepository, Engine::AssetObject)
    FIELD(_skills)
    FIELD(DefaultUnlockedSkills)
    AFTER_READING(OnRead)
END

namespace Skills {

Engine::Asset<SkillRepository> SkillRepository::GetInstance() {
    return Services::Instance ? Services::Instance->SkillRepository() : Engine::Asset<SkillRepository>();
}

// An unknown id gives an empty asset; the templated GetSkill builds on this and turns that into an
// error.
Engine::Asset<Skill> SkillRepository::GetSkill(SkillID skill) const {
    const std::size_t* place = _places.Find(skill);
    return place ? _skills[*place] : Engine::Asset<Skill>();
}

void SkillRepository::OnRead() {
    // The first skill with an id wins: a later one with the same id stays in the list but enters
    // neither index. The indexes hold positions and plain pointers, so _skills mustn't change
    // afterwards.
    for (std::size_t place = 0; place < _skills.size(); ++place)
        if (_places.TryAdd(_skills[place]->SkillID(), place))
            if (const auto* passive = dynamic_cast<const Passives::CharacterStatPassiveSkill*>(_skills[place].Get()))
                _statPassives[passive->SkillID()] = passive;
}

const Passives::CharacterStatPassiveSkill* SkillRepository::GetStatPassive(SkillID skill) const { return _statPassives.Get(skill); }

std::vector<Engine::Asset<Skill>> SkillRepository::GetSkillsLockedBy(SkillID skill) const {
    std::vector<Engine::Asset<Skill>> locked;
    std::ranges::copy_if(_skills, std::back_inserter(locked),
        [skill](const auto& each) { return std::ranges::find(each->LockingSkills(), skill) != each->LockingSkills().end(); });
    return locked;
}

// Reached for a skill of another class and for an unknown id alike.
void SkillRepository::ThrowNotA(const std::type_info& type, SkillID skill) {
    throw Engine::ArgumentError(
        "Used GetSkill on a non-" + Engine::Type::Find(std::type_index(type))->ShortName() + " skill: " + Engine::EnumName(skill));
}

int SkillRepository::DefaultUnlockedSkillPoints() const {
    int points = 0;
    // Sums levels, not skills: levels 1, 1 and 2 make 4 points.
    for (const auto& [skill, level] : DefaultUnlockedSkills) points += level;
    return points;
}

}
