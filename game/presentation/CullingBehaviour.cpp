/*
 * Ties an object's enabled time to a culling sphere and passes changes of visibility on to Cull.
 * Enabling registers the sphere and disabling removes it. Objects that aren't static also run a
 * routine that sends the sphere's current place and size at every physics step.
 */
#include "game/presentation/CullingBehaviour.h"

#include "engine/object/Reflect.h"
#include "game/presentation/CullingComponent.h"

REFLECT_ENUM(Util::Culling::ScalingType, None, Global, Local)

REFLECT(Util::Culling::CullingBehaviour, Engine::Component)
    FIELD(enableCulling)
    FIELD(isStatic)
    FIELD(cullingRadius)
    FIELD(scalingType)
    FIELD(offset)
END
REFLECT(Util::Culling::CullingEventBehaviour, Util::Culling::CullingBehaviour)
    FIELD(_onVisible)
    FIELD(_onNotVisible)
END

namespace Util::Culling {

Engine::Vector3 CullingBehaviour::CullingPosition() const {
    const Engine::Vector3 position = Owner().Position(), scale = Owner().LocalScale();
    switch (scalingType) {
        case ScalingType::Global: return Owner().PointToWorld(offset);
        // Scales the offset but doesn't turn it with the object: offset (1, 0, 0) at scale 2 lies
        // 2 along the world's X.
        case ScalingType::Local: return position + Engine::Vector3(offset.X * scale.X, offset.Y * scale.Y, offset.Z * scale.Z);
        default: return position + offset;
    }
}

float CullingBehaviour::CullingRadius() const {
    if (scalingType == ScalingType::None) return cullingRadius;
    const Engine::Vector3 scale = scalingType == ScalingType::Global ? Owner().WorldScale() : Owner().LocalScale();
    // The larger of width and height counts, and depth is ignored: radius 10 at scale (2, 3, 1)
    // becomes 30.
    return cullingRadius * std::max(scale.X, scale.Y);
}

void CullingBehaviour::SetupCulling() {
    if (!enableCulling) return;
    if (!_cullingComponent) _cullingComponent = Engine::MakeShared<CullingComponent>();
    // The second callback runs on registration, so the object starts out culled until its
    // visibility is known.
    _cullingComponent->Setup(
        CullingPosition(), CullingRadius(), {this, [this](bool isVisible) { Cull(isVisible); }}, {this, [this] { Cull(false); }});
}

void CullingBehaviour::OnEnabled() {
    Component::OnEnabled();
    SetupCulling();
    if (!isStatic) moveRoutine = StartRoutine(MoveRoutine());
}

void CullingBehaviour::OnDisabled() {
    // Drops the callbacks without a last Cull(false).
    if (_cullingComponent) _cullingComponent->CleanUp();
    moveRoutine.Stop();
    Component::OnDisabled();
}

Engine::Routine CullingBehaviour::MoveRoutine() {
    while (true) {
        if (_cullingComponent) _cullingComponent->UpdatePositionAndRadius(CullingPosition(), CullingRadius());
        co_await Engine::PhysicsStep();
    }
}

}
