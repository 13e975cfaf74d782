/*
 * Gives passives their description and keeps the character's own copies of those that need one.
 * SetInstances first adds missing copies, then drops those whose skill has no level left. Level
 * reads _instanceCharacter, so it is meant for such copies.
 */
#include "game/skills/passives/PassiveSkill.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/skills/SkillRepository.h"

REFLECT(Skills::Passives::PassiveSkill, Skills::Skill)
END

namespace Skills::Passives {

std::string PassiveSkill::GetDescription(Who, int level) const { return Description().Resolve(Tells(level)); }

Engine::Shared<PassiveSkill> PassiveSkill::GetInstance(Who character) const {
    // Cloned by its runtime type, so the copy keeps the subclass and its fields.
    const auto instance =
        Engine::SharedCast<PassiveSkill>(Engine::Shared<Engine::SharedObject>(Engine::Type::Of(*this).CloneShared(*this)));
    instance->InitInstance(character);
    return instance;
}

void PassiveSkill::SetInstances(Who character, const std::vector<::Skills::SkillID>& skills) {
    auto& instances = character->PassiveSkillInstances;
    const auto known = SkillRepository::GetInstance();
    for (const auto skill : skills) {
        const auto* passive = known ? dynamic_cast<const PassiveSkill*>(known->GetSkill(skill).Get()) : nullptr;
        if (passive && passive->NeedsInstance() && !instances.contains(skill)) instances[skill] = passive->GetInstance(character);
    }
    for (auto instance = instances.begin(); instance != instances.end();) {
        if (character->GetSkillLevel(instance->first) > 0) {
            ++instance;
            continue;
        }
        // Keeps the instance alive past the erase, so CleanUpInstance runs when the map no longer
        // holds it.
        const auto forgotten = instance->second;
        instance = instances.erase(instance);
        forgotten->CleanUpInstance();
    }
}

int PassiveSkill::Level() const { return _instanceCharacter->GetSkillLevel(SkillID()); }

}
