#pragma once
#include "engine/object/Event.h"

#include <string>

namespace World::ConditionalEvents {

// Tells whoever listens for a dialogue variable that it was written, also when the value is the same as before. Names begin with "$".
class YarnVariableEventsManager {
public:
    static void RegisterFloatListener(const std::string& name, Engine::Handler<float> listener);
    static void RegisterBoolListener(const std::string& name, Engine::Handler<bool> listener);
    static void RegisterStringListener(const std::string& name, Engine::Handler<std::string> listener);
    static void RemoveFloatListener(const std::string& name, const Engine::Handler<float>& listener);
    static void RemoveBoolListener(const std::string& name, const Engine::Handler<bool>& listener);
    static void RemoveStringListener(const std::string& name, const Engine::Handler<std::string>& listener);

    static void InvokeFloatVariableChanged(const std::string& name, float value);
    static void InvokeBoolVariableChanged(const std::string& name, bool value);
    static void InvokeStringVariableChanged(const std::string& name, const std::string& value);
    static void Init();
};

}
