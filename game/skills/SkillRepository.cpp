#include "game/skills/SkillRepository.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"

REFLECT(Skills::SkillRepository, Engine::AssetObject)
    FIELD(_skills)
    FIELD(DefaultUnlockedSkills)
END

namespace Skills {

Engine::Asset<SkillRepository> SkillRepository::GetInstance() {
    return Services::Instance ? Services::Instance->SkillRepository() : Engine::Asset<SkillRepository>();
}

Engine::Asset<Skill> SkillRepository::GetSkill(SkillID skill) const {
    for (const auto& each : _skills)
        if (each->SkillID() == skill) return each;
    return {};
}

void SkillRepository::ThrowNotA(const std::type_info& type, SkillID skill) {
    throw Engine::ArgumentError(
        "Used GetSkill on a non-" + Engine::Type::Find(std::type_index(type))->ShortName() + " skill: " + Engine::EnumName(skill));
}

int SkillRepository::DefaultUnlockedSkillPoints() const {
    int points = 0;
    for (const auto& [skill, level] : DefaultUnlockedSkills) points += level;
    return points;
}

}
