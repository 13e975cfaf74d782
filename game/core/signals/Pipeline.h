#pragma once
#include "engine/object/Pooled.h"
#include "game/core/signals/Signals.h"
#include "game/util/PriorityDelegate.h"

#include <algorithm>
#include <vector>

namespace Core::Signals {

// What a collecting signal hands to its listeners: call it once for every step they want to add.
template <class Step>
class Collector {
public:
    explicit Collector(std::vector<Step>& steps) : _steps(&steps) {}
    void operator()(Step step) const { _steps->push_back(std::move(step)); }

private:
    std::vector<Step>* _steps;
};

// The signal that collects the steps of one pipeline. Other payload values come before the collector.
template <class Function, class... Payload>
class ACollectingSignal : public ASignal<Payload..., Collector<Util::PriorityDelegate<Function>>> {
public:
    using Step = Util::PriorityDelegate<Function>;
};

// Asks the listeners of a collecting signal for their steps and folds a value through them, lowest priority first; equal
// priorities keep the order of registration, since both players of a duel must compute the same. `apply(step, current)`
// calls the step's function with the pipeline's fixed arguments.
template <class Signal, class Value, class Apply, class... Payload>
Value RunPipeline(Value value, Apply apply, Payload... payload) {
    // A step may run the same pipeline again: that one takes its own list.
    const Engine::PooledList<typename Signal::Step> list;
    auto& steps = *list;
    Signals::Get<Signal>().Dispatch(std::move(payload)..., Collector<typename Signal::Step>(steps));
    // Few steps, mostly in order: an insertion sort is stable and allocates nothing.
    for (std::size_t i = 1; i < steps.size(); ++i)
        for (std::size_t k = i; k > 0 && steps[k] < steps[k - 1]; --k) std::swap(steps[k], steps[k - 1]);
    for (const auto& step : steps) value = apply(step.Delegate, value);
    return value;
}

}
