/*
 * Completes a skill after reading and answers whether the current player may learn it. OnRead
 * derives missing name, description and picture from the id; the unlock checks compare the
 * player's levels with what the skill demands.
 */
#include "game/skills/Skill.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"

#include <algorithm>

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
    AFTER_READING(OnRead)
END

namespace Skills {

std::string SkillCategoryExtensions::GetLocalizedName(SkillCategory category) {
    // The key holds the number, not the name: Magical gives SkillCategory/Name/2. Reordering the
    // pages would therefore swap their titles.
    return ::Localization::LocalizationHelper::GetLocalizedString(
        category == SkillCategory::None ? "None" : "SkillCategory/Name/" + std::to_string(static_cast<int>(category)));
}

void Skill::OnRead() {
    if (_skillID == ::Skills::SkillID::None) return;
    const std::string id = Engine::EnumName(_skillID);
    if (_localizedName.IsEmpty()) _localizedName = {"Game", "Skills/Name/" + id};
    if (_localizedDescription.IsEmpty()) _localizedDescription = {"Game", "Skills/Description/" + id};
    // The store is asked first whether a sprite lies at that path, so a skill without a picture
    // just keeps an empty icon.
    const auto isPicture = [](const Engine::AssetStore::Location& found) { return found.Type == typeid(Engine::Sprite); };
    if (const std::string picture = "skills/" + id; !_icon && std::ranges::any_of(Engine::AssetStore::Locations(picture), isPicture))
        _icon = Engine::LoadAsset<Engine::Sprite>(picture);
}

std::string Skill::GetName() const { return _localizedName.IsEmpty() ? Engine::EnumName(_skillID) : _localizedName.Get(); }

int Skill::GetLockingLevelsLeft() const {
    if (_skillID == ::Skills::SkillID::None || _lockingSkills.empty()) return 0;
    // With 5 required and levels 2 and 1 in the locking skills, 2 are left; with 4 and 3 the sum
    // overshoots to -2, which becomes 0.
    int left = _requiredLockingLevels;
    for (const ::Skills::SkillID skill : _lockingSkills) left -= ::Character::Player::Current()->GetSkillLevel(skill, true, false);
    return std::max(left, 0);
}

bool Skill::AreUnlockConditionsMet() const {
    return GetLockingLevelsLeft() == 0 &&
        (!_lockedUntilVampire || ::Character::Player::Current()->CharacterArchetype() == ::Character::CharacterArchetype::Vampire);
}

// The fallback for skills that don't override it; it ignores both fighter and level.
std::string Skill::GetDescription(Engine::Ref<::Character::Character>, int) const {
    return ::Localization::LocalizationHelper::GetLocalizedString("Skills/Description/NoDescription");
}

}
