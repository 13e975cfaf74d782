#pragma once
#include "engine/object/Component.h"
#include "game/character/Character.h"

namespace Battles {

// Knows whose turn it is.
class BattleTurnManager : public Engine::Component {
public:
    virtual Engine::Ref<::Character::Character> GetTurnCharacter() const { return {}; }
    // Some turns are combos: several abilities, performed together.
    virtual bool IsComboTurn() const { return false; }

    REFLECTED
};

}
