#pragma once
#include "engine/object/Shared.h"

namespace Character {
class Character;
}
namespace Skills::Abilities {
class Ability;
}

namespace Skills::Npc {

namespace Abilities {

// To be built: what an enemy can do, with his own numbers.
struct NpcAbilityData : Engine::SharedObject {
    virtual int GetCalculatedFocusCost(Engine::Ref<::Character::Character> /*character*/) const { return 0; }
};

}

// To be built: one thing that an enemy may do in his turn, how likely it is, and under which conditions.
class ConditionalNpcAbility : public Engine::SharedObject {
public:
    int Probability = 0;  // its weight among the others
    Engine::Shared<Abilities::NpcAbilityData> AbilityData;

    virtual bool CanUse() const { return false; }
    // Against his present opponent.
    virtual Engine::Shared<::Skills::Abilities::Ability> GetAbilityInstance() const { return {}; }
    virtual void IncreaseUsageCount() {}
    // Before each fight: his, and unused.
    virtual void Setup(Engine::Ref<::Character::Character> /*owner*/) {}
    // With a count of its own.
    Engine::Shared<ConditionalNpcAbility> Clone() const { return Engine::MakeShared<ConditionalNpcAbility>(*this); }

    REFLECTED
};

}
