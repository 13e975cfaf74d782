#pragma once
#include "engine/object/Object.h"
#include "engine/routine/Tween.h"

namespace Util::ExtensionMethods {

struct TransformExtensions {
    // Any object above it; none counts as above everything.
    static bool HasParent(const Engine::Object& object, Engine::Ref<Engine::Object> parent);
    static bool HasAnyParent(const Engine::Object& object, const std::vector<Engine::Ref<Engine::Object>>& parents);
    static std::string GetHierarchyPath(const Engine::Object& object) { return object.Path(); }
    static void SetWorldScale(Engine::Object& object, Engine::Vector3 worldScale);

    // Reaches a target that may move meanwhile, and stands this far from it in the world.
    static Engine::Tween DOMoveInTargetLocalSpace(
        Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localOffset, float duration, bool keepsDepth = false);
    // Turns with a target that may turn meanwhile.
    static Engine::Tween DORotateInTargetLocalSpace(
        Engine::Object& object, Engine::Ref<Engine::Object> target, Engine::Vector3 localRotation, float duration);
};

struct GameObjectExtensions {
    // Of the object and of everything below it.
    static void SetLayerRecursively(Engine::Object& object, int layer);
};

struct ComponentExtensions {
    static bool IsThisOrGameObjectNull(Engine::Ref<Engine::Component> component) { return !component || component->Owner().IsMarked(); }
};

}
