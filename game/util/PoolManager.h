#pragma once
#include "engine/object/Component.h"
#include "game/util/PooledObject.h"

#include <unordered_map>
#include <vector>

namespace Util::Pooling {

// Hands out copies of templates and takes them back, so that fights and footsteps create nothing while they run. Instances come
// as they were left, mostly inactive: the caller activates them.
class PoolManager : public Engine::Component {
public:
    static Engine::Ref<PoolManager> Instance;
    Engine::Ref<Engine::Object> ParentlessTransform() const { return _parentlessTransform; }

    template <class T>
    Engine::Ref<T> GetInstance(Engine::Ref<T> prototype) {
        return Engine::RefCast<T>(Take(prototype));
    }
    template <class T>
    Engine::Ref<T> GetInstance(Engine::Ref<T> prototype, Engine::Ref<Engine::Object> parent, bool worldPositionStays = true) {
        return Engine::RefCast<T>(Take(prototype, parent, worldPositionStays));
    }
    template <class T>
    Engine::Ref<T> GetInstance(Engine::Ref<T> prototype, Engine::Vector3 position, const Engine::Quaternion& rotation) {
        return Engine::RefCast<T>(Take(prototype, position, rotation));
    }
    template <class T>
    Engine::Ref<T> GetInstance(
        Engine::Ref<T> prototype, Engine::Ref<Engine::Object> parent, Engine::Vector3 position, const Engine::Quaternion& rotation) {
        return Engine::RefCast<T>(Take(prototype, parent, position, rotation));
    }
    // An idle instance, if there is one.
    bool TryGetFromPool(Engine::Ref<PooledObject> prototype, Engine::Ref<PooledObject>& instance);
    // Ignores what no pool made, and what lies in its pool already.
    void ReturnInstance(Engine::Ref<PooledObject> pooledObject);

protected:
    void OnCreated() override;

private:
    Engine::Ref<PooledObject> Take(Engine::Ref<PooledObject> prototype);
    Engine::Ref<PooledObject> Take(Engine::Ref<PooledObject> prototype, Engine::Ref<Engine::Object> parent, bool worldPositionStays);
    Engine::Ref<PooledObject> Take(Engine::Ref<PooledObject> prototype, Engine::Vector3 position, const Engine::Quaternion& rotation);
    Engine::Ref<PooledObject> Take(Engine::Ref<PooledObject> prototype, Engine::Ref<Engine::Object> parent, Engine::Vector3 position,
        const Engine::Quaternion& rotation);

    Engine::Ref<Engine::Object> _parentlessTransform;
    std::unordered_map<Engine::Ref<PooledObject>, std::vector<Engine::Ref<PooledObject>>, Engine::RefHash, Engine::SameRef> _pools;

    REFLECTED
};

}
