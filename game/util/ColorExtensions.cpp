/*
 * Reads, changes, compares and prints colours, both the kind with float channels and the one with
 * bytes. The channel functions share one template that hands out a reference to the wanted member,
 * and the writers work on a copy, so the caller's colour stays as it was. ToTmpTag only wraps what
 * ToHex writes.
 */
#include "game/util/ColorExtensions.h"

#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(Util::ExtensionMethods::ColorChannel, Red, Green, Blue, Alpha)

namespace Util::ExtensionMethods::ColorExtensions {

// The result is a reference into the colour passed in, const if that is const, so one switch
// serves reading and writing for both colour types.
template <class T>
static auto& Channel(T& color, ColorChannel colorChannel) {
    switch (colorChannel) {
        case ColorChannel::Red: return color.R;
        case ColorChannel::Green: return color.G;
        case ColorChannel::Blue: return color.B;
        case ColorChannel::Alpha: return color.A;
    }
    // Reached only by a number cast to the enumeration that is none of its four members.
    throw Engine::OutOfRangeError("colorChannel", static_cast<long long>(colorChannel));
}

bool ApproximatelyEqual(const Engine::Color& a, const Engine::Color& b) {
    using FloatExtensions::ApproximatelyEqual;
    return ApproximatelyEqual(a.R, b.R) && ApproximatelyEqual(a.G, b.G) && ApproximatelyEqual(a.B, b.B) && ApproximatelyEqual(a.A, b.A);
}
Engine::Color WithAlpha(const Engine::Color& color, float alpha) { return color.WithAlpha(alpha); }
float GetChannel(const Engine::Color& color, ColorChannel colorChannel) { return Channel(color, colorChannel); }
std::uint8_t GetChannel(const Color32& color, ColorChannel colorChannel) { return Channel(color, colorChannel); }
Engine::Color WithChannel(Engine::Color color, ColorChannel colorChannel, float value) {
    Channel(color, colorChannel) = value;
    return color;
}
Color32 WithChannel(Color32 color, ColorChannel colorChannel, std::uint8_t value) {
    Channel(color, colorChannel) = value;
    return color;
}

std::string ToHex(const Engine::Color& color) {
    std::string hex;
    for (const float channel : {color.R, color.G, color.B, color.A}) {
        // Clamping first keeps the value within 0 to 255, so two digits are enough. A channel of
        // 0.5 gives 127.5, rounds to the even 128 and is written as "80".
        const int value = FloatExtensions::RoundToInt(std::clamp(channel, 0.0f, 1.0f) * 255);
        hex += "0123456789ABCDEF"[value >> 4];
        hex += "0123456789ABCDEF"[value & 15];
    }
    return hex;
}
std::string ToTmpTag(const Engine::Color& color) { return "<#" + ToHex(color) + ">"; }

}
