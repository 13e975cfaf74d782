#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

#include <vector>

namespace Character {
class Character;
}
namespace Skills::Abilities {
class Ability;
}

namespace Skills::Npc {

namespace Abilities {
class NpcAbilityData;
}
namespace Conditions {
class BattleCondition;
}

// One thing that an enemy may do in his turn: what, how likely, how often in a fight, and under which conditions.
class ConditionalNpcAbility : public Engine::SharedObject {
public:
    ConditionalNpcAbility() = default;
    ConditionalNpcAbility(Engine::Shared<Abilities::NpcAbilityData> abilityData, int probability, int maxUses)
        : _abilityData(std::move(abilityData)), _probability(probability), _maxUses(maxUses) {}

    const Engine::Shared<Abilities::NpcAbilityData>& AbilityData() const { return _abilityData; }
    int Probability() const { return _probability; }  // its weight among the others

    // Before each fight: his, and unused.
    void Setup(Engine::Ref<::Character::Character> owner);
    bool CanUse() const;
    // Against his present opponent.
    Engine::Shared<::Skills::Abilities::Ability> GetAbilityInstance() const;
    void IncreaseUsageCount() { ++_timesUsed; }
    // With a count of its own; what it does is shared.
    Engine::Shared<ConditionalNpcAbility> Clone() const { return Engine::MakeShared<ConditionalNpcAbility>(*this); }

private:
    Engine::Shared<Abilities::NpcAbilityData> _abilityData;
    int _probability = 1, _maxUses = 1, _timesUsed = 0;  // 0 uses: as many as he likes
    std::vector<Engine::Shared<Conditions::BattleCondition>> _conditions;
    Engine::Ref<::Character::Character> _owner;

    REFLECTED
};

}
