/*
 * Ties a rectangle to another one again at each late update, by two separate components.
 * RelativeRectTransform turns a side of the other rectangle into a fraction of its own parent and
 * sets one anchor to it. FollowRectSize copies width, height or both.
 */
#include "game/ui/framework/RelativeRectTransform.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT_ENUM(UI::Util::RelativeRectTransformSide, Left, Right, Top, Bottom)
REFLECT(UI::Util::RelativeRectTransform, Engine::Component)
    FIELD(_relativeTransform)
    FIELD(_localSide)
    FIELD(_relativeSide)
    FIELD(_offset)
    FIELD(_rectTransform)
END
REFLECT(UI::Util::FollowRectSize, Engine::Component)
    FIELD(_rectTransformToFollow)
    FIELD(_followWidth)
    FIELD(_followHeight)
END

namespace UI::Util {

void RelativeRectTransform::OnCreated() {
    Component::OnCreated();
    if (!_rectTransform) _rectTransform = Engine::RectTransform::Of(Owner());
}

void RelativeRectTransform::OnLate() {
    if (!_rectTransform || !_relativeTransform) return;
    const Engine::RectTransform* const parent = _rectTransform->Outer();
    if (!parent) return;
    Engine::Vector3 corners[4];
    _relativeTransform->GetWorldCorners(corners);
    // The corners are brought into the parent's space and bounded there, so the other rectangle
    // may hang under a different parent or be turned. The first corner starts the bounds; starting
    // from zero would always include the parent's pivot.
    Engine::Vector2 low, high;
    for (std::size_t i = 0; i < 4; ++i) {
        const Engine::Vector2 corner = parent->Owner().PointToLocal(corners[i]);
        low = i == 0 ? corner : Engine::Vector2{std::min(low.X, corner.X), std::min(low.Y, corner.Y)};
        high = i == 0 ? corner : Engine::Vector2{std::max(high.X, corner.X), std::max(high.Y, corner.Y)};
    }
    const Engine::Vector2 size = parent->Size(), pivot = parent->Pivot();
    // Local coordinates count from the parent's pivot, anchors from its lower left corner. With a
    // width of 200, a pivot of 0.5, a side at 50 and an offset of 10 this gives (100 + 50 + 10) /
    // 200 = 0.8. A parent without length gives the middle instead of a division by zero.
    const auto fraction = [&](float side, float length, float around) {
        return length == 0 ? 0.5f : (around * length + side + _offset) / length;
    };
    Engine::Vector2 anchor;
    switch (_relativeSide) {
        case RelativeRectTransformSide::Left: anchor.X = fraction(low.X, size.X, pivot.X); break;
        case RelativeRectTransformSide::Right: anchor.X = fraction(high.X, size.X, pivot.X); break;
        case RelativeRectTransformSide::Top: anchor.Y = fraction(high.Y, size.Y, pivot.Y); break;
        case RelativeRectTransformSide::Bottom: anchor.Y = fraction(low.Y, size.Y, pivot.Y); break;
    }
    // Only the anchor of the local side changes. Both sides must lie on the same axis, as only
    // that coordinate was worked out above.
    Engine::Vector2 anchorMin = _rectTransform->AnchorMin(), anchorMax = _rectTransform->AnchorMax();
    switch (_localSide) {
        case RelativeRectTransformSide::Left: anchorMin.X = anchor.X; break;
        case RelativeRectTransformSide::Right: anchorMax.X = anchor.X; break;
        case RelativeRectTransformSide::Top: anchorMax.Y = anchor.Y; break;
        case RelativeRectTransformSide::Bottom: anchorMin.Y = anchor.Y; break;
    }
    _rectTransform->SetAnchors(anchorMin, anchorMax);
    _rectTransform->SetAnchoredPosition({});
}

void FollowRectSize::OnCreated() {
    Component::OnCreated();
    _rectTransform = Engine::RectTransform::Of(Owner());
}

void FollowRectSize::OnLate() {
    // With either switch on, the rectangle to follow must have been set.
    if (_followWidth) _rectTransform->SetWidth(_rectTransformToFollow->Width());
    if (_followHeight) _rectTransform->SetHeight(_rectTransformToFollow->Height());
}

}
