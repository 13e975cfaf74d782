#include "game/battles/BattleController.h"
#include "game/items/PersistentItem.h"
#include "game/util/AttackResult.h"

namespace Battles {

void BattleController::PerformAbilities(std::vector<Ability>) {}
void BattleController::ConsumeConsumable(Fighter, Engine::Shared<PersistentItem>) {}
void BattleController::PerformRegularWeaponAttack(Fighter, Fighter, ::HeldInHand, int, bool) {}
void BattleController::PerformPlayerAttackWithHand(::HeldInHand, int) {}
BattleController::Ability BattleController::GetRegularWeaponAttackInstance(Fighter, Fighter, ::HeldInHand, int, int, bool) const {
    return {};
}
void BattleController::PerformAttackFromAttackResult(Fighter, Fighter, const ::Util::AttackResult&) {}
void BattleController::PerformDodgeOrBlockFromAttackResult(Fighter, Fighter, const ::Util::AttackResult&) {}
void BattleController::PerformHandHeldBuildupFromAttackResult(Fighter, Fighter, const ::Util::AttackResult&) {}

}
