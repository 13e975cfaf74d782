#pragma once
#include "engine/object/Component.h"

namespace Util::Culling {

// Something that only matters while the player can see it. Cull(true) when it comes into view, Cull(false) when it leaves.
class CullingBehaviour : public Engine::Component {
public:
    virtual void Cull(bool visible) = 0;

protected:
    void OnEnabled() override;

    bool enableCulling = true;
    bool isStatic = false;
    float cullingRadius = 1;
    Engine::Vector3 offset;

    REFLECTED
};

}
