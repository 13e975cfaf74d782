#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Engine {

// A globally unique identity: 32 hexadecimal digits, written 8-4-4-4-12.
struct Guid {
    std::uint64_t High = 0, Low = 0;

    // A new one, never drawn from the game's random numbers.
    static Guid New();
    // Empty for a text that is no GUID.
    static Guid Parse(std::string_view text);
    std::string ToText() const;
    bool IsEmpty() const { return High == 0 && Low == 0; }
    auto operator<=>(const Guid&) const = default;
};

}

template <>
struct std::hash<Engine::Guid> {
    std::size_t operator()(const Engine::Guid& guid) const { return guid.High ^ guid.Low; }
};
