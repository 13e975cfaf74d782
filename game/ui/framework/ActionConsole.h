#pragma once
#include "engine/object/Callback.h"

#include <string>

namespace UI::Cheats {

// A list of actions for developers. Players' games have none: whatever is registered is ignored.
class ActionConsole {
public:
    static void RegisterAction(const std::string& /*name*/, const Engine::Callback<void()>& /*action*/) {}
    static void RegisterAction(const std::string& /*category*/, const std::string& /*name*/, const Engine::Callback<void()>& /*action*/) {}
    static void UnregisterAction(const std::string& /*name*/) {}
    static void UnregisterAction(const std::string& /*category*/, const std::string& /*name*/) {}
    static void Open() {}
    static void Close() {}
};

}
