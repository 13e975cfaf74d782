#pragma once
#include "game/skills/Skill.h"

class Item;

namespace Skills::Passives::Magical {

// A piece of a set that the player finds may become one that he is still missing.
class SeekerOfSets : public Skill {
public:
    // What to give in place of this item, mostly itself.
    Engine::Shared<const ::Item> Evaluate(const Engine::Shared<const ::Item>& item) const;
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;

private:
    float _chancePerPoint = 0.03f;

    REFLECTED
};

}
