#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "game/skills/npc/BattleConditionTarget.h"

#include <utility>

namespace Character {
class Character;
}

namespace Skills::Npc::Abilities::ValueSources {

// How much damage or healing designers want: from and to, both included.
class ValueSource : public Engine::SharedObject {
public:
    using Who = Engine::Ref<::Character::Character>;
    virtual std::pair<int, int> GetValueRange(const Who& self, const Who& opponent) const = 0;

    REFLECTED
};

class ConstantRangeValue : public ValueSource {
public:
    std::pair<int, int> GetValueRange(const Who&, const Who&) const override { return {_min, _max}; }

private:
    int _min = 0, _max = 0;

    REFLECTED
};

// So much of somebody's full health, in percent.
class PercentOfMaxHealth : public ValueSource {
public:
    std::pair<int, int> GetValueRange(const Who& self, const Who& opponent) const override;

private:
    Conditions::BattleConditionTarget _target{};
    float _minPercentage = 0, _maxPercentage = 0;

    REFLECTED
};

}
