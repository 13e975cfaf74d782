/*
 * Shares pointer gestures between this scroll view and the nearest one above it. OnBeginDrag
 * decides once by the direction of the first movement and keeps the answer in _routeToParent,
 * which OnDrag and OnEndDrag follow. OnScroll decides anew for each event.
 */
#include "game/ui/framework/NestedScrollRect.h"

#include "engine/object/Reflect.h"

REFLECT(UI::NestedScrollRect, Engine::ScrollView)
END

namespace UI {

void NestedScrollRect::OnCreated() {
    ScrollView::OnCreated();
    if (const auto parent = Owner().Parent()) _parentScrollRect = parent->FindAbove<Engine::ScrollView>();
}

// Answers false without an outer view, so callers may use _parentScrollRect unchecked after true.
// A tie stays here: in a horizontal view (3, -8) goes out, (5, 5) doesn't.
bool NestedScrollRect::BelongsToParent(Engine::Vector2 movement) const {
    if (!_parentScrollRect) return false;
    const float x = std::abs(movement.X), y = std::abs(movement.Y);
    return IsHorizontal() ? y > x : x > y;
}

void NestedScrollRect::OnPotentialDrag(const Engine::PointerEvent& event) {
    // Both are told, as the direction isn't known yet.
    if (_parentScrollRect) _parentScrollRect->OnPotentialDrag(event);
    ScrollView::OnPotentialDrag(event);
}

void NestedScrollRect::OnBeginDrag(const Engine::PointerEvent& event) {
    _routeToParent = BelongsToParent(event.Delta);
    if (_routeToParent) _parentScrollRect->OnBeginDrag(event);
    else ScrollView::OnBeginDrag(event);
}

void NestedScrollRect::OnDrag(const Engine::PointerEvent& event) {
    if (_routeToParent) _parentScrollRect->OnDrag(event);
    else ScrollView::OnDrag(event);
}

void NestedScrollRect::OnEndDrag(const Engine::PointerEvent& event) {
    if (_routeToParent) _parentScrollRect->OnEndDrag(event);
    else ScrollView::OnEndDrag(event);
    _routeToParent = false;
}

void NestedScrollRect::OnScroll(const Engine::PointerEvent& event) {
    if (BelongsToParent(event.Scroll)) _parentScrollRect->OnScroll(event);
    else ScrollView::OnScroll(event);
}

}
