#pragma once
#include "game/skills/Skill.h"

namespace Skills::Passives {

// Merchants ask less of whoever knows how to talk.
class Negotiator : public Skill {
public:
    float ShopDiscountPerPoint() const { return _shopDiscountPerPoint; }  // a share of the price
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;

private:
    float _shopDiscountPerPoint = 0.02f;

    REFLECTED
};

}
