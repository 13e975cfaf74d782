/*
 * Turns one finger's drag into a direction and a short still touch into a tap. OnPointerDown takes
 * the finger, OnDrag moves the handle and sets the direction, and OnPointerUp puts the stick back
 * through Rest before it reports a tap. While one finger holds the stick, others are ignored.
 */
#include "engine/ui/Joystick.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/store/Preferences.h"
#include "engine/ui/RectTransform.h"

REFLECT_ENUM(Engine::JoystickMode, Fixed, Floating)
REFLECT(Engine::Joystick, Engine::UiComponent)
    FIELD(Tapped)
    FIELD(_base)
    FIELD(_handle)
    FIELD(_deadZone)
END

namespace Engine {

static constexpr double LongestTap = 0.25, TimeUntilSeen = 0.15;

void Joystick::OnBuilt() {
    UiComponent::OnBuilt();
    // Has to be read before Rest, which writes it back to the base.
    if (_base) _restingPlace = _base->AnchoredPosition();
    _mode = SavedMode();
    Rest();
}

JoystickMode Joystick::SavedMode() { return Preferences::GetInt("FixedJoystick") == 1 ? JoystickMode::Fixed : JoystickMode::Floating; }
void Joystick::SaveMode(JoystickMode mode) { Preferences::SetInt("FixedJoystick", mode == JoystickMode::Fixed); }

void Joystick::SetMode(JoystickMode mode) {
    _mode = mode;
    Rest();
}

void Joystick::OnDisabled() { Rest(); }

void Joystick::Rest() {
    _direction = {};
    _isHeld = false;
    if (_handle) _handle->SetAnchoredPosition({});
    if (!_base) return;
    _base->SetAnchoredPosition(_restingPlace);
    _base->Owner().SetActive(_mode == JoystickMode::Fixed);
}

void Joystick::OnPointerDown(const PointerEvent& event) {
    if (_isHeld || !_base) return;
    _isHeld = true;
    _hasMoved = false;
    _pointer = event.Pointer;
    _pressTime = Time::UnscaledNow();
    if (_mode != JoystickMode::Floating) return;
    // A floating base moves under the finger here; OnFrame or a drag shows it later.
    _base->Owner().SetPosition(event.Position);
}

// A tap never shows it.
void Joystick::OnFrame() {
    if (_isHeld && _base && Time::UnscaledNow() - _pressTime >= TimeUntilSeen) _base->Owner().SetActive(true);
}

void Joystick::OnDrag(const PointerEvent& event) {
    if (!_isHeld || event.Pointer != _pointer || !_base) return;
    _hasMoved = true;
    _base->Owner().SetActive(true);
    const float radius = std::min(_base->Width(), _base->Height()) * 0.5f;
    if (radius <= 0) return;
    // With a base of 100 by 100 the radius is 50: a finger 25 units right of the centre gives a
    // pull of 0.5.
    Vector2 pull = (_base->ScreenToLocal(event.Position) - _base->LocalRect().Center()) / radius;
    if (pull.Length() > 1) pull = pull.Normalized();
    if (_handle) _handle->SetAnchoredPosition(pull * radius);
    // Inside the dead zone the handle still follows the finger, but the direction is zero: 4 of 50
    // units are 0.08, below 0.1.
    _direction = pull.Length() < _deadZone ? Vector2{} : pull;
}

void Joystick::OnPointerUp(const PointerEvent& event) {
    if (!_isHeld || event.Pointer != _pointer) return;
    const bool isTap = event.Hit && !_hasMoved && Time::UnscaledNow() - _pressTime < LongestTap;
    Rest();
    if (isTap) Tapped.Invoke(event.Position);
}

}
