#pragma once
#include "engine/ui/UiComponent.h"

#include <span>

namespace Engine {

// The rectangle of an interface element. Its size follows the parent's rectangle by the anchors, which are fractions of it:
//
//     size = parent size x (anchor maximum - anchor minimum) + size delta
//
// and its pivot stands at the anchored position, counted from the point that the anchors and the pivot name in the parent.
// Below a canvas, world units are screen pixels, counted from the lower left corner.
class RectTransform final : public Component, private PlacementListener {
public:
    ~RectTransform() override;

    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    Vector2 Pivot() const { return _pivot; }
    Vector2 AnchoredPosition() const { return _anchoredPosition; }
    Vector2 SizeDelta() const { return _sizeDelta; }
    // Writing anchors or pivot keeps anchored position and size delta.
    void SetAnchorMax(Vector2 anchor);
    void SetAnchors(Vector2 minimum, Vector2 maximum);
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 size);

    // From the anchors to the rectangle's lower left and upper right corner.
    Vector2 OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2{1, 1} - _pivot); }
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    // Width or height, with the anchors as they are.
    void SetWidth(float width) { SetSize(Axis::Horizontal, width); }
    void SetHeight(float height) { SetSize(Axis::Vertical, height); }
    void SetSize(Axis axis, float size);
    // Covers the parent.
    void Fill();
    // For groups: anchored to the parent's left or upper edge, this far from it.
    void Place(Axis axis, float fromEdge, float size);

    Vector2 Size() const { return _size; }
    float Width() const { return _size.X; }
    float Height() const { return _size.Y; }
    // In its own space, whose origin is the pivot.
    Rect LocalRect() const { return {-_pivot.X * _size.X, -_pivot.Y * _size.Y, _size.X, _size.Y}; }
    // Lower left, upper left, upper right, lower right.
    void GetWorldCorners(std::span<Vector3, 4> corners) const;
    // The upright rectangle around it, in world units.
    Rect WorldBounds() const;
    Vector2 ScreenToLocal(Vector2 screenPoint) const { return Owner().PointToLocal(screenPoint); }
    bool ContainsScreenPoint(Vector2 screenPoint) const;

    // The rectangle of the parent object; none when that has none.
    RectTransform* Outer() const;
    static RectTransform* Of(const Object& object);

    // What the element wants, all its parts heard.
    RoomWish Wish(Axis axis) const;
    float PreferredSize(Axis axis) const { return std::max(Wish(axis).Preferred, 0.0f); }
    // The elements that a group on this object places, in order: active, not marked for destruction, not set apart. Only during
    // a layout pass.
    const std::vector<RectTransform*>& Members() const { return _members; }
    // What this one wished for when the pass measured it.
    const RoomWish& MeasuredWish(Axis axis) const { return _measured[static_cast<int>(axis)]; }
    // Its own parts' share of a context; see UiComponent.
    void Narrow(UiContext& context) const;
    void ChangeLook(PictureLook& look) const;

protected:
    void OnBuilt() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Layout;
    friend class UiComponent;
    friend class UiWalk;

    void OnLocalPositionSet() override;
    void OnParentChanged(bool keepsWorldPlacement) override;
    void OnChildrenReordered() override;

    void AddPart(UiComponent& part);
    template <class Action>
    void ForEachPart(Action action) const;
    Vector2 AnchorPoint() const;
    void Update();
    void TellContextChanged();
    bool ArrangesChildren() const;
    bool NeedsLayout() const;
    bool TakesPartInLayout() const;

    Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition, _sizeDelta{100, 100};

    Vector2 _size, _placedPivot{0.5f, 0.5f};
    std::vector<Ref<UiComponent>> _parts;
    std::vector<RectTransform*> _members;
    RoomWish _measured[2];
    bool _needsMeasuring = false;
    Ref<Object> _object;
    Ref<RectTransform> _outer;  // as of the last change of parent
    bool _isPlacing = false;
    bool _isMarkedForLayout = false;

    REFLECTED
};

template <class Action>
void RectTransform::ForEachPart(Action action) const {
    // By index: a part may add another one.
    for (std::size_t i = 0; i < _parts.size(); ++i) {
        UiComponent* part = _parts[i].Get();
        if (part && part->IsEnabled()) action(*part);
    }
}

inline float& Along(Vector2& vector, Axis axis) { return axis == Axis::Horizontal ? vector.X : vector.Y; }
inline float Along(const Vector2& vector, Axis axis) { return axis == Axis::Horizontal ? vector.X : vector.Y; }

}
