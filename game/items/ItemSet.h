/*
 * Describes an item set and the bonuses it grants as more of its pieces are worn. ItemSetBonus
 * carries the number of pieces and leaves text and icon to its two subclasses, one for character
 * stats and one for skill levels. ItemSet owns the list and is told the count of worn pieces by
 * the caller; it does not count them itself.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"
#include "game/character/CharacterStatModification.h"

#include <string>
#include <vector>

namespace Engine {
class Sprite;
}
namespace Skills {
// An enum class declared without its values still has int as its underlying type, so SkillId can
// be held by value below.
enum class SkillID;
}

// What wearing several pieces of a set gives.
class ItemSetBonus : public Engine::SharedObject {
public:
    // Reached when the count is equal or higher; 1 means from the first piece on.
    int Requirement = 1;  // pieces needed

    virtual std::string GetLocalizedDescription() const = 0;
    virtual Engine::Asset<Engine::Sprite> GetIcon() const = 0;
};

class ItemSetItemBonus : public ItemSetBonus {
public:
    ::Character::CharacterStatModification Bonus;
    Engine::Asset<Engine::Sprite> Icon;

    std::string GetLocalizedDescription() const override;
    Engine::Asset<Engine::Sprite> GetIcon() const override { return Icon; }
};

class ItemSetSkillBonus : public ItemSetBonus {
public:
    ::Skills::SkillID SkillId{};
    // Serves both as the levels added to the skill and as the level its description is written
    // for.
    int SkillLevel = 1;

    std::string GetLocalizedDescription() const override;
    Engine::Asset<Engine::Sprite> GetIcon() const override;
};

// A family of items that are stronger together.
class ItemSet : public Engine::AssetObject {
public:
    // The internal name, the same in each language. ItemFilter matches against it; use GetName for
    // display.
    const std::string& SetName() const { return _name; }
    const Engine::LocalizedString& NameLocalizedString() const { return _nameLocalizedString; }
    const Engine::LocalizedString& ItemTypeLocalizedString() const { return _itemTypeLocalizedString; }
    const std::vector<Engine::Shared<ItemSetBonus>>& Bonuses() const { return _bonuses; }

    std::string GetName() const;  // in the player's language
    // What so many worn pieces add to a stat, and to skill levels.
    void AddItemBonusesForCharacterStat(
        int count, ::Character::CharacterStat stat, std::vector<::Character::CharacterStatModification>& modifications) const;
    void AddSkillBonuses(int count, Engine::OrderedMap<::Skills::SkillID, int>& skillLevels) const;

private:
    std::string _name;
    Engine::LocalizedString _nameLocalizedString, _itemTypeLocalizedString;
    // Held by pointer to the base class, since the entries are of different kinds.
    std::vector<Engine::Shared<ItemSetBonus>> _bonuses;

    REFLECTED
};
