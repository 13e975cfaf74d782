#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"

#include <vector>

namespace Battles {

// Brings the place of a duel, a scene of its own above the world. Both players see the same one.
class PvpArenaController : public Engine::Component {
public:
    // None when there are no arenas.
    Engine::AssetReference GetArenaSceneAssetReference(int seed) const;
    // A failure is reported, and the duel goes on without a place.
    Engine::Routine LoadArenaAsync(int seed);
    Engine::Routine UnloadArenaAsync();

private:
    std::vector<Engine::AssetReference> _arenaScenes;  // names of scenes
    Engine::SceneHandle _arenaHandle;

    REFLECTED
};

}
