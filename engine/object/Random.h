#pragma once
#include "engine/object/Vector.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// Where a generator stands. Everything that it will draw follows from it, on every machine alike.
struct RandomState {
    std::array<std::uint32_t, 4> Words{};

    // Of a generator seeded with this number; touches no generator.
    static RandomState FromSeed(std::int32_t seed);
    bool operator==(const RandomState&) const = default;
};

// A generator of random numbers. Each call draws exactly once, unless it says otherwise. The number and order of draws
// decide what follows, so never write two draws in one expression: compilers order them differently.
class RandomGenerator {
public:
    explicit RandomGenerator(std::int32_t seed = 0) : _state(RandomState::FromSeed(seed)) {}
    explicit RandomGenerator(const RandomState& state) : _state(state) {}

    float Value();  // 0 to 1, both ends included
    float Range(float from, float to);
    std::int32_t Range(std::int32_t from, std::int32_t to);  // `to` excluded; equal ends give that number
    Vector2 InsideUnitCircle();                              // two draws
    Vector2 OnUnitCircle();

    void Seed(std::int32_t seed) { _state = RandomState::FromSeed(seed); }
    const RandomState& State() const { return _state; }
    void SetState(const RandomState& state) { _state = state; }

private:
    std::uint32_t Next();
    RandomState _state;
};

// The game's own generator.
class Random {
public:
    static float Value() { return Global().Value(); }
    static float Range(float from, float to) { return Global().Range(from, to); }
    static std::int32_t Range(std::int32_t from, std::int32_t to) { return Global().Range(from, to); }
    static Vector2 InsideUnitCircle() { return Global().InsideUnitCircle(); }
    static Vector2 OnUnitCircle() { return Global().OnUnitCircle(); }
    static void Seed(std::int32_t seed) { Global().Seed(seed); }
    static const RandomState& State() { return Global().State(); }
    static void SetState(const RandomState& state) { Global().SetState(state); }

private:
    static RandomGenerator& Global();
};

// The same number for the same text in every run and on every platform.
std::int32_t StableHash(std::string_view text);

// Rules that two players' machines must agree on use these: the double result is rounded to float at once.
float Exp(float exponent);
float Power(float base, float exponent);

}
