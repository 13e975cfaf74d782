#include "game/presentation/CullingBehaviour.h"

#include "engine/object/Reflect.h"

REFLECT(Util::Culling::CullingBehaviour, Engine::Component)
    FIELD(enableCulling)
    FIELD(isStatic)
    FIELD(cullingRadius)
    FIELD(offset)
END

namespace Util::Culling {

// Without a culling manager everything counts as seen.
void CullingBehaviour::OnEnabled() {
    Component::OnEnabled();
    if (enableCulling) Cull(true);
}

}
