#pragma once
#include "engine/object/Event.h"

#include <string>

namespace Util {

// Named events: things in the world listen, dialogue scripts and scripted fights call them by name.
class YarnEventTriggerManager {
public:
    static void AddListener(const std::string& eventName, Engine::Handler<> callback);
    static void RemoveListener(const std::string& eventName, const Engine::Handler<>& callback);
    // At once, in the order in which they were added.
    static void Invoke(const std::string& eventName);
    static void Init();
};

}
