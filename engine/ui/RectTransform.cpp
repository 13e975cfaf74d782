/*
 * Turns anchors, pivot, anchored position and size delta into the object's local position and a
 * cached size. The setters store their fields and call Update, which places the object and, if
 * size or pivot changed, goes on to the child rectangles, the parts and the layout. As its
 * object's placement listener, the transform also translates positions written directly to the
 * object back into the anchored position. The layout queries combine the answers of the enabled
 * parts.
 */
#include "engine/ui/RectTransform.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Layout.h"

#include <array>

REFLECT(Engine::RectTransform, Engine::Component)
    FIELD(_anchorMin)
    FIELD(_anchorMax)
    FIELD(_pivot)
    FIELD(_anchoredPosition)
    FIELD(_sizeDelta)
END

namespace Engine {

RectTransform::~RectTransform() {
    if (_object) _object->SetPlacementListener(nullptr);
}

// The cast relies on nothing but a RectTransform being registered as a placement listener.
RectTransform* RectTransform::Of(const Object& object) { return static_cast<RectTransform*>(object.GetPlacementListener()); }

RectTransform* RectTransform::Outer() const {
    const Object* parent = Owner().Parent().Get();
    return parent ? Of(*parent) : nullptr;
}

// --- writing ---

void RectTransform::SetAnchorMax(Vector2 anchor) { SetAnchors(_anchorMin, anchor); }

void RectTransform::SetAnchors(Vector2 minimum, Vector2 maximum) {
    if (minimum == _anchorMin && maximum == _anchorMax) return;
    _anchorMin = minimum;
    _anchorMax = maximum;
    Update();
}

void RectTransform::SetPivot(Vector2 pivot) {
    if (pivot == _pivot) return;
    _pivot = pivot;
    Update();
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    if (position == _anchoredPosition) return;
    _anchoredPosition = position;
    Update();
}

void RectTransform::SetSizeDelta(Vector2 size) {
    if (size == _sizeDelta) return;
    _sizeDelta = size;
    Update();
}

void RectTransform::SetOffsetMin(Vector2 offset) {
    // The upper right corner stays: with pivot 0.5, a move by 10 takes 10 off the size and shifts
    // the pivot by 5, which leaves OffsetMax unchanged.
    const Vector2 moved = offset - OffsetMin();
    _sizeDelta -= moved;
    _anchoredPosition += moved * (Vector2{1, 1} - _pivot);
    Update();
}

void RectTransform::SetOffsetMax(Vector2 offset) {
    const Vector2 moved = offset - OffsetMax();
    _sizeDelta += moved;
    _anchoredPosition += moved * _pivot;
    Update();
}

void RectTransform::SetSize(Axis axis, float size) {
    const RectTransform* outer = Outer();
    // The span is what the anchors alone give. In a parent 400 wide, anchors 0.25 and 0.75 span
    // 200, so a size of 150 is stored as a delta of -50.
    const float span = outer ? Along(outer->_size, axis) * (Along(_anchorMax, axis) - Along(_anchorMin, axis)) : 0;
    Vector2 delta = _sizeDelta;
    Along(delta, axis) = size - span;
    SetSizeDelta(delta);
}

void RectTransform::Fill() {
    _anchorMin = _anchoredPosition = _sizeDelta = {};
    _anchorMax = {1, 1};
    Update();
}

void RectTransform::Place(Axis axis, float fromEdge, float size) {
    // Vertical distances count down from the upper edge while Y grows upwards, hence the other
    // sign: distance 10, size 40 and pivot 0.5 give position 30 horizontally and -30 vertically.
    const float anchor = axis == Axis::Horizontal ? 0.0f : 1.0f;
    const float pivot = Along(_pivot, axis);
    const float position = axis == Axis::Horizontal ? fromEdge + size * pivot : -fromEdge - size * (1 - pivot);
    if (Along(_anchorMin, axis) == anchor && Along(_anchorMax, axis) == anchor && Along(_sizeDelta, axis) == size &&
        Along(_anchoredPosition, axis) == position)
        return;
    Along(_anchorMin, axis) = Along(_anchorMax, axis) = anchor;
    Along(_sizeDelta, axis) = size;
    Along(_anchoredPosition, axis) = position;
    Update();
}

// --- following the parent ---

Vector2 RectTransform::AnchorPoint() const {
    // The pivot picks a point between the two anchors. In a parent reaching from -100 to 100,
    // anchors 0 and 1 with pivot 0.25 give -50.
    const RectTransform* outer = Outer();
    if (!outer) return {};
    const Rect rect = outer->LocalRect();
    return rect.Position() + rect.Size() * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
}

void RectTransform::Update() {
    if (!_object) return;  // fields of a template that is still being built
    const RectTransform* outer = Outer();
    const Vector2 size = (outer ? outer->_size * (_anchorMax - _anchorMin) : Vector2{}) + _sizeDelta;
    const Vector2 position = AnchorPoint() + _anchoredPosition;
    // The flag makes OnLocalPositionSet ignore this write; otherwise it would recompute the
    // anchored position that is just being applied.
    _isPlacing = true;
    _object->SetLocalPosition({position.X, position.Y, _object->LocalPosition().Z});
    _isPlacing = false;
    // Children depend on size and pivot, as LocalRect is counted from the pivot. A mere move ends
    // here, since they follow it through the object's own transform.
    if (size == _size && _pivot == _placedPivot) return;
    _size = size;
    _placedPivot = _pivot;
    const auto& children = _object->ChildPointers();
    for (std::size_t i = 0; i < children.size(); ++i)
        if (RectTransform* inner = Of(*children[i])) inner->Update();
    ForEachPart([](UiComponent& part) { part.OnRectChanged(); });
    Layout::MarkResized(*this);
}

void RectTransform::OnBuilt() {
    if (_object) return;
    _object = &Owner();
    _object->SetPlacementListener(this);
    _outer = Outer();
    Update();
    // Update may have returned before reaching the children. Those built earlier had no outer
    // rectangle yet, so they are updated here in any case.
    for (Object* child : _object->ChildPointers())
        if (RectTransform* inner = Of(*child)) inner->Update();
}

void RectTransform::OnEnabled() { Layout::Mark(*this); }
void RectTransform::OnDisabled() { Layout::Mark(*this); }

void RectTransform::OnLocalPositionSet() {
    // The reverse of the placement in Update: with the anchor point at 50, a local position of 80
    // is stored as 30.
    if (!_isPlacing) _anchoredPosition = Vector2(_object->LocalPosition()) - AnchorPoint();
}

void RectTransform::OnParentChanged(bool keepsWorldPlacement) {
    // Still the previous parent's rectangle, whose group has lost a member and must be arranged
    // again too.
    if (_outer) Layout::Mark(*_outer);
    _outer = Outer();
    // This must come before Update, which would otherwise apply the old anchored position within
    // the new parent.
    if (keepsWorldPlacement) OnLocalPositionSet();
    Update();
    Layout::Mark(*this);
    TellContextChanged();
}

void RectTransform::OnChildrenReordered() { Layout::Mark(*this); }

// --- reading ---

void RectTransform::GetWorldCorners(std::span<Vector3, 4> corners) const {
    const Rect rect = LocalRect();
    const Matrix& toWorld = Owner().LocalToWorld();
    corners[0] = toWorld.Point({rect.X, rect.Y});
    corners[1] = toWorld.Point({rect.X, rect.Top()});
    corners[2] = toWorld.Point({rect.Right(), rect.Top()});
    corners[3] = toWorld.Point({rect.Right(), rect.Y});
}

Rect RectTransform::WorldBounds() const {
    std::array<Vector3, 4> corners;
    GetWorldCorners(corners);
    const auto [left, right] = std::minmax({corners[0].X, corners[1].X, corners[2].X, corners[3].X});
    const auto [bottom, top] = std::minmax({corners[0].Y, corners[1].Y, corners[2].Y, corners[3].Y});
    return {left, bottom, right - left, top - bottom};
}

bool RectTransform::ContainsScreenPoint(Vector2 screenPoint) const { return LocalRect().Contains(ScreenToLocal(screenPoint)); }

// --- parts ---

void RectTransform::AddPart(UiComponent& part) {
    // Drops dead references and an earlier entry of the same part, so that a part added twice is
    // heard once.
    std::erase_if(_parts, [&](const Ref<UiComponent>& old) { return !old || old == &part; });
    _parts.emplace_back(&part);
}

void RectTransform::Narrow(UiContext& context) const {
    ForEachPart([&](const UiComponent& part) { part.Narrow(context); });
}

void RectTransform::ChangeLook(PictureLook& look) const {
    ForEachPart([&](const UiComponent& part) { part.ChangeLook(look); });
}

void RectTransform::TellContextChanged() {
    ForEachPart([](UiComponent& part) { part.OnContextChanged(); });
    const auto& children = Owner().ChildPointers();
    for (std::size_t i = 0; i < children.size(); ++i)
        if (RectTransform* inner = Of(*children[i])) inner->TellContextChanged();
}

// --- layout ---

RoomWish RectTransform::Wish(Axis axis) const {
    RoomWish all;
    // Each number remembers the highest priority heard for it. Negative wishes are skipped, a
    // higher priority replaces, and an equal one keeps the larger: 50 and 80 at priority 0 give
    // 80, then 30 at priority 1 gives 30.
    int minimumPriority = -1, preferredPriority = -1, flexiblePriority = -1;
    const auto hear = [](float& number, int& heard, float wish, int priority) {
        if (wish < 0 || priority < heard) return;
        number = priority > heard ? wish : std::max(number, wish);
        heard = priority;
    };
    ForEachPart([&](const UiComponent& part) {
        const RoomWish wish = part.Wish(axis);
        hear(all.Minimum, minimumPriority, wish.Minimum, wish.Priority);
        hear(all.Preferred, preferredPriority, wish.Preferred, wish.Priority);
        hear(all.Flexible, flexiblePriority, wish.Flexible, wish.Priority);
    });
    // A minimum of 60 raises a preferred size of 40 to 60.
    if (all.Minimum >= 0) all.Preferred = std::max(all.Preferred, all.Minimum);
    return all;
}

bool RectTransform::ArrangesChildren() const {
    bool arranges = false;
    ForEachPart([&](const UiComponent& part) { arranges = arranges || part.ArrangesChildren(); });
    return arranges;
}

bool RectTransform::NeedsLayout() const {
    bool needs = false;
    ForEachPart([&](const UiComponent& part) { needs = needs || part.NeedsLayout(); });
    return needs;
}

bool RectTransform::TakesPartInLayout() const {
    // One enabled part that stands outside is enough to take the element out.
    bool outside = false;
    ForEachPart([&](const UiComponent& part) { outside = outside || part.StandsOutsideLayout(); });
    return !outside && _object->IsActive() && !_object->IsMarked();
}

}
