/*
 * Reads a rectangle's placement into a plain value, mixes two such values and writes one back.
 * CopyPosition and SetPosition mirror each other over the same seven values, so a field added to
 * one belongs in the other, in Lerp and in the reflected list.
 */
#include "game/ui/framework/RectPosition.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(UI::Util::RectPosition)
    FIELD(AnchorMin)
    FIELD(AnchorMax)
    FIELD(OffsetMin)
    FIELD(OffsetMax)
    FIELD(Pivot)
    FIELD(AnchoredPosition)
    FIELD(LocalScale)
END

namespace UI::Util {

RectPosition RectPosition::Lerp(const RectPosition& a, const RectPosition& b, float t) {
    // Beyond the ends nothing overshoots: 1.5 counts as 1, -0.2 as 0.
    t = std::clamp(t, 0.0f, 1.0f);
    const auto blend = [t](const auto& from, const auto& to) { return from + (to - from) * t; };
    // Must keep the order in which the fields are declared: six of them share a type, so a swap
    // would still compile.
    return {blend(a.AnchorMin, b.AnchorMin), blend(a.AnchorMax, b.AnchorMax), blend(a.OffsetMin, b.OffsetMin),
        blend(a.OffsetMax, b.OffsetMax), blend(a.Pivot, b.Pivot), blend(a.AnchoredPosition, b.AnchoredPosition),
        blend(a.LocalScale, b.LocalScale)};
}

void RectPositionExtensions::SetPosition(Engine::RectTransform& rectangle, const RectPosition& position) {
    rectangle.Owner().SetLocalScale(position.LocalScale);
    rectangle.SetPivot(position.Pivot);
    rectangle.SetAnchors(position.AnchorMin, position.AnchorMax);
    rectangle.SetOffsetMin(position.OffsetMin);
    rectangle.SetOffsetMax(position.OffsetMax);
    rectangle.SetAnchoredPosition(position.AnchoredPosition);
}

RectPosition RectPositionExtensions::CopyPosition(const Engine::RectTransform& rectangle) {
    return {rectangle.AnchorMin(), rectangle.AnchorMax(), rectangle.OffsetMin(), rectangle.OffsetMax(), rectangle.Pivot(),
        rectangle.AnchoredPosition(), rectangle.Owner().LocalScale()};
}

}
