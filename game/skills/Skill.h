#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"

#include <string>
#include <vector>

namespace Character {
class Character;
}
namespace Engine {
class Sprite;
}

namespace Skills {

enum class SkillCategory;
enum class SkillID;

// The template of an ability or passive. Nobody changes it; a character only has a level in it. Name, description and picture that its
// file doesn't mention follow from its id.
class Skill : public Engine::AssetObject {
public:
    ::Skills::SkillID SkillID() const { return _skillID; }
    ::Skills::SkillCategory SkillCategory() const { return _skillCategory; }
    std::string GetName() const;  // in the player's language, or that of its id
    const Engine::Asset<Engine::Sprite>& Icon() const { return _icon; }
    int MaxLevel() const { return _maxLevel; }
    // The skills whose levels, summed up, unlock this one, and how many they must be.
    const std::vector<::Skills::SkillID>& LockingSkills() const { return _lockingSkills; }
    int RequiredLockingLevels() const { return _requiredLockingLevels; }
    bool LockedUntilVampire() const { return _lockedUntilVampire; }
    // Whether the player may put points into it. What his gear gives him unlocks nothing.
    bool AreUnlockConditionsMet() const;
    int GetLockingLevelsLeft() const;

    // Whether the player finds it among his effects.
    virtual bool ShowInEffects() const { return false; }
    virtual std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const;

protected:
    const Engine::LocalizedString& Description() const { return _localizedDescription; }

private:
    void OnRead();

    ::Skills::SkillID _skillID{};
    ::Skills::SkillCategory _skillCategory{};
    Engine::LocalizedString _localizedName, _localizedDescription;
    Engine::Asset<Engine::Sprite> _icon;
    int _maxLevel = 1;
    std::vector<::Skills::SkillID> _lockingSkills;
    int _requiredLockingLevels = 0;
    bool _lockedUntilVampire = false;

    REFLECTED
};

}
