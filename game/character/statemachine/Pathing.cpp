/*
 * Looks for a path on the known navigation mesh and, if that can't be used or gives none, rebuilds
 * it around the middle between both places and tries once more. Without a NavMeshHelper there is
 * no path.
 */
#include "game/character/statemachine/Pathing.h"

#include "engine/physics/NavigationSurface.h"
#include "game/util/NavMeshHelper.h"

namespace Character::StateMachine {

bool FindPath(Engine::Vector2 from, Engine::Vector2 to, Engine::NavigationPath& path) {
    const auto ways = ::Util::NavMeshHelper::Instance;
    if (!ways) return false;
    const auto find = [&] { return Engine::NavigationSurface::FindPath(from, to, path) && !path.Corners.empty(); };
    if (!ways->IsDirty && ways->IsPointInNavMeshArea(from) && ways->IsPointInNavMeshArea(to) && find()) return true;
    // The way may lead round something at the area's edge.
    ways->RebuildNavMesh((from + to) * 0.5f);
    return find();
}

}
