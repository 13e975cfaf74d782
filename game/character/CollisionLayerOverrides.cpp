/*
 * Lists the seven layer settings for reflection and hands them to a collider in one call. The
 * struct keeps no link to the collider, so fields that change later need another ApplyToCollider
 * to take effect.
 */
#include "game/character/CollisionLayerOverrides.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"

REFLECT(Character::CollisionLayerOverrides)
    FIELD(LayerOrderPriority)
    FIELD(IncludeLayers)
    FIELD(ExcludeLayers)
    FIELD(ForceSendLayers)
    FIELD(ForceReceiveLayers)
    FIELD(ContactCaptureLayers)
    FIELD(CallbackLayers)
END

namespace Character {

// The collider is used unchecked, so it must not be null. All seven values go over together,
// including those still at their defaults, such as a priority of 0.
void CollisionLayerOverrides::ApplyToCollider(Engine::Ref<Engine::Collider> collider) const {
    collider->SetLayerOverrides({.Priority = LayerOrderPriority,
        .Include = IncludeLayers,
        .Exclude = ExcludeLayers,
        .ForceSend = ForceSendLayers,
        .ForceReceive = ForceReceiveLayers,
        .ContactCapture = ContactCaptureLayers,
        .Callback = CallbackLayers});
}

}
