/*
 * Writes time spans as short text and builds UTC instants from seconds and nanoseconds.
 */
#include "game/util/TimeExtensions.h"

#include "engine/object/Error.h"

#include <cstdio>

namespace Util::ExtensionMethods {

std::string TimeSpanExtensions::ToColonSeparatedString(Engine::TimeSpan span) {
    char text[48];
    const int days = span.Days(), hours = span.Hours(), minutes = span.Minutes(), seconds = span.Seconds();
    // The largest unit above zero picks the form; smaller units are then shown even at zero.
    if (days > 0) std::snprintf(text, sizeof text, "%02d:%02d:%02d:%02d", days, hours, minutes, seconds);
    else if (hours > 0) std::snprintf(text, sizeof text, "%02d:%02d:%02d", hours, minutes, seconds);
    else if (minutes > 0) std::snprintf(text, sizeof text, "%02d:%02d", minutes, seconds);
    else std::snprintf(text, sizeof text, "%d", seconds);
    return text;
}

Engine::DateTime DateTimeExtensions::FromFirebaseTime(std::int64_t seconds, int nanoSeconds) {
    std::int64_t ticks;
    // Checked, because signed overflow is undefined; seconds that don't fit as ticks throw.
    if (__builtin_mul_overflow(seconds, Engine::TimeSpan::TicksPerSecond, &ticks)) throw Engine::OutOfRangeError("seconds", seconds);
    // A tick is 100 nanoseconds: 1550 become 15 ticks, and the rest is dropped.
    return Engine::DateTime(1970, 1, 1, 0, 0, 0, Engine::DateTime::Kind::Utc) + Engine::TimeSpan{ticks} +
        Engine::TimeSpan{nanoSeconds / 100};
}

}
