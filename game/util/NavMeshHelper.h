#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class Collider;
class NavigationSurface;
}

namespace Util {

// Keeps the map of walkable ground around whoever is about to walk.
class NavMeshHelper : public Engine::Component {
public:
    static Engine::Ref<NavMeshHelper> Instance;

    // The world changed since the map was made.
    bool IsDirty = true;

    bool IsPointInNavMeshArea(Engine::Vector2 point) const;
    void RebuildNavMesh(Engine::Vector2 point);

protected:
    void OnCreated() override;

private:
    Engine::Ref<Engine::Collider> _navMeshArea;
    Engine::Ref<Engine::NavigationSurface> _navMeshSurface;

    REFLECTED
};

}
