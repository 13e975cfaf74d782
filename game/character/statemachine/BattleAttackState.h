#pragma once
#include "engine/routine/Routine.h"
#include "game/battles/AttackAnimation.h"
#include "game/character/statemachine/CompletableState.h"
#include "game/util/AttackResult.h"

#include <functional>
#include <memory>
#include <vector>

namespace Battles::StatusEffects::BuildupStatusEffects {
class BleedBuildup;
}

namespace Character::StateMachine::Battle {

// Something else that happens in the middle of an attack: 0 is its start, 1 its end. Each happens once.
struct AttackAnimationCallback {
    float normalizedTime = 0;
    std::function<void()> callback;
    bool hasBeenCalled = false;
};

class BattleAttackStateData : public StateData {
public:
    Engine::Ref<::Character::Character> source, target;
    ::Util::AttackResult attackResult;  // decided before anybody sees it
    ::Battles::AttackAnimation animation{};
    std::shared_ptr<std::vector<AttackAnimationCallback>> callbacks;
    // In place of what usually happens.
    std::function<void()> overrideOnDodgeOrBlock, overrideOnAttack;

    bool IsValid() const override { return source && target; }
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<BattleAttackStateData> SetData(Engine::Ref<::Character::Character> from, Engine::Ref<::Character::Character> at,
        ::Util::AttackResult result, ::Battles::AttackAnimation movement,
        std::shared_ptr<std::vector<AttackAnimationCallback>> moments = {}, std::function<void()> onDodgeOrBlock = {},
        std::function<void()> onAttack = {});

    REFLECTED
};

// Strikes. The target dodges and is hit when the movement says so. After a bursting wound the game holds its breath.
class BattleAttackState : public CompletableState<BattleAttackStateData> {
public:
    void Enter() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Routine Update();
    void PerformDodgeOrBlock();
    void PerformAttack();
    void OnBleedProc(Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BleedBuildup> bleed);

    Engine::RoutineHandle _updateRoutine;
    int _stateHash = 0, _enteredFrame = 0;
    float _dodgeNormalizedTime = 0, _hitNormalizedTime = 0, _finishedNormalizedTime = 0;
    bool _performedAttack = false, _performedDodge = false, _triggeredBleed = false;

    REFLECTED
};

}
