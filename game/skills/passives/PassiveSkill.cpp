#include "game/skills/passives/PassiveSkill.h"

#include "engine/object/Reflect.h"

REFLECT(Skills::Passives::PassiveSkill, Skills::Skill)
END

namespace Skills::Passives {

std::string PassiveSkill::GetDescription(Who, int level) const { return Description().Resolve(Tells(level)); }

Engine::Shared<PassiveSkill> PassiveSkill::GetInstance(Who character) const {
    const auto instance =
        Engine::SharedCast<PassiveSkill>(Engine::Shared<Engine::SharedObject>(Engine::Type::Of(*this).CloneShared(*this)));
    instance->InitInstance(character);
    return instance;
}

int PassiveSkill::Level() const { return _instanceCharacter->GetSkillLevel(SkillID()); }

}
