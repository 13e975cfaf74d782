/*
 * Answers from a table of shared tasks: the first request for a key starts LookUp, and later ones
 * get the same task, finished or not. Invalid references bypass the table. Init empties it at
 * startup, which also forgets failures.
 */
#include "game/util/AddressableResourceLocationCache.h"

#include "engine/object/Startup.h"

namespace Util {

using Location = AddressableResourceLocationCache::Location;

static std::unordered_map<std::string, Engine::Task<Location>> tasks;

static Engine::Task<Location> Nowhere() { co_return Location(); }

// The key comes by value because it is still needed after the wait.
static Engine::Task<Location> LookUp(std::string runtimeKey) {
    co_await Engine::NextFrame();
    const auto locations = Engine::AssetStore::Locations(runtimeKey);
    if (locations.empty()) throw Engine::ArgumentError("there is no asset \"" + runtimeKey + "\"");
    // If a key has several locations, the first one counts.
    co_return Location(locations.front());
}

Engine::Task<Location> AddressableResourceLocationCache::GetLocation(const Engine::AssetReference& reference) {
    static const Engine::Task<Location> nowhere = Nowhere();
    return reference.IsValid() ? GetLocation(reference.RuntimeKey()) : nowhere;
}

Engine::Task<Location> AddressableResourceLocationCache::GetLocation(const std::string& runtimeKey) {
    // A new key gets an empty task here, which the next line replaces.
    auto& task = tasks[runtimeKey];
    if (!task) task = LookUp(runtimeKey);
    return task;
}

void AddressableResourceLocationCache::Init() { tasks.clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &AddressableResourceLocationCache::Init);

}
