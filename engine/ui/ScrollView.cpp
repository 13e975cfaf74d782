/*
 * Scrolls by writing the content's anchored position. A drag places the content relative to the
 * offsets saved in OnBeginDrag, with growing resistance past the ends. OnLate measures the
 * velocity while the drag lasts; afterwards it lets the content run on and closes whatever Gap
 * reports. It also invokes PositionChanged when the position, content or window differs from the
 * last report.
 */
#include "engine/ui/ScrollView.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::ScrollView, Engine::UiComponent)
    FIELD(PositionChanged)
    FIELD(_content)
    FIELD(_viewport)
    FIELD(_horizontal)
    FIELD(_vertical)
    FIELD(_wheelSensitivity)
    OPERATION(StopMovement)
END

namespace Engine {

static constexpr Axis Axes[] = {Axis::Horizontal, Axis::Vertical};

void ScrollView::SetContent(Ref<RectTransform> content) {
    _content = content;
    _velocity = {};
}

const RectTransform& ScrollView::Window() const { return _viewport ? *_viewport : Rectangle(); }

Rect ScrollView::ContentBounds() const {
    const RectTransform& window = Window();
    std::array<Vector3, 4> corners;
    _content->GetWorldCorners(corners);
    const Vector2 lower = window.ScreenToLocal(corners[0]), upper = window.ScreenToLocal(corners[2]);
    Rect bounds{lower.X, lower.Y, upper.X - lower.X, upper.Y - lower.Y};
    // Smaller content is extended according to its pivot. With a window 300 high and content 200
    // high at pivot 1, the lower edge goes down by 100 and the upper one stays.
    const Vector2 missing = window.Size() - bounds.Size();
    if (missing.X > 0) {
        bounds.X -= missing.X * _content->Pivot().X;
        bounds.Width += missing.X;
    }
    if (missing.Y > 0) {
        bounds.Y -= missing.Y * _content->Pivot().Y;
        bounds.Height += missing.Y;
    }
    return bounds;
}

Vector2 ScrollView::Gap(Vector2 movement) const {
    const Rect window = Window().LocalRect();
    Rect content = ContentBounds();
    content.X += movement.X;
    content.Y += movement.Y;
    Vector2 gap;
    if (_horizontal) {
        // ContentBounds is at least as large as the window, so only one end of an axis can stand
        // open. Content starting at 20 in a window starting at 0 gives a gap of -20.
        if (content.X > window.X) gap.X = window.X - content.X;
        else if (content.Right() < window.Right()) gap.X = window.Right() - content.Right();
    }
    if (_vertical) {
        if (content.Top() < window.Top()) gap.Y = window.Top() - content.Top();
        else if (content.Y > window.Y) gap.Y = window.Y - content.Y;
    }
    // What rounding leaves over is no gap.
    if (std::abs(gap.X) < 0.01f) gap.X = 0;
    if (std::abs(gap.Y) < 0.01f) gap.Y = 0;
    return gap;
}

// --- position ---

float ScrollView::PositionAlong(Axis axis) const {
    if (!_content) return 0;
    const Rect window = Window().LocalRect(), content = ContentBounds();
    // Content of 500 in a window of 300 hides 200; with 50 of that before the window, the position
    // is 0.25.
    const float hidden = Along(content.Size(), axis) - Along(window.Size(), axis);
    const float before = Along(window.Position(), axis) - Along(content.Position(), axis);
    if (hidden > 0.01f) return before / hidden;
    // Everything is to be seen: a list stands at its upper end, a line at its left one.
    return axis == Axis::Vertical ? 1.0f : 0.0f;
}

void ScrollView::SetPositionAlong(Axis axis, float position) {
    if (!_content) return;
    const Rect window = Window().LocalRect(), content = ContentBounds();
    const float hidden = Along(content.Size(), axis) - Along(window.Size(), axis);
    // With nothing hidden there is nowhere to scroll, and the velocity is left alone too.
    if (hidden <= 0.01f) return;
    Vector2 offset = _content->AnchoredPosition();
    Along(offset, axis) += Along(window.Position(), axis) - position * hidden - Along(content.Position(), axis);
    _content->SetAnchoredPosition(offset);
    Along(_velocity, axis) = 0;
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    SetHorizontalPosition(position.X);
    SetVerticalPosition(position.Y);
}

Vector2 ScrollView::ContentOffset() const { return _content ? _content->AnchoredPosition() : Vector2{}; }

void ScrollView::SetContentOffset(Vector2 offset) {
    if (_content) _content->SetAnchoredPosition(offset);
}

void ScrollView::MoveContent(Vector2 offset) {
    // An axis that is switched off keeps its offset here, whereas SetContentOffset writes both.
    const Vector2 current = _content->AnchoredPosition();
    _content->SetAnchoredPosition({_horizontal ? offset.X : current.X, _vertical ? offset.Y : current.Y});
}

// --- fingers and wheels ---

void ScrollView::OnPotentialDrag(const PointerEvent&) { _velocity = {}; }

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    if (!_content || !IsActiveAndEnabled()) return;
    _isDragging = true;
    _dragStart = Window().ScreenToLocal(event.Position);
    _offsetAtDragStart = _lastOffset = _content->AnchoredPosition();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_isDragging || !_content) return;
    // Counted from the start of the drag, not summed up from event deltas, so the stretch of
    // earlier events does not add up.
    const Vector2 wanted = _offsetAtDragStart + Window().ScreenToLocal(event.Position) - _dragStart;
    const Vector2 gap = Gap(wanted - _content->AnchoredPosition());
    // Past its end the content follows ever less.
    const auto stretch = [](float over, float length) {
        // The result stays below the window's length, however far the pull: 100 past the end of a
        // window of 300 gives about 46.
        return over == 0 || length <= 0 ? 0 : length * (1 - 1 / (std::abs(over) * 0.55f / length + 1)) * (over < 0 ? -1.0f : 1.0f);
    };
    const Vector2 window = Window().Size();
    // Adding the gap puts the content exactly at its end; taking off the stretch lets it out
    // again, as the gap points back inwards.
    MoveContent(wanted + gap - Vector2{stretch(gap.X, window.X), stretch(gap.Y, window.Y)});
}

