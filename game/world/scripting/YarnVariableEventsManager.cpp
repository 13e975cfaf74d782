/*
 * Passes written dialogue variables on to listeners, which are kept by name in one map for each
 * kind of value. The public methods only choose the map; the templates Remove and Invoke do the
 * shared work. Everything runs at once, in the caller's thread and without a lock.
 */
#include "game/world/scripting/YarnVariableEventsManager.h"

#include "engine/object/Startup.h"

#include <unordered_map>

namespace World::ConditionalEvents {

template <class T>
using Events = std::unordered_map<std::string, Engine::Event<T>>;
// The kinds are separate: a listener for a bool never hears of a float written under the same
// name.
static Events<float> floatEvents;
static Events<bool> boolEvents;
static Events<std::string> stringEvents;

template <class T>
static void Remove(Events<T>& events, const std::string& name, const Engine::Handler<T>& listener) {
    // Doesn't create an entry for a name that nobody has listened for, unlike the brackets used
    // when registering.
    if (const auto found = events.find(name); found != events.end()) found->second.Remove(listener);
}
template <class T>
static void Invoke(const Events<T>& events, const std::string& name, const T& value) {
    const auto found = events.find(name);
    // Most likely case for a variable nobody watches: the write goes by without a trace.
    if (found == events.end()) return;
    const auto event = found->second;  // a listener may add another name
    event.Invoke(value);
}

using Manager = YarnVariableEventsManager;
void Manager::RegisterFloatListener(const std::string& name, Engine::Handler<float> listener) {
    // The first listener for a name creates its event; later ones join it.
    floatEvents[name].Add(std::move(listener));
}
void Manager::RegisterBoolListener(const std::string& name, Engine::Handler<bool> listener) { boolEvents[name].Add(std::move(listener)); }
void Manager::RegisterStringListener(const std::string& name, Engine::Handler<std::string> listener) {
    stringEvents[name].Add(std::move(listener));
}
void Manager::RemoveFloatListener(const std::string& name, const Engine::Handler<float>& listener) { Remove(floatEvents, name, listener); }
void Manager::RemoveBoolListener(const std::string& name, const Engine::Handler<bool>& listener) { Remove(boolEvents, name, listener); }
void Manager::RemoveStringListener(const std::string& name, const Engine::Handler<std::string>& listener) {
    Remove(stringEvents, name, listener);
}
void Manager::InvokeFloatVariableChanged(const std::string& name, float value) { Invoke(floatEvents, name, value); }
void Manager::InvokeBoolVariableChanged(const std::string& name, bool value) { Invoke(boolEvents, name, value); }
void Manager::InvokeStringVariableChanged(const std::string& name, const std::string& value) { Invoke(stringEvents, name, value); }

void Manager::Init() {
    floatEvents.clear();
    boolEvents.clear();
    stringEvents.clear();
}
// Defined below the maps, so they are constructed before this registration. Init drops all
// listeners, and whoever still wants to hear must register again.
static const Engine::Startup reset(Engine::StartupWave::Resets, &Manager::Init);

}
