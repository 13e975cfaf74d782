/*
 * Ties a condition to one signal: Setup adds a listener, CleanUp removes it, and news that passes
 * Concerns leads to Reevaluate. The payload types are worked out from the signal's base class, so
 * a subclass names only the signal.
 */
#pragma once
#include "game/core/signals/Signals.h"
#include "game/world/scripting/Condition.h"

namespace World::ConditionalEvents {

namespace Detail {
// Needs no body, as it is used only inside decltype. Passing a pointer to a signal lets the
// compiler deduce the payload of its ASignal base.
template <class... Payload>
::Core::Signals::ASignal<Payload...> BaseOf(const ::Core::Signals::ASignal<Payload...>*);
template <class Signal>
using SignalBase = decltype(BaseOf(static_cast<const Signal*>(nullptr)));
}

// A condition whose answer changes with one signal of the game:
//
//     class AreaDiscoveredCondition : public SignalCondition<OnPlayerAreaChanged> { ... };
template <class Signal, class Base = Detail::SignalBase<Signal>>
class SignalCondition;

template <class Signal, class... Payload>
class SignalCondition<Signal, ::Core::Signals::ASignal<Payload...>> : public Condition {
public:
    void Setup(Engine::Callback<void()> reevaluate) override {
        Condition::Setup(std::move(reevaluate));
        ::Core::Signals::Signals::Get<Signal>().AddListener(Engine::Bind<&SignalCondition::OnSignal>(this));
    }
    void CleanUp() override {
        ::Core::Signals::Signals::Get<Signal>().RemoveListener(Engine::Bind<&SignalCondition::OnSignal>(this));
        // The base comes last, in reverse of Setup, so the listener is gone before the condition
        // is cleaned up.
        Condition::CleanUp();
    }

protected:
    // Whether this news may change the answer.
    virtual bool Concerns(Payload...) { return true; }

private:
    void OnSignal(Payload... payload) {
        if (Concerns(std::forward<Payload>(payload)...)) Reevaluate();
    }
};

}
