/*
 * Declares the byte colour, the names of the channels and the helpers for both kinds of colour.
 * The helpers return new values and leave their arguments untouched.
 */
#pragma once
#include "engine/object/Vector.h"

#include <cstdint>
#include <string>

namespace Util::ExtensionMethods {

enum class ColorChannel { Red = 0, Green, Blue, Alpha };

// A colour in four bytes, as pictures hold it.
struct Color32 {
    // Starts as fully transparent black, since alpha is 0 too.
    std::uint8_t R = 0, G = 0, B = 0, A = 0;
    bool operator==(const Color32&) const = default;
};

namespace ColorExtensions {

// Each channel is compared with a tolerance relative to its own size, alpha included.
bool ApproximatelyEqual(const Engine::Color& a, const Engine::Color& b);
Engine::Color WithAlpha(const Engine::Color& color, float alpha);
float GetChannel(const Engine::Color& color, ColorChannel colorChannel);
std::uint8_t GetChannel(const Color32& color, ColorChannel colorChannel);
Engine::Color WithChannel(Engine::Color color, ColorChannel colorChannel, float value);
// The value is a byte from 0 to 255, not a share from 0 to 1.
Color32 WithChannel(Color32 color, ColorChannel colorChannel, std::uint8_t value);
// "<#RRGGBBAA>"
std::string ToTmpTag(const Engine::Color& color);
// "RRGGBBAA"
std::string ToHex(const Engine::Color& color);

}

}
