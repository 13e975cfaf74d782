#pragma once
#include "game/skills/passives/PassiveSkill.h"

class Item;

namespace Skills::Passives::Magical {

// A piece of a set that the player finds may become one that he is still missing.
class SeekerOfSets : public PassiveSkill {
public:
    // What to give in place of this item, mostly itself.
    Engine::Shared<const ::Item> Evaluate(const Engine::Shared<const ::Item>& item) const;

protected:
    Numbers Tells(int level) const override { return {Percent(_chancePerPoint, level)}; }

private:
    float _chancePerPoint = 0.03f;

    REFLECTED
};

}
