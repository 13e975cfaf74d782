/*
 * Keeps a list of idle instances for each template. Each way of taking one looks there first and
 * makes a copy only when no usable instance is left, then places it as the caller asked. A copy
 * remembers its template in Prototype, and ReturnInstance uses that to find the right list. An
 * instance leaves the list when it is taken, so the pool holds only what nobody uses.
 */
#include "game/util/PoolManager.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"

#include <algorithm>

REFLECT(Util::Pooling::PoolManager, Engine::Component)
    FIELD(_parentlessTransform)
END

namespace Util::Pooling {

Engine::Ref<PoolManager> PoolManager::Instance;

void PoolManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

bool PoolManager::TryGetFromPool(Engine::Ref<PooledObject> prototype, Engine::Ref<PooledObject>& instance) {
    instance = nullptr;
    // Looks up without creating an empty list for a template that was never returned.
    const auto pool = _pools.find(prototype);
    if (pool == _pools.end()) return false;
    auto& idle = pool->second;
    while (!idle.empty() && !instance) {
        // Its scene may have ended, or be about to.
        if (idle.back() && !idle.back()->IsMarked()) instance = idle.back();
        // Removes the entry whether it was usable or not: a taken one must not be handed out
        // twice, and a dead one must not stop the loop. The instance returned last comes out
        // first.
        idle.pop_back();
    }
    if (instance) ++instance->TakenCount;
    return static_cast<bool>(instance);
}

void PoolManager::ReturnInstance(Engine::Ref<PooledObject> pooledObject) {
    if (!pooledObject || !pooledObject->Prototype) return;
    auto& idle = _pools[pooledObject->Prototype];
    // A second entry for the same instance would give it to two callers at once.
    if (std::find(idle.begin(), idle.end(), pooledObject) != idle.end()) return;
    // First: switching it off lets it return itself once more.
    idle.push_back(pooledObject);
    pooledObject->Owner().SetActive(false);
}

static Engine::Ref<PooledObject> Make(const Engine::Ref<PooledObject>& prototype, const Engine::Ref<Engine::Object>& parent) {
    const auto copy = Engine::Instantiate(prototype->Owner(), parent)->Get<PooledObject>();
    // A new copy counts as taken once, in step with TryGetFromPool, which adds one for each reuse.
    copy->TakenCount = 1;
    return copy;
}

Engine::Ref<PooledObject> PoolManager::Take(Engine::Ref<PooledObject> prototype) {
    Engine::Ref<PooledObject> instance;
    if (TryGetFromPool(prototype, instance)) return instance;
    instance = Make(prototype, _parentlessTransform);
    // Until this is set, ReturnInstance ignores the copy.
    instance->Prototype = prototype;
    return instance;
}

Engine::Ref<PooledObject> PoolManager::Take(
    Engine::Ref<PooledObject> prototype, Engine::Ref<Engine::Object> parent, bool worldPositionStays) {
    Engine::Ref<PooledObject> instance;
    if (TryGetFromPool(prototype, instance)) {
        instance->Owner().SetParent(parent, worldPositionStays);
        return instance;
    }
    instance = Make(prototype, parent);
    // A new copy has no earlier place in the world to keep, so it takes that of its template.
    if (worldPositionStays) instance->Owner().SetPositionAndRotation(prototype->Owner().Position(), prototype->Owner().Rotation());
    instance->Prototype = prototype;
    return instance;
}

Engine::Ref<PooledObject> PoolManager::Take(
    Engine::Ref<PooledObject> prototype, Engine::Vector3 position, const Engine::Quaternion& rotation) {
    Engine::Ref<PooledObject> instance;
    if (!TryGetFromPool(prototype, instance)) {
        instance = Make(prototype, _parentlessTransform);
        // Before it knows its template: else it would lie in the pool while the caller holds it.
        instance->Owner().SetActive(false);
        instance->Prototype = prototype;
    }
    // Both paths meet here, with the instance still inactive if it is new, so it is in place
    // before the caller activates it.
    instance->Owner().SetPositionAndRotation(position, rotation);
    return instance;
}

Engine::Ref<PooledObject> PoolManager::Take(
    Engine::Ref<PooledObject> prototype, Engine::Ref<Engine::Object> parent, Engine::Vector3 position, const Engine::Quaternion& rotation) {
    const auto instance = Take(prototype, parent, true);
    // Replaces whatever place the parenting left, for new and reused instances alike.
    instance->Owner().SetPositionAndRotation(position, rotation);
    return instance;
}

}
