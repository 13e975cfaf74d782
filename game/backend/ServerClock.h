#pragma once
#include "engine/object/Callback.h"

#include <string>

namespace Backend {

enum class FailureType;

// For gifts that depend on the calendar: whoever sets his phone's clock forward gets nothing sooner.
class ServerClock {
public:
    static constexpr double MostMinutesApart = 5;

    // Asks the backend what time it is, and tells whether the phone agrees. A failure is told to `onFailure` in its place.
    static void CompareWithDevice(Engine::Callback<void(bool)> onAnswer, Engine::Callback<void(FailureType, std::string)> onFailure);
};

}
