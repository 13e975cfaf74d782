#pragma once
#include "engine/object/Object.h"
#include "engine/routine/Tween.h"

namespace Util::ExtensionMethods {

// The axes that a glide or a turn changes; along the others the object stays as it is.
struct Axes {
    bool X = true, Y = true, Z = true;

    Engine::Vector3 Choose(Engine::Vector3 changed, Engine::Vector3 kept) const {
        return {X ? changed.X : kept.X, Y ? changed.Y : kept.Y, Z ? changed.Z : kept.Z};
    }
};

struct TransformExtensions {
    // Any object above it; none counts as above everything.
    static bool HasParent(const Engine::Object& object, Engine::Ref<Engine::Object> parent);
    static bool HasAnyParent(const Engine::Object& object, const std::vector<Engine::Ref<Engine::Object>>& parents);
    static std::string GetHierarchyPath(const Engine::Object& object) { return object.Path(); }
    static void SetWorldScale(Engine::Object& object, Engine::Vector3 worldScale);

    // Reaches a target that may move meanwhile, and stands this far from it in the world. Without its target it stays where it is.
    static Engine::Tween DOMoveInTargetLocalSpace(
        Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localOffset, float duration, Axes axes = {});
    // Turns with a target that may turn meanwhile.
    static Engine::Tween DORotateInTargetLocalSpace(
        Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localRotation, float duration, Axes axes = {});
};

struct GameObjectExtensions {
    // Of the object and of everything below it.
    static void SetLayerRecursively(Engine::Object& object, int layer);
};

struct ComponentExtensions {
    static bool IsThisOrGameObjectNull(Engine::Ref<Engine::Component> component) { return !component || component->Owner().IsMarked(); }
};

}
