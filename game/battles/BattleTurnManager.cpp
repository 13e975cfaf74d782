/*
 * Drives the order of turns in a fight from a single counter. Raising it starts a routine that,
 * after a short delay, tells the fight whose turn begins. EndTurn either raises it again or leaves
 * the next step to the fight.
 */
#include "game/battles/BattleTurnManager.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/core/Guarded.h"

REFLECT(Battles::BattleTurnManager, Engine::Component)
    FIELD(_isPvp)
    FIELD(_comboTurnAlwaysStartsWithPlayerInPVE)
END

namespace Battles {

using ::Core::Guarded;

// True for turns 5 and 6, 11 and 12, and so on. The first check is needed because turn 4 would
// give -1 % 6 = -1, which is also below 2.
bool BattleTurnManager::IsComboTurn(int turnNumber) {
    return turnNumber >= FirstComboTurn && (turnNumber - FirstComboTurn) % ComboTurnInterval < 2;
}

Contestant BattleTurnManager::GetTurnContestant() const {
    const bool isOdd = CurrentTurn % 2 != 0;
    const bool playerOpensCombo = _opponentActsFirst && !_isPvp && _comboTurnAlwaysStartsWithPlayerInPVE && IsComboTurn(CurrentTurn);
    // Odd turns go to First, unless the combo order is swapped: then turn 5 goes to Second and
    // turn 6 to First, who also has turn 7.
    return isOdd != playerOpensCombo ? Contestant::First : Contestant::Second;
}

Engine::Ref<::Character::Character> BattleTurnManager::GetTurnCharacter() const {
    return BattleController::Instance->GetCharacter(GetTurnContestant());
}

void BattleTurnManager::InitiateFirstTurn(bool opponentActsFirst) {
    _opponentActsFirst = opponentActsFirst;
    // IncrementTurn makes this 1, the first turn.
    CurrentTurn = 0;
    IncrementTurn(1);
}

void BattleTurnManager::IncrementTurn(int turnsToIncrement) {
    CurrentTurn += turnsToIncrement;
    StartRoutine(StartCurrentTurn());
}

Engine::Routine BattleTurnManager::StartCurrentTurn() {
    constexpr float Delay = 0.08f;
    co_await Engine::Seconds(Delay);
    const auto fight = BattleController::Instance;
    co_await Guarded(fight->OnTurnStarted(GetTurnContestant()), "OnTurnStarted", [fight] { fight->SkipTurn(); });
}

void BattleTurnManager::EndTurn() {
    const auto fight = BattleController::Instance;
    if (fight->AreBattleEndConditionsMet()) fight->EndFight();
    else if (!fight->Opponent || fight->Opponent->Health() <= 0) fight->SetupNextOpponent();
    else IncrementTurn(1);
}

}
