/*
 * Keeps a list of handlers for each event name and calls them when that name is invoked. Unknown
 * names are ignored.
 */
#include "game/world/scripting/YarnEventTriggerManager.h"

#include "engine/object/Startup.h"

#include <unordered_map>

namespace Util {

// Built at first use, so it exists even for a caller that runs during static initialization.
static std::unordered_map<std::string, Engine::Event<>>& Events() {
    static std::unordered_map<std::string, Engine::Event<>> events;
    return events;
}

void YarnEventTriggerManager::AddListener(const std::string& eventName, Engine::Handler<> callback) {
    Events()[eventName].Add(std::move(callback));
}

void YarnEventTriggerManager::RemoveListener(const std::string& eventName, const Engine::Handler<>& callback) {
    // Looks without inserting, so removing under an unknown name leaves no empty entry.
    if (const auto found = Events().find(eventName); found != Events().end()) found->second.Remove(callback);
}

void YarnEventTriggerManager::Invoke(const std::string& eventName) {
    const auto found = Events().find(eventName);
    if (found == Events().end()) return;
    const auto event = found->second;  // a callback may add another name
    event.Invoke();
}

void YarnEventTriggerManager::Init() { Events().clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &YarnEventTriggerManager::Init);

}
