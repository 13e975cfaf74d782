#pragma once
#include "engine/object/Reflect.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

// Skills with other numbers than designers gave them, as long as it lives: what is a matter of luck can be made certain.
class TunedSkills {
public:
    ~TunedSkills() {
        for (const auto& [number, before] : _tuned) *number = before;
    }
    void Tune(Skills::SkillID skill, const char* field, float value) {
        const auto tuned = Skills::SkillRepository::GetInstance()->GetSkill(skill);
        const auto* found = Engine::Type::Of(*tuned).FindField(field);
        ASSERT_TRUE(found) << field;
        auto* number = static_cast<float*>(const_cast<void*>(found->AddressIn(tuned.Get())));
        _tuned.emplace_back(number, *number);
        *number = value;
    }

private:
    std::vector<std::pair<float*, float>> _tuned;
};
