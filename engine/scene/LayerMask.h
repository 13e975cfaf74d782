#pragma once
#include "engine/object/TextForm.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// A choice among the 32 layers of scene objects. Files name them: "Character, Battle", or "Everything", "Nothing".
struct LayerMask {
    std::uint32_t Bits = 0;

    static constexpr LayerMask Everything() { return {~0u}; }
    static constexpr LayerMask Of(int layer) { return {1u << layer}; }
    constexpr bool Contains(int layer) const { return (Bits >> layer & 1u) != 0; }
    constexpr bool operator==(const LayerMask&) const = default;
};

template <>
struct TextForm<LayerMask> {
    static std::string ToText(const LayerMask& mask);
    static LayerMask FromText(std::string_view text);
};

}
