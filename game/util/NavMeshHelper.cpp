/*
 * Moves the area to a point, rebuilds the navigation surface there and clears the dirty mark. The
 * newest instance created is the one reachable through Instance.
 */
#include "game/util/NavMeshHelper.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/physics/Physics.h"

REFLECT(Util::NavMeshHelper, Engine::Component)
    FIELD(_navMeshArea)
    FIELD(_navMeshSurface)
END

namespace Util {

Engine::Ref<NavMeshHelper> NavMeshHelper::Instance;

void NavMeshHelper::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

bool NavMeshHelper::IsPointInNavMeshArea(Engine::Vector2 point) const { return _navMeshArea && _navMeshArea->Contains(point); }

void NavMeshHelper::RebuildNavMesh(Engine::Vector2 point) {
    _navMeshArea->Owner().SetPosition(Engine::Vector3(point, 0));
    // Must stand between the move and the rebuild, so that physics knows the area's new place by
    // then.
    Engine::Physics::TakeChanges();
    _navMeshSurface->Rebuild();
    IsDirty = false;
}

}
