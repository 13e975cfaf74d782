#pragma once
#include "engine/object/DateTime.h"

#include <string>

namespace Util::ExtensionMethods {

namespace TimeSpanExtensions {
// A countdown: 01:02:03:04, 01:00:00, 01:05, 9.
std::string ToColonSeparatedString(Engine::TimeSpan span);
}

namespace DateTimeExtensions {
// The backend's form of an instant: seconds and nanoseconds since 1970.
Engine::DateTime FromFirebaseTime(std::int64_t seconds, int nanoSeconds);
}

}
