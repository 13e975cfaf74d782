#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"

#include <optional>

namespace Engine {
class Component;
class RectTransform;
}

namespace UI::Util {

// A length as a part of a rectangle's width or height; none when it is switched off or follows neither.
inline std::optional<float> PartOf(Engine::Vector2 size, bool isOn, bool usesWidth, bool usesHeight, float percentage) {
    if (!isOn || (!usesWidth && !usesHeight)) return {};
    return (usesWidth ? size.X : size.Y) * percentage;
}

// What a helper measures by: the rectangle that it was given, else the one around its own; nothing when there is neither.
Engine::Vector2 ReferenceSizeOf(const Engine::Component& helper, const Engine::Ref<Engine::RectTransform>& reference);

}
