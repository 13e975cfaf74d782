#include "game/battles/BattleTurnManager.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"

REFLECT(Battles::BattleTurnManager, Engine::Component)
    FIELD(_isPvp)
    FIELD(_comboTurnAlwaysStartsWithPlayerInPVE)
END

namespace Battles {

bool BattleTurnManager::IsComboTurn(int turnNumber) {
    return turnNumber >= FirstComboTurn && (turnNumber - FirstComboTurn) % ComboTurnInterval < 2;
}

Contestant BattleTurnManager::GetTurnContestant() const {
    const bool isOdd = CurrentTurn % 2 != 0;
    const bool playerOpensCombo = _opponentActsFirst && !_isPvp && _comboTurnAlwaysStartsWithPlayerInPVE && IsComboTurn();
    return isOdd != playerOpensCombo ? Contestant::First : Contestant::Second;
}

Engine::Ref<::Character::Character> BattleTurnManager::GetTurnCharacter() const {
    return BattleController::Instance->GetCharacter(GetTurnContestant());
}

}
