#pragma once
#include "engine/object/Random.h"

namespace Util {

// While it lives, the game's random numbers come from a seed of their own: a shop's wares, a chest's loot. Afterwards they go on
// as if nothing had been drawn. Never keep one across a wait.
class RandomStateScope {
public:
    explicit RandomStateScope(int seed) : _previousState(Engine::Random::State()) { Engine::Random::Seed(seed); }
    explicit RandomStateScope(const Engine::RandomState& state) : _previousState(Engine::Random::State()) {
        Engine::Random::SetState(state);
    }
    ~RandomStateScope() { Engine::Random::SetState(_previousState); }
    RandomStateScope(const RandomStateScope&) = delete;
    RandomStateScope& operator=(const RandomStateScope&) = delete;

    static Engine::RandomState GetStateFromSeed(int seed) { return Engine::RandomState::FromSeed(seed); }

private:
    Engine::RandomState _previousState;
};

}
