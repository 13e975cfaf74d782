/*
 * Maps a pointer's place along a track to a number between two ends, and shows that number by
 * moving the anchors of a fill and a handle. Changes pass through SetValueWithoutEvent, which fits
 * the value and redraws. SetValue adds the event, so dragging raises Changed while new ends or a
 * new rounding rule don't.
 */
#include "engine/ui/Slider.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::Slider, Engine::Selectable)
    FIELD(Changed)
    FIELD(_minimum)
    FIELD(_maximum)
    FIELD(_value)
    FIELD(_hasWholeNumbers)
    FIELD(_fill)
    FIELD(_handle)
    OPERATION(SetValue)
END

namespace Engine {

float Slider::Fitting(float value) const {
    if (_hasWholeNumbers) value = std::nearbyint(value);
    // The minimum is applied last and wins if the ends are crossed for a while: with a minimum of
    // 5 and a maximum still at 1, the result is 5.
    return std::max(std::min(value, _maximum), _minimum);
}

void Slider::SetValue(float value) {
    const float before = _value;
    SetValueWithoutEvent(value);
    // Compares fitted values, so dragging on beyond an end raises nothing.
    if (_value != before) Changed.Invoke(_value);
}

void Slider::SetValueWithoutEvent(float value) {
    _value = Fitting(value);
    Show();
}

// Equal or crossed ends give 0 instead of a division by zero.
float Slider::Fraction() const { return _maximum > _minimum ? (_value - _minimum) / (_maximum - _minimum) : 0; }

void Slider::SetMinimum(float minimum) {
    _minimum = minimum;
    SetValueWithoutEvent(_value);
}

void Slider::SetMaximum(float maximum) {
    _maximum = maximum;
    SetValueWithoutEvent(_value);
}

void Slider::SetWholeNumbers(bool whole) {
    _hasWholeNumbers = whole;
    SetValueWithoutEvent(_value);
}

void Slider::OnBuilt() {
    Selectable::OnBuilt();
    SetValueWithoutEvent(_value);
}

void Slider::Show() {
    const float fraction = Fraction();
    if (_fill) _fill->SetAnchors({0, _fill->AnchorMin().Y}, {fraction, _fill->AnchorMax().Y});
    if (_handle) _handle->SetAnchors({fraction, _handle->AnchorMin().Y}, {fraction, _handle->AnchorMax().Y});
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

void Slider::Follow(const PointerEvent& event) {
    if (!CanBeUsed()) return;
    // Anchors are fractions of the parent, so the pointer must be measured in the parent of what
    // it moves.
    const RectTransform* track = _handle ? _handle->Outer() : _fill ? _fill->Outer() : nullptr;
    if (!track) track = &Rectangle();
    const Rect rect = track->LocalRect();
    if (rect.Width <= 0) return;
    // On a track from -100 with width 200, a local X of 50 gives 0.75; between 0 and 10 that is
    // 7.5.
    const float fraction = std::clamp((track->ScreenToLocal(event.Position).X - rect.X) / rect.Width, 0.0f, 1.0f);
    SetValue(_minimum + fraction * (_maximum - _minimum));
}

}
