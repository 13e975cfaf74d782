#include "game/battles/BattleController.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"

REFLECT(Battles::BattleController, Engine::Component)
END

namespace Battles {

Engine::Ref<BattleController> BattleController::Instance;

bool BattleController::IsCharacterPartOfAnyBattle(const Engine::Ref<::Character::Character>& character) {
    return IsAnyBattleActive() && (Instance->Player == character || Instance->Opponent == character);
}

Engine::Ref<::Character::Character> BattleController::GetOpponentTo(const Engine::Ref<::Character::Character>& character) const {
    if (character == Player) return Opponent;
    return character == Opponent ? Player : Engine::Ref<::Character::Character>();
}

}
