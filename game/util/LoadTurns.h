#pragma once
#include "engine/routine/Routine.h"

#include <memory>

namespace Util {

// For whoever shows one thing at a time that takes a while to load: one load runs, and of all that are asked for meanwhile only
// the newest comes next.
//
//     const auto turn = co_await _loads.Take();
//     if (!turn) co_return;                 // somebody came later, or all were called off
//     ...                                   // the turn ends with this variable, however the load ends
class LoadTurns {
public:
    using Turn = std::shared_ptr<const int>;
    class TurnWait;

    TurnWait Take() const;
    // Whoever waits gets no turn any more.
    void CallOff() { ++_state->Newest; }
    bool IsLoading() const { return !_state->Running.expired(); }

private:
    struct State {
        std::weak_ptr<const int> Running;
        int Newest = 0;
    };
    std::shared_ptr<State> _state = std::make_shared<State>();
};

class LoadTurns::TurnWait final : public Engine::WaitCondition {
public:
    explicit TurnWait(std::shared_ptr<State> state) : _state(std::move(state)), _number(++_state->Newest) {}
    bool IsOver() override { return _state->Running.expired(); }
    Turn Result() const;

private:
    std::shared_ptr<State> _state;
    int _number;
};

inline LoadTurns::TurnWait LoadTurns::Take() const { return TurnWait(_state); }

}
