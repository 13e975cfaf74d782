#include "game/skills/SkillRepository.h"

#include "engine/object/Reflect.h"
#include "game/skills/SkillID.h"

REFLECT(Skills::SkillRepository, Engine::AssetObject)
    FIELD(DefaultUnlockedSkills)
END

namespace Skills {

int SkillRepository::DefaultUnlockedSkillPoints() const {
    int points = 0;
    for (const auto& [skill, level] : DefaultUnlockedSkills) points += level;
    return points;
}

}
