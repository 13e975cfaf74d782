#pragma once
#include "engine/object/Event.h"
#include "engine/routine/Routine.h"
#include "game/character/statemachine/State.h"

namespace Character::StateMachine {

// Waits until a state has completed or was left: co_await state->YieldInstruction().
template <class T>
class WaitForCompletableState final : public Engine::WaitCondition {
public:
    explicit WaitForCompletableState(Engine::Shared<T> state) : _state(std::move(state)) {}
    bool IsOver() override { return _state->HasCompleted; }

private:
    Engine::Shared<T> _state;
};

// A state that ends by itself: a walk to a place, a blow. Whoever starts it may wait for its end, or listen; without a listener
// the character goes back to what he did before. Listeners hold for one run.
template <class T>
class CompletableState : public DataState<T> {
public:
    Engine::Event<Engine::Shared<State>> onStateCompleted, onStateAborted;
    bool HasCompleted = false;

    WaitForCompletableState<CompletableState> YieldInstruction() {
        return WaitForCompletableState<CompletableState>(Engine::SharedFromThis(this));
    }
    virtual void OnComplete() {
        HasCompleted = true;
        if (onStateCompleted.IsEmpty()) this->ReturnToPreviousState();
        else onStateCompleted.Invoke(Engine::SharedFromThis(this));
    }

    // Derived classes call these first and last.
    void Enter() override { HasCompleted = false; }
    void Exit() override {
        // All is over before anybody hears of it: he may start the next run, with listeners of its own.
        const bool wasAborted = !std::exchange(HasCompleted, true);
        const auto aborted = std::exchange(onStateAborted, {});
        onStateCompleted.Clear();
        if (wasAborted) aborted.Invoke(Engine::SharedFromThis(this));
    }
};

}
