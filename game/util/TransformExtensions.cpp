#include "game/util/TransformExtensions.h"

namespace Util::ExtensionMethods {

bool TransformExtensions::HasAnyParent(const Engine::Object& object, const std::vector<Engine::Ref<Engine::Object>>& parents) {
    return std::any_of(parents.begin(), parents.end(), [&](const auto& parent) { return HasParent(object, parent); });
}

bool TransformExtensions::HasParent(const Engine::Object& object, Engine::Ref<Engine::Object> parent) {
    return !parent || (parent != &object && object.IsBelow(*parent));
}

void TransformExtensions::SetWorldScale(Engine::Object& object, Engine::Vector3 worldScale) {
    if (const auto parent = object.Parent()) {
        const Engine::Vector3 outer = parent->WorldScale();
        worldScale = {worldScale.X / outer.X, worldScale.Y / outer.Y, worldScale.Z / outer.Z};
    }
    object.SetLocalScale(worldScale);
}

Engine::Tween TransformExtensions::DOMoveInTargetLocalSpace(
    Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localOffset, float duration, bool keepsDepth) {
    const Engine::Ref<Engine::Object> mover = &object;
    return Engine::Tween::To(
        mover, [mover, target] { return mover->Position() - target->Position(); },
        [mover, target, keepsDepth](Engine::Vector3 offset) {
            Engine::Vector3 place = target->Position() + offset;
            if (keepsDepth) place.Z = mover->Position().Z;
            mover->SetPosition(place);
        },
        localOffset, duration)
        .SetLink(mover);
}

Engine::Tween TransformExtensions::DORotateInTargetLocalSpace(
    Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localRotation, float duration) {
    const Engine::Ref<Engine::Object> turner = &object;
    return Engine::Tween::To(
        turner, [turner, target] { return Engine::Quaternion::FromEuler(turner->Rotation().Euler() - target->Rotation().Euler()); },
        [turner, target](Engine::Quaternion relative) { turner->SetRotation(relative * target->Rotation()); },
        Engine::Quaternion::FromEuler(localRotation), duration)
        .SetLink(turner);
}

void GameObjectExtensions::SetLayerRecursively(Engine::Object& object, int layer) {
    object.SetLayer(layer);
    for (const auto& child : object.Children()) SetLayerRecursively(*child, layer);
}

}
