#pragma once
#include "game/skills/Skill.h"

namespace Skills::Passives::Tactical {

// Enemies notice him only when he comes closer.
class Stealthy : public Skill {
public:
    float _decreasePercentPerPoint = 0.05f;

    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Description().Get(_decreasePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

}