void ScrollView::OnEndDrag(const PointerEvent&) { _isDragging = false; }

void ScrollView::OnScroll(const PointerEvent& event) {
    if (!_content || !IsActiveAndEnabled()) return;
    // The wheel turns upwards to see what is above: the content goes down. A view that only goes sideways takes it too.
    Vector2 notches = event.Scroll * -1.0f;
    // One notch up is -1 by now and becomes 1 sideways: the content goes right and shows what lies
    // to its left.
    if (!_vertical && notches.X == 0) notches.X = -notches.Y;
    Vector2 movement = notches * _wheelSensitivity;
    if (!_horizontal) movement.X = 0;
    if (!_vertical) movement.Y = 0;
    // The gap left by the movement is added at once, so the wheel stops at the end: 20 units
    // before it, a step of 60 moves only 20.
    MoveContent(_content->AnchoredPosition() + movement + Gap(movement));
    _velocity = {};
}

void ScrollView::OnDisabled() {
    _isDragging = false;
    _velocity = {};
}

void ScrollView::OnLate() {
    if (!_content) return;
    const float delta = Time::UnscaledDelta();
    const Vector2 offset = _content->AnchoredPosition();
    if (_isDragging) {
        // Smoothed over several frames: at 0.02 seconds a fifth of the difference is taken. A
        // finger that rests before letting go thus brings the velocity down.
        if (delta > 0) _velocity = Vector2::Lerp(_velocity, (offset - _lastOffset) / delta, std::min(delta * 10, 1.0f));
    } else if (const Vector2 gap = Gap({}); gap != Vector2{} || _velocity != Vector2{}) {
        Vector2 next = offset;
        for (const Axis axis : Axes) {
            float& speed = Along(_velocity, axis);
            const float missing = Along(gap, axis);
            // Exponential decay slows equally at different frame rates; past an end it is ten
            // times as strong.
            speed *= std::exp(-delta * (missing == 0 ? 2.0f : 20.0f));
            // Decay alone would only creep towards 0, so slow movement is ended here.
            if (std::abs(speed) < 1) speed = 0;
            // The last half unit is taken in one step, so that it comes to rest.
            Along(next, axis) += speed * delta + missing * (std::abs(missing) < 0.5f ? 1 : 1 - std::exp(-delta * 12));
        }
        MoveContent(next);
    }
    _lastOffset = _content->AnchoredPosition();

    const Vector2 position = NormalizedPosition();
    const Rect content = ContentBounds(), window = Window().LocalRect();
    // Sizes are compared as well, because they can change while the normalised position stays the
    // same.
    if (position == _reportedPosition && content == _reportedContent && window == _reportedWindow) return;
    // Stored before the call, so that a listener moving the content causes a new report next time.
    _reportedPosition = position;
    _reportedContent = content;
    _reportedWindow = window;
    PositionChanged.Invoke(position);
}

}
