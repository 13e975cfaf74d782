#pragma once
#include "engine/object/Format.h"

#include <string>
#include <string_view>

namespace Engine {

enum class LogLevel { Info, Warning, Error, Exception };

// The engine's own log: standard error, and one listener list for consoles. Lines from other threads are written at once
// and reach the listeners with the next frame.
class Log {
public:
    using Listener = void (*)(LogLevel level, const std::string& text, const std::string& stackTrace);

    template <class... Arguments>
    static void Info(std::string_view pattern, const Arguments&... arguments) {
        Write(LogLevel::Info, Format(pattern, arguments...));
    }
    template <class... Arguments>
    static void Warning(std::string_view pattern, const Arguments&... arguments) {
        Write(LogLevel::Warning, Format(pattern, arguments...));
    }
    template <class... Arguments>
    static void Error(std::string_view pattern, const Arguments&... arguments) {
        Write(LogLevel::Error, Format(pattern, arguments...));
    }

    static void Write(LogLevel level, const std::string& text, const std::string& stackTrace = {});
    static void AddListener(Listener listener);
    static void RemoveListener(Listener listener);
    // Hands on what other threads wrote. Once a frame.
    static void DeliverFromThreads();
    static void SetQuiet(bool quiet);  // nothing on standard error below warnings
};

}
