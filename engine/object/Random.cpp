/*
 * Draws repeatable random numbers with a xorshift generator of four words, and hashes text the
 * same way on every run. All draws go through Next(), so the same seed and the same order of calls
 * give the same results.
 */
#include "engine/object/Random.h"

#include "engine/object/DateTime.h"

#include <cmath>

namespace Engine {

RandomState RandomState::FromSeed(std::int32_t seed) {
    RandomState state;
    state.Words[0] = static_cast<std::uint32_t>(seed);
    // Even seed 0 gives a second word of 1. A state of four zeros would yield zeros forever.
    for (std::size_t i = 1; i < 4; ++i) state.Words[i] = state.Words[i - 1] * 1812433253u + 1;
    return state;
}

std::uint32_t RandomGenerator::Next() {
    auto& [x, y, z, w] = _state.Words;
    const std::uint32_t t = x ^ x << 11;
    x = y;
    y = z;
    z = w;
    return w = w ^ w >> 19 ^ t ^ t >> 8;
}

// Keeps 23 bits and divides by their largest value, so both 0 and 1 can come out.
float RandomGenerator::Value() { return static_cast<float>(Next() & 0x7FFFFF) / 8388607.0f; }

float RandomGenerator::Range(float from, float to) {
    const float t = Value();
    return from * (1 - t) + to * t;
}

std::int32_t RandomGenerator::Range(std::int32_t from, std::int32_t to) {
    // Drawn before the ends are compared, so that an empty range also advances the sequence by one
    // step.
    const std::uint32_t drawn = Next();
    if (from == to) return from;
    const std::int32_t low = std::min(from, to);
    // Unsigned, because the distance between the ends may exceed the signed range. Range(5, 2) has
    // width 3 and gives 5, 4 or 3.
    const std::uint32_t width = static_cast<std::uint32_t>(std::max(from, to)) - static_cast<std::uint32_t>(low);
    const std::uint32_t offset = drawn % width;
    // With swapped ends `from` stays included.
    return from < to ? static_cast<std::int32_t>(static_cast<std::uint32_t>(low) + offset)
                     : static_cast<std::int32_t>(static_cast<std::uint32_t>(from) - offset);
}

Vector2 RandomGenerator::OnUnitCircle() {
    const float angle = Range(0.0f, 6.2831853f);
    return {static_cast<float>(std::cos(static_cast<double>(angle))), static_cast<float>(std::sin(static_cast<double>(angle)))};
}

Vector2 RandomGenerator::InsideUnitCircle() {
    const Vector2 direction = OnUnitCircle();
    // The root spreads points evenly over the area: a quarter of them fall within radius 0.5,
    // which is a quarter of the disc.
    return direction * std::sqrt(Value());
}

RandomGenerator& Random::Global() {
    static RandomGenerator generator(static_cast<std::int32_t>(DateTime::UtcNow().Ticks()));
    return generator;
}

std::int32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    // FNV-1a over the bytes. The cast keeps bytes above 127 the same whether or not char is
    // signed.
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<std::int32_t>(hash);
}

float Exp(float exponent) { return static_cast<float>(std::exp(static_cast<double>(exponent))); }
float Power(float base, float exponent) { return static_cast<float>(std::pow(static_cast<double>(base), static_cast<double>(exponent))); }

}
