#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "game/battles/BattlePhase.h"

namespace Character {
class Character;
}

namespace Battles {

// Counts the turns of a fight, and knows whose turn it is. Each sixth turn or so is a combo: first one, then the other
// performs several abilities at once.
class BattleTurnManager : public Engine::Component {
public:
    static constexpr int FirstComboTurn = 5, ComboTurnInterval = 6;

    int CurrentTurn = 0;  // 1 is the first
    int CurrentRound() const { return (CurrentTurn + 1) / 2; }
    virtual bool IsComboTurn() const { return IsComboTurn(CurrentTurn); }
    static bool IsComboTurn(int turnNumber);
    bool WasPreviousTurnComboTurn() const { return IsComboTurn(CurrentTurn - 1); }
    Contestant GetTurnContestant() const;
    virtual Engine::Ref<::Character::Character> GetTurnCharacter() const;

    void InitiateFirstTurn(bool opponentActsFirst);
    void IncrementTurn(int turnsToIncrement);
    // The fight ends, the next opponent steps in, or the next turn begins.
    void EndTurn();

private:
    Engine::Routine StartCurrentTurn();

    bool _isPvp = false;
    bool _comboTurnAlwaysStartsWithPlayerInPVE = false;
    bool _opponentActsFirst = false;

    REFLECTED
};

}
