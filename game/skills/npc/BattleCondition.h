#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

namespace Character {
class Character;
}

namespace Skills::Npc::Conditions {

// A question that an enemy asks of himself or of his opponent before he uses something. The kinds stand in BattleConditions.cpp.
class BattleCondition : public Engine::SharedObject {
public:
    using Who = Engine::Ref<::Character::Character>;
    virtual bool Evaluate(const Who& self, const Who& opponent) const = 0;

    REFLECTED
};

}
