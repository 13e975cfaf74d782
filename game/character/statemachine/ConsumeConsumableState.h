#pragma once
#include "engine/routine/Routine.h"
#include "game/character/statemachine/CompletableState.h"

class PersistentItem;

namespace Character::StateMachine {

class ConsumeConsumableStateData : public StateData {
public:
    Engine::Shared<PersistentItem> consumable;

    bool IsValid() const override;
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<ConsumeConsumableStateData> SetData(Engine::Shared<PersistentItem> item);

    REFLECTED
};

// Eats or drinks. In the middle of the movement the thing does its work; who is disturbed before that has it all the same.
class ConsumeConsumableState : public CompletableState<ConsumeConsumableStateData> {
public:
    // Over when he has swallowed it. Who has no hands to show it has it at once.
    static Engine::Routine Consume(Engine::Ref<::Character::Character> character, Engine::Shared<PersistentItem> item);

    bool IsValid() const override;
    void Enter() override;
    void Exit() override;

private:
    void PerformConsume();

    int _run = 0;  // an interrupted movement must not end the next one
    bool _hasConsumed = false;

    REFLECTED
};

}
