#pragma once
#include <string>

namespace World::ConditionalEvents {

// Tells whoever listens for a dialogue variable that it was written.
class YarnVariableEventsManager {
public:
    static void InvokeStringVariableChanged(const std::string& /*name*/, const std::string& /*value*/) {}
    static void InvokeFloatVariableChanged(const std::string& /*name*/, float /*value*/) {}
    static void InvokeBoolVariableChanged(const std::string& /*name*/, bool /*value*/) {}
};

}
