/*
 * Gathers anchors, offsets, pivot, position and scale into one value that can outlive the moment
 * it was copied from a rectangle.
 */
#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Vector.h"

namespace Engine {
class RectTransform;
}

namespace UI::Util {

// The whole placement of a rectangle, to keep, to blend and to put back.
struct RectPosition {
    Engine::Vector2 AnchorMin, AnchorMax, OffsetMin, OffsetMax, Pivot, AnchoredPosition;
    // Starts at 1, since a scale of 0 would shrink the rectangle to nothing.
    Engine::Vector3 LocalScale{1, 1, 1};

    static RectPosition Lerp(const RectPosition& a, const RectPosition& b, float t);
};

struct RectPositionExtensions {
    static void SetPosition(Engine::RectTransform& rectangle, const RectPosition& position);
    static void SetPosition(const RectPosition& position, Engine::RectTransform& rectangle) { SetPosition(rectangle, position); }
    static RectPosition CopyPosition(const Engine::RectTransform& rectangle);
};

}
