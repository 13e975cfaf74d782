/*
 * Moves a marker to one of three places at the start of a turn, following the turn manager's round
 * number in a cycle of three.
 */
#include "game/battles/BattleTurnIndicator.h"

#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/core/signals/BattleSignals.h"

REFLECT(Battles::UI::BattleTurnIndicator, Engine::Component)
    FIELD(_roundOne)
    FIELD(_roundTwo)
    FIELD(_comboRoundNormal)
    FIELD(_indicator)
    FIELD(_moveDuration)
    FIELD(_moveEase)
END

namespace Battles::UI {

using ::Core::Signals::Signals;

void BattleTurnIndicator::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(Engine::Bind<&BattleTurnIndicator::OnBattlePhaseChanged>(this));
}

void BattleTurnIndicator::OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
    // Signals from a fight other than the current one are ignored.
    if (phase == BattlePhase::TurnStart && fight == BattleController::Instance)
        UpdateIndicator(fight->TurnManager()->CurrentRound(), false);
}

void BattleTurnIndicator::UpdateIndicator(int round, bool instant) {
    // Rounds 1, 2 and 3 give the first, second and combo place, and round 4 the first again. Round
    // 3 covers turns 5 and 6, the first combo turns.
    const auto target = round % 3 == 1 ? _roundOne : round % 3 == 2 ? _roundTwo : _comboRoundNormal;
    Engine::Tween::KillAll(_indicator.Get());
    if (instant) _indicator->SetLocalPosition(target->LocalPosition());
    else Engine::MoveLocalTo(*_indicator, target->LocalPosition(), _moveDuration).SetEase(_moveEase);
}

}
