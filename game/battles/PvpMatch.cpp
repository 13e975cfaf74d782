#include "game/backend/ActiveMatchMessage.h"
#include "game/battles/BattleController.h"

namespace Battles {

void BattleController::StartPvpFight(Engine::Shared<::Backend::ActiveMatchMessage>) {}
void BattleController::QueueActiveMatchMessage(Engine::Shared<::Backend::ActiveMatchMessage>) {}
void BattleController::TakeTurnInActivePvpMatch(const std::vector<std::string>&) {}
void BattleController::ForfeitActivePvpMatch() {}
Engine::Routine BattleController::ShowVersusGraphic() { co_return; }
Engine::Routine BattleController::DecideDuelTurn(Fighter, bool) { co_return; }
Engine::Routine BattleController::EndPVPFightRoutine() { co_return; }

}
