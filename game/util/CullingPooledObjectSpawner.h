#pragma once
#include "game/presentation/CullingBehaviour.h"
#include "game/util/PooledObject.h"

#include <vector>

namespace Util::Pooling {

// Fills its place with pooled objects while the player can see it.
class CullingPooledObjectSpawner : public Culling::CullingBehaviour {
public:
    struct CullingPooledObjectSpawnerData {
        Engine::Ref<PooledObject> Template;
        Engine::Ref<Engine::Object> Parent;  // none: the spawner itself
        Engine::Ref<PooledObject> Instance;
        int TakenCount = 0;
        // Still this spawner's own: it may have gone home by itself and been handed to another since.
        bool HasInstance() const { return Instance && Instance->TakenCount == TakenCount && Instance->Owner().IsActive(); }
    };

    void Cull(bool visible) override;
    void SpawnObjects();
    void CleanUpObjects();

protected:
    void OnDisabled() override;

private:
    std::vector<CullingPooledObjectSpawnerData> data;

    REFLECTED
};

}
