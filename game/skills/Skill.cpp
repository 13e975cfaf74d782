#include "game/skills/Skill.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"

REFLECT(Skills::Skill, Engine::AssetObject)
    FIELD(_skillID)
    FIELD(_skillCategory)
    FIELD(_localizedName)
    FIELD(_localizedDescription)
    FIELD(_icon)
    FIELD(_maxLevel)
    FIELD(_lockingSkills)
    FIELD(_requiredLockingLevels)
    FIELD(_lockedUntilVampire)
END

namespace Skills {

std::string Skill::GetName() const { return _localizedName.IsEmpty() ? Engine::EnumName(_skillID) : _localizedName.Get(); }

std::string Skill::GetDescription(Engine::Ref<::Character::Character>, int) const {
    return ::Localization::LocalizationHelper::GetLocalizedString("Skills/Description/NoDescription");
}

}
