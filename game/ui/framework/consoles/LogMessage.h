#pragma once
#include "engine/object/DateTime.h"

#include <string>

namespace UI::Cheats {

enum class LogType { Error = 0, Assert, Warning, Log, Exception };

// A line of the engine's log.
struct LogMessage {
    Engine::DateTime Time;  // local
    std::string LogString, StackTrace;
    ::UI::Cheats::LogType LogType = ::UI::Cheats::LogType::Log;

    std::string GetTimeString() const;
    // Reports of missing characters are easier to read without their backslashes.
    void CleanLogString();
};

}
