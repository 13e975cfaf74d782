/*
 * Places a random kind of blood pool from the object pool and fades it in. While enabled, each one
 * listens for the enemies' reset and for a change of dungeon depth, and either signal sends it
 * back. The manager is reached through Instance, which is set when it is created, so it must exist
 * before anybody asks for blood.
 */
#include "game/world/environment/BloodPools.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/util/PoolManager.h"

REFLECT(World::BloodPool, Util::Pooling::PooledObject)
    FIELD(_spriteRenderer)
END
REFLECT(World::BloodPoolManager, Engine::Component)
    FIELD(_bloodPools)
END

namespace World {

using namespace ::Core::Signals;

void BloodPool::OnEnabled() {
    PooledObject::OnEnabled();
    Signals::Get<OnEnemiesResetStart>().AddListener(Engine::Bind<&BloodPool::ReturnToPool>(this));
    Signals::Get<OnDungeonDepthChanged>().AddListener(Engine::Bind<&BloodPool::ReturnToPool>(this));
    constexpr float Duration = 0.5f;
    for (const auto& renderer : _spriteRenderer) {
        // A reused pool may still be opaque from its last time, so it starts from 0 again.
        renderer->SetAlpha(0);
        Engine::FadeTo(*renderer, 1, Duration);
    }
}

void BloodPool::OnDisabled() {
    // Takes back just what OnEnabled added; otherwise every reuse would add the listeners once
    // more.
    Signals::Get<OnEnemiesResetStart>().RemoveListener(Engine::Bind<&BloodPool::ReturnToPool>(this));
    Signals::Get<OnDungeonDepthChanged>().RemoveListener(Engine::Bind<&BloodPool::ReturnToPool>(this));
    PooledObject::OnDisabled();
}

void BloodPool::ReturnToPool() {
    if (_returnToPoolOnDisable) Owner().SetActive(false);
    else Return();
}

Engine::Ref<BloodPoolManager> BloodPoolManager::Instance;

void BloodPoolManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void BloodPoolManager::SpawnBloodPool(Engine::Vector3 position) {
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    // Without kinds or a pool manager nothing appears, and the random index below needs at least
    // one kind.
    if (_bloodPools.empty() || !pools) return;
    const auto& kind = _bloodPools[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(_bloodPools.size())))];
    // The position goes along with the request, so that it lies in its place before it is switched
    // on.
    const auto pool = pools->GetInstance(kind->Prototype().Get<BloodPool>(), pools->ParentlessTransform(), position, {});
    pool->Owner().SetActive(true);
}

}
