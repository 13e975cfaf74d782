/*
 * Converts a dialogue value to the kind a caller asks for. Each reader takes its own kind as it
 * is, parses a text and throws for the rest, with ToText supplying the words of the message.
 */
#include "engine/dialogue/DialogueValue.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/text/Culture.h"

#include <cmath>

namespace Engine {

bool DialogueValue::AsBool() const {
    if (IsNothing()) return false;
    // A number doesn't count as a bool, not even 0 or 1.
    const auto value = Bool() ? std::optional(*Bool()) : Text() ? ParseBool(*Text()) : std::nullopt;
    if (!value) throw FormatError("\"" + ToText() + "\" is neither true nor false");
    return *value;
}

double DialogueValue::AsNumber() const {
    if (IsNothing()) return 0;
    const auto value = Number() ? std::optional(*Number()) : Text() ? ParseNumber(*Text()) : std::nullopt;
    if (!value) throw FormatError("\"" + ToText() + "\" is no number");
    return *value;
}

int DialogueValue::AsInt() const {
    const double value = AsNumber();
    // Tested before the cast, which is undefined for doubles outside of int. 2.5 fails the first
    // test, infinity the second.
    if (value != std::trunc(value) || std::abs(value) > 2147483647) throw FormatError("\"" + ToText() + "\" is no whole number");
    return static_cast<int>(value);
}

std::string DialogueValue::ToText() const {
    if (Text()) return *Text();
    if (Bool()) return Engine::ToText(*Bool());
    if (!Number()) return "";
    // Whole numbers keep all digits; others were stored as floats and look like them.
    const double value = *Number();
    // The limit keeps the cast within 64 bits. A float 0.1 held as a double is 0.100000001...;
    // cast back, it shows as 0.1.
    return value == std::trunc(value) && std::abs(value) < 1e15 ? Engine::ToText(static_cast<std::int64_t>(value))
                                                                : Engine::ToText(static_cast<float>(value));
}

}
