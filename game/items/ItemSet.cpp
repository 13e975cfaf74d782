/*
 * Works out what a set's bonuses give for a number of worn pieces, and how they are described to
 * the player. The set keeps both kinds of bonus in a single list, and each of the two adding
 * methods casts every entry to the kind it handles and passes over the rest. Skill bonuses hold
 * just an id and a level; their name, text and icon are looked up through TemplateOf when asked
 * for.
 */
#include "game/items/ItemSet.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"

REFLECT(ItemSetBonus, Engine::SharedObject)
    FIELD(Requirement)
END
REFLECT(ItemSetItemBonus, ItemSetBonus)
    FIELD(Bonus)
    FIELD(Icon)
END
REFLECT(ItemSetSkillBonus, ItemSetBonus)
    FIELD(SkillId)
    FIELD(SkillLevel)
END
REFLECT(ItemSet, Engine::AssetObject)
    FIELD(_name)
    FIELD(_nameLocalizedString)
    FIELD(_itemTypeLocalizedString)
    FIELD(_bonuses)
END

std::string ItemSetItemBonus::GetLocalizedDescription() const {
    return Bonus.GetValueString(true) + " " + ::Character::CharacterStatExtensions::GetLocalizedName(Bonus.CharacterStat);
}

// Gives an empty asset when there is no skill repository, so both callers test the result before
// using it.
static Engine::Asset<::Skills::Skill> TemplateOf(::Skills::SkillID id) {
    const auto skills = ::Skills::SkillRepository::GetInstance();
    return skills ? skills->GetSkill(id) : Engine::Asset<::Skills::Skill>();
}

// A skill without a template shows the name of its id.
std::string ItemSetSkillBonus::GetLocalizedDescription() const {
    const auto skill = TemplateOf(SkillId);
    if (!skill) return "<b>" + Engine::EnumName(SkillId) + "</b>";
    return "<b>" + skill->GetName() + "</b>\n" + skill->GetDescription(::Character::Player::Current(), SkillLevel);
}

Engine::Asset<Engine::Sprite> ItemSetSkillBonus::GetIcon() const {
    const auto skill = TemplateOf(SkillId);
    return skill ? skill->Icon() : Engine::Asset<Engine::Sprite>();
}

// Falls back to the internal name when no localized one is set.
std::string ItemSet::GetName() const { return _nameLocalizedString.IsEmpty() ? _name : _nameLocalizedString.Get(); }

void ItemSet::AddItemBonusesForCharacterStat(
    int count, ::Character::CharacterStat stat, std::vector<::Character::CharacterStatModification>& modifications) const {
    for (const auto& bonus : _bonuses) {
        const auto itemBonus = Engine::SharedCast<ItemSetItemBonus>(bonus);
        // Bonuses add up instead of replacing each other: with four pieces worn, those requiring 2
        // and 4 both count.
        if (itemBonus && itemBonus->Requirement <= count && itemBonus->Bonus.CharacterStat == stat)
            modifications.push_back(itemBonus->Bonus);
    }
}

void ItemSet::AddSkillBonuses(int count, Engine::OrderedMap<::Skills::SkillID, int>& skillLevels) const {
    for (const auto& bonus : _bonuses) {
        const auto skillBonus = Engine::SharedCast<ItemSetSkillBonus>(bonus);
        // Levels are added to what the map already holds. Two entries for one skill, +1 at 2
        // pieces and +2 at 4, give +3 with four worn.
        if (skillBonus && skillBonus->Requirement <= count) skillLevels[skillBonus->SkillId] += skillBonus->SkillLevel;
    }
}
