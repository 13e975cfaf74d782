#pragma once
#include "game/core/signals/Signals.h"

#include <utility>

namespace Core::Signals {

// Hears a signal as long as it lives, for what holds during one roll only.
template <class Signal, class Listener>
class ListeningScope {
public:
    explicit ListeningScope(Listener listener) : _listener(std::move(listener)) { Signals::Get<Signal>().AddListener(_listener); }
    ~ListeningScope() { Signals::Get<Signal>().RemoveListener(_listener); }
    ListeningScope(const ListeningScope&) = delete;
    ListeningScope& operator=(const ListeningScope&) = delete;

private:
    Listener _listener;
};

//     const auto bites = ListenFor<OnModifyCriticalHitChance>(Engine::Bind<&Bats::OnModifyCriticalHitChance>(this));
template <class Signal, class Listener>
[[nodiscard]] ListeningScope<Signal, Listener> ListenFor(Listener listener) {
    return ListeningScope<Signal, Listener>(std::move(listener));
}

}
