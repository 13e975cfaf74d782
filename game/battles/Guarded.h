#pragma once
#include "engine/object/Guard.h"
#include "engine/routine/Routine.h"
#include "game/core/signals/Signals.h"

#include <functional>
#include <string>
#include <utility>

// Many things take part in a fight: effects, passives, abilities, rules of single fights. When one of them fails, that is reported, and
// the fight goes on.
namespace Battles {

// `instead` takes the place of what failed.
Engine::Routine Guarded(Engine::Routine routine, std::string where, std::function<void()> instead = {});

// One of several steps that all have to be done.
template <class Step>
void TryTo(const char* what, Step&& step) {
    Engine::Guard(std::forward<Step>(step), [what] { return what; });
}

template <class Signal, class... Payload>
void Announce(const Payload&... payload) {
    const auto& signal = ::Core::Signals::Signals::Get<Signal>();
    Engine::Guard([&] { signal.Dispatch(payload...); }, [&] { return signal.Hash(); });
}

}
