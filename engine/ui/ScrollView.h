#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/object/Vector.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

// A window onto content that is larger than itself. A finger drags the content, which runs on by itself and springs back at its
// ends; the wheel moves it too. An override of the five handlers may pass an event on to another view.
class ScrollView : public UiComponent,
                   public PotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    // With the normalised position, once a frame, also when a layout changed the sizes.
    DesignerEvent<Vector2> PositionChanged;

    Ref<RectTransform> Content() const { return _content; }
    void SetContent(Ref<RectTransform> content);
    // None when the view's own rectangle is the window.
    Ref<RectTransform> Viewport() const { return _viewport; }
    void SetViewport(Ref<RectTransform> viewport) { _viewport = viewport; }
    bool IsHorizontal() const { return _horizontal; }
    bool IsVertical() const { return _vertical; }
    // Canvas units for each notch of the wheel.
    void SetWheelSensitivity(float sensitivity) { _wheelSensitivity = sensitivity; }

    // 0 at the left and lower end, 1 at the right and upper one.
    Vector2 NormalizedPosition() const { return {HorizontalPosition(), VerticalPosition()}; }
    void SetNormalizedPosition(Vector2 position);
    float HorizontalPosition() const { return PositionAlong(Axis::Horizontal); }
    void SetHorizontalPosition(float position) { SetPositionAlong(Axis::Horizontal, position); }
    float VerticalPosition() const { return PositionAlong(Axis::Vertical); }
    void SetVerticalPosition(float position) { SetPositionAlong(Axis::Vertical, position); }
    // The content's anchored position.
    Vector2 ContentOffset() const;
    void SetContentOffset(Vector2 offset);
    void StopMovement() { _velocity = {}; }

    void OnPotentialDrag(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnScroll(const PointerEvent& event) override;

protected:
    void OnDisabled() override;
    void OnLate() override;

private:
    const RectTransform& Window() const;
    // The content in the window's space. One that is smaller than the window counts as large as it.
    Rect ContentBounds() const;
    // How far the content would have to move to fill the window again, after this movement.
    Vector2 Gap(Vector2 movement) const;
    float PositionAlong(Axis axis) const;
    void SetPositionAlong(Axis axis, float position);
    void MoveContent(Vector2 offset);

    Ref<RectTransform> _content, _viewport;
    bool _horizontal = false, _vertical = true;
    float _wheelSensitivity = 60;

    bool _isDragging = false;
    Vector2 _velocity, _dragStart, _offsetAtDragStart, _lastOffset;
    Vector2 _reportedPosition{-1, -1};
    Rect _reportedContent, _reportedWindow;

    REFLECTED
};

}
