#include "game/battles/BattleController.h"

namespace Battles {

void BattleController::StartEnemyFight(Engine::Ref<::Character::Enemy>) {}
void BattleController::GetOpponentsToQueueForEnemyFight(Engine::Ref<::Character::Enemy>, std::vector<QueuedOpponent>&) const {}
void BattleController::StartFight(Engine::Ref<::Character::Player>, Fighter) {}
void BattleController::QueueOpponent(QueuedOpponent) {}

}
