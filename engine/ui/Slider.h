#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// A number between two ends, set by dragging a handle from left to right.
class Slider : public Selectable, public DragHandler {
public:
    DesignerEvent<float> Changed;

    float Value() const { return _value; }
    // Kept between the ends, and whole if it must be. Raises Changed when the value becomes another one.
    void SetValue(float value);
    void SetValueWithoutEvent(float value);
    // 0 at the left end, 1 at the right one.
    float Fraction() const;

    // Changing these keeps the value inside them and raises nothing.
    float Minimum() const { return _minimum; }
    void SetMinimum(float minimum);
    float Maximum() const { return _maximum; }
    void SetMaximum(float maximum);
    bool HasWholeNumbers() const { return _hasWholeNumbers; }
    void SetWholeNumbers(bool whole);

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnBuilt() override;

private:
    float Fitting(float value) const;
    void Show();
    void Follow(const PointerEvent& event);

    float _minimum = 0, _maximum = 1, _value = 0;
    bool _hasWholeNumbers = false;
    // Each is anchored inside the track that is its parent.
    Ref<RectTransform> _fill, _handle;

    REFLECTED
};

}
