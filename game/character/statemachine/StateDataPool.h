#pragma once
#include "engine/object/Shared.h"

#include <vector>

namespace Character::StateMachine {

// Used records of one kind, so that characters change their minds without allocating. They come as they were left: set all fields.
template <class T>
class StateDataPool {
public:
    static Engine::Shared<T> Get() {
        if (_released.empty()) return Engine::MakeShared<T>();
        Engine::Shared<T> data = std::move(_released.back());
        _released.pop_back();
        return data;
    }
    static Engine::Shared<T> Get(const T& copyFrom) {
        const Engine::Shared<T> data = Get();
        static_cast<StateData&>(*data).SetData(copyFrom);
        return data;
    }
    static void Release(Engine::Shared<T> stateData) {
        if (_released.size() < MaxReleased) _released.push_back(std::move(stateData));
    }

private:
    static constexpr std::size_t MaxReleased = 10;
    static inline std::vector<Engine::Shared<T>> _released;
};

}
