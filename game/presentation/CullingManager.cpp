/*
 * Packs all registered spheres into one array for a single culling group and routes the group's
 * changes back to their components. Spheres and callbacks share the same indices, and the first
 * _count entries are the ones in use. Adding appends and removing fills the gap from the end, so
 * an index may change during its owner's life.
 */
#include "game/presentation/CullingManager.h"

#include "engine/draw/Camera.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "game/presentation/CullingComponent.h"

REFLECT(Util::Culling::CullingManager, Engine::Component)
    FIELD(_camera)
    FIELD(_initialCapacity)
    ORDER(-500)
END

namespace Util::Culling {

Engine::Ref<CullingManager> CullingManager::Instance;

void CullingManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
    _boundingSpheres = Engine::MakeShared<std::vector<Engine::BoundingSphere>>();
    _cullingGroup = std::make_unique<Engine::CullingGroup>();
    _cullingGroup->SetCamera(_camera);
    // The list is handed over once. Growing resizes this same vector instead of replacing it.
    _cullingGroup->SetSpheres(_boundingSpheres);
    _cullingGroup->SetListener({this, &CullingManager::OnStateChanged});
}

void CullingManager::OnDestroyed() {
    // From here on adding returns -1, removing does nothing and IsVisible says no.
    _cullingGroup = nullptr;
    Component::OnDestroyed();
}

void CullingManager::Grow() {
    const int before = Capacity();
    // The first call gives the initial capacity, 350 by default. When 350 are in use, the next
    // gives 350 + 51 = 401.
    const int capacity = std::max(_initialCapacity, before == 0 ? 0 : _count + 51);
    _callbacks.resize(static_cast<std::size_t>(capacity));
    _boundingSpheres->resize(static_cast<std::size_t>(capacity));
    if (before > 0) Engine::Log::Warning("CullingManager resized to {0} | resized {1} times total.", capacity, ++_resizeCount);
}

int CullingManager::AddCullingComponent(CullingComponent& component, Engine::Vector3 position, float radius) {
    if (!_cullingGroup) return -1;
    if (_count >= Capacity()) Grow();
    const int index = _count++;
    _callbacks[static_cast<std::size_t>(index)] = &component;
    MoveIndex(index, position, radius);
    // Raised only after the new sphere is written, so the group doesn't count an unset one.
    _cullingGroup->SetCount(_count);
    return index;
}

void CullingManager::RemoveCullingComponent(int index) {
    if (index < 0 || !_cullingGroup) return;
    const auto gap = static_cast<std::size_t>(index), last = static_cast<std::size_t>(_count - 1);
    // With five spheres, removing index 1 moves sphere 4 there and tells its component, then
    // clears slot 4. Removing the last moves nothing.
    if (gap < last) {
        (*_boundingSpheres)[gap] = (*_boundingSpheres)[last];
        _callbacks[gap] = _callbacks[last];
        _callbacks[gap]->OnCullingIndexChanged(index);
    }
    _callbacks[last] = nullptr;
    _cullingGroup->SetCount(--_count);
}

void CullingManager::MoveIndex(int index, Engine::Vector3 position, float radius) {
    (*_boundingSpheres)[static_cast<std::size_t>(index)] = {position, radius};
}

void CullingManager::OnStateChanged(Engine::CullingGroup::Change change) {
    if (change.Index >= Capacity()) return;
    if (CullingComponent* component = _callbacks[static_cast<std::size_t>(change.Index)])
        component->OnCullingStateChanged(change.IsVisible);
}

}
