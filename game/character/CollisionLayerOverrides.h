#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/scene/LayerMask.h"

namespace Engine {
class Collider;
}

namespace Character {

// What a collider does with the layers of others, as designers set it for one situation.
struct CollisionLayerOverrides {
    int LayerOrderPriority = 0;
    Engine::LayerMask IncludeLayers{}, ExcludeLayers{};
    Engine::LayerMask ForceSendLayers = Engine::LayerMask::Everything(), ForceReceiveLayers = Engine::LayerMask::Everything();
    Engine::LayerMask ContactCaptureLayers = Engine::LayerMask::Everything(), CallbackLayers = Engine::LayerMask::Everything();

    void ApplyToCollider(Engine::Ref<Engine::Collider> collider) const;
};

}
