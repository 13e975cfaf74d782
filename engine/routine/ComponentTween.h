#pragma once
#include "engine/object/Object.h"
#include "engine/routine/Tween.h"

namespace Engine {

// For ready-made tweens of a component's value: the component is owner and target, its object the link. `get` and `set` take
// the component: `TweenOf(group, [](auto& g) { return g.Alpha(); }, [](auto& g, float a) { g.SetAlpha(a); }, 1.0f, 0.5f)`.
template <class T, class Get, class Set, class Value>
Tween TweenOf(T& component, Get get, Set set, Value end, float duration) {
    T* const target = &component;
    return Tween::To(
        target, [target, get] { return get(*target); }, [target, set](Value value) { set(*target, value); }, end, duration)
        .SetTarget(target)
        .SetLink(Ref<Object>(&component.Owner()));
}

}
