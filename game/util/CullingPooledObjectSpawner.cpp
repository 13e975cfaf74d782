/*
 * Borrows a pooled object for each entry when the place comes into view, and returns it when the
 * place goes out of view or the component is disabled.
 */
#include "game/util/CullingPooledObjectSpawner.h"

#include "engine/object/Reflect.h"
#include "game/util/PoolManager.h"

REFLECT(Util::Pooling::CullingPooledObjectSpawner::CullingPooledObjectSpawnerData)
    FIELD(Template)
    FIELD(Parent)
END
REFLECT(Util::Pooling::CullingPooledObjectSpawner, Util::Culling::CullingBehaviour)
    FIELD(data)
END

namespace Util::Pooling {

void CullingPooledObjectSpawner::Cull(bool visible) {
    if (visible) SpawnObjects();
    else CleanUpObjects();
}

void CullingPooledObjectSpawner::OnDisabled() {
    CullingBehaviour::OnDisabled();
    CleanUpObjects();
}

void CullingPooledObjectSpawner::SpawnObjects() {
    for (auto& entry : data) {
        // Keeps repeated calls from borrowing twice for one entry.
        if (entry.HasInstance()) continue;
        entry.Instance =
            PoolManager::Instance->GetInstance(entry.Template, entry.Parent ? entry.Parent : Engine::Ref<Engine::Object>(&Owner()), false);
        entry.TakenCount = entry.Instance->TakenCount;
        // HasInstance accepts only an active object, so an inactive one would be replaced at the
        // next call.
        entry.Instance->Owner().SetActive(true);
    }
}

void CullingPooledObjectSpawner::CleanUpObjects() {
    for (auto& entry : data) {
        if (entry.HasInstance()) entry.Instance->Return();
        // Cleared even if the object now belongs to another, which must not be returned here.
        entry.Instance = nullptr;
    }
}

}
