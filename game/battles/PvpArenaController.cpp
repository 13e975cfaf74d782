/*
 * Picks an arena from a seed and loads its scene on top of those already there, holding one handle
 * for it. Loading first unloads the arena held before, so one controller keeps no more than one. A
 * failed load clears the handle again, and unloading without a valid one does nothing.
 */
#include "game/battles/PvpArenaController.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/core/Analytics.h"

REFLECT(Battles::PvpArenaController, Engine::Component)
    FIELD(_arenaScenes)
END

namespace Battles {

using ::Util::Analytics;

Engine::AssetReference PvpArenaController::GetArenaSceneAssetReference(int seed) const {
    if (_arenaScenes.empty()) return {};
    // A generator of its own, so the same seed and list give the same arena whatever was drawn
    // elsewhere.
    const int index = Engine::RandomGenerator(seed).Range(0, static_cast<int>(_arenaScenes.size()));
    return _arenaScenes[static_cast<std::size_t>(index)];
}

Engine::Routine PvpArenaController::LoadArenaAsync(int seed) {
    co_await UnloadArenaAsync();
    const Engine::AssetReference arena = GetArenaSceneAssetReference(seed);
    if (!arena.IsValid()) co_return;
    Analytics::LogToCrashlytics("Loading scene: PvP arena " + arena.RuntimeKey());
    _arenaHandle = Engine::SceneLoader::Load(arena.RuntimeKey(), Engine::SceneMode::Additional);
    co_await _arenaHandle;
    if (_arenaHandle.HasSucceeded()) co_return;
    Analytics::LogExceptionToCrashlytics("[PvpArenaController] failed to load arena '" + arena.RuntimeKey() + "': " + _arenaHandle.Error());
    _arenaHandle = {};
}

Engine::Routine PvpArenaController::UnloadArenaAsync() {
    if (_arenaHandle.IsValid()) co_await Engine::SceneLoader::Unload(std::exchange(_arenaHandle, {}));
}

}
