#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

#include <optional>

namespace World::ConditionalEvents {

// Something that designers can ask of the game: a quest's state, a level, the time of a visit. Whoever holds one and wants to hear of
// changes sets it up with a callback; the callback says no more than that the answer may be another now.
class Condition : public Engine::SharedObject {
public:
    bool IsConditionMet();

    // Kinds first do their own part: begin or stop to listen to whatever may change their answer.
    virtual void Setup(Engine::Callback<void()> reevaluate) { _reevaluateCallback = std::move(reevaluate); }
    virtual void CleanUp() { _reevaluateCallback = {}; }

protected:
    // Before designers' "not".
    virtual bool IsConditionMetInternal() { return false; }
    void Reevaluate() { _reevaluateCallback(); }
    // These two with the "not": the answer now, without remembering it, and the one that the holder got last.
    bool Peek() { return IsConditionMetInternal() != _invertCondition; }
    const std::optional<bool>& LastEvaluation() const { return _lastEvaluation; }

private:
    bool _invertCondition = false;
    Engine::Callback<void()> _reevaluateCallback;
    std::optional<bool> _lastEvaluation;

    REFLECTED
};

}
