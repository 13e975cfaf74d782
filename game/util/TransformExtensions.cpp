/*
 * Asks about an object's place in the tree, sets scale and layer, and builds tweens that keep up
 * with a moving target. The tweens run on the difference between object and target; each step adds
 * the target's present state to it, so what the target does meanwhile is included. They check the
 * target at every step, since it may be gone before the end.
 */
#include "game/util/TransformExtensions.h"

namespace Util::ExtensionMethods {

bool TransformExtensions::HasAnyParent(const Engine::Object& object, const std::vector<Engine::Ref<Engine::Object>>& parents) {
    // An empty list gives false, but an empty entry in it gives true, as HasParent does for none.
    return std::any_of(parents.begin(), parents.end(), [&](const auto& parent) { return HasParent(object, parent); });
}

bool TransformExtensions::HasParent(const Engine::Object& object, Engine::Ref<Engine::Object> parent) {
    // The object itself is ruled out first, so it isn't its own parent.
    return !parent || (parent != &object && object.IsBelow(*parent));
}

void TransformExtensions::SetWorldScale(Engine::Object& object, Engine::Vector3 worldScale) {
    if (const auto parent = object.Parent()) {
        const Engine::Vector3 outer = parent->WorldScale();
        // Scales multiply down the tree: a world scale of 6 below a parent of 2 needs a local 3.
        // The parent's scale must not be zero on an axis.
        worldScale = {worldScale.X / outer.X, worldScale.Y / outer.Y, worldScale.Z / outer.Z};
    }
    object.SetLocalScale(worldScale);
}

Engine::Tween TransformExtensions::DOMoveInTargetLocalSpace(
    Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localOffset, float duration, Axes axes) {
    const Engine::Ref<Engine::Object> mover = &object;
    return Engine::Tween::To(
        mover, [mover, target] { return target ? mover->Position() - target->Position() : Engine::Vector3(); },
        [mover, target, axes](Engine::Vector3 offset) {
            // Axes that are left out take the mover's present position, so other code can still
            // move it along them.
            if (target) mover->SetPosition(axes.Choose(target->Position() + offset, mover->Position()));
        },
        localOffset, duration)
        .SetLink(mover);
}

Engine::Tween TransformExtensions::DORotateInTargetLocalSpace(
    Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localRotation, float duration, Axes axes) {
    const Engine::Ref<Engine::Object> turner = &object;
    return Engine::Tween::To(
        turner,
        [turner, target] {
            return target ? Engine::Quaternion::FromEuler(turner->Rotation().Euler() - target->Rotation().Euler()) : Engine::Quaternion();
        },
        [turner, target, axes](Engine::Quaternion relative) {
            if (!target) return;
            const Engine::Quaternion turned = relative * target->Rotation(), kept = turner->Rotation();
            const Engine::Vector3 parts = axes.Choose({turned.X, turned.Y, turned.Z}, {kept.X, kept.Y, kept.Z});
            turner->SetRotation({parts.X, parts.Y, parts.Z, turned.W});
        },
        Engine::Quaternion::FromEuler(localRotation), duration)
        .SetLink(turner);
}

void GameObjectExtensions::SetLayerRecursively(Engine::Object& object, int layer) {
    object.SetLayer(layer);
    // Calls itself for each child, so it goes as deep as the tree.
    for (const auto& child : object.Children()) SetLayerRecursively(*child, layer);
}

}
