#pragma once
#include "engine/object/Guard.h"
#include "engine/routine/Routine.h"
#include "game/core/signals/Signals.h"

#include <functional>
#include <string>
#include <utility>

// Many take part in a fight or a story: effects, passives, rules of single fights, whoever hears the news. When one of them fails, that is
// reported, and the rest goes on.
namespace Core {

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
