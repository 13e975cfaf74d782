#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "game/util/PooledObject.h"

#include <vector>

namespace Engine {
class SpriteRenderer;
class Template;
}

namespace World {

// Lies where an enemy fell, until the enemies return or the dungeon goes on.
class BloodPool : public Util::Pooling::PooledObject {
public:
    void ReturnToPool();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _spriteRenderer;

    REFLECTED
};

class BloodPoolManager : public Engine::Component {
public:
    static Engine::Ref<BloodPoolManager> Instance;
    void SpawnBloodPool(Engine::Vector3 position);

protected:
    void OnCreated() override;

private:
    std::vector<Engine::Asset<Engine::Template>> _bloodPools;  // one of them

    REFLECTED
};

}
