/*
 * Moves a scroll view by arrow buttons and by axis input. An arrow tells a short press from a long
 * one and raises OnClick or OnHold; the helper binds these to its scroll methods while it is
 * enabled. Clicks move by a fixed step, axis input by a speed over time, and both end in Move,
 * which turns a distance into the view's position from 0 to 1.
 */
#include "game/ui/framework/ScrollInputHelper.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "game/core/CustomPrefs.h"

REFLECT_ENUM(UI::Util::MoveDirection, Left, Up, Right, Down)
REFLECT(UI::Util::ScrollInputArrow, Engine::UiComponent)
    FIELD(_direction)
END
REFLECT(UI::Util::ScrollInputHelper, Engine::Component)
    FIELD(_scrollRect)
    FIELD(_overrideAxisSensitivity)
    FIELD(_axisSensitivity)
    FIELD(_overrideButtonSensitivity)
    FIELD(_buttonSensitivity)
    FIELD(_arrowButtons)
END

namespace UI::Util {

// In seconds: a shorter press is a click, a longer one a hold.
static constexpr float HoldThreshold = 0.25f;

void ScrollInputArrow::OnPointerDown(const Engine::PointerEvent&) {
    _pointerDownTime = Engine::Time::UnscaledNow();
    // Ends a routine that an earlier press may have left, so that two never raise OnHold side by
    // side.
    _holdRoutine.Stop();
    _holdRoutine = StartRoutine(HoldRoutine());
}

void ScrollInputArrow::OnPointerUp(const Engine::PointerEvent& event) {
    // A click counts only if the pointer is released over something and in time. Unscaled time
    // keeps the limit the same when the game is slowed or paused.
    if (event.Hit && Engine::Time::UnscaledNow() - _pointerDownTime < HoldThreshold) OnClick.Invoke();
    _holdRoutine.Stop();
}

// Waits out the threshold, then raises OnHold once a frame. It has no end of its own: OnPointerUp
// stops it.
Engine::Routine ScrollInputArrow::HoldRoutine() {
    co_await Engine::Seconds(HoldThreshold);
    while (true) {
        OnHold.Invoke();
        co_await Engine::NextFrame();
    }
}

// The one place that pairs a direction with its click and hold methods. OnEnabled and OnDisabled
// both go through it, so what is removed matches what was added.
template <class Action>
void ScrollInputHelper::ForEachArrow(Action action) {
    for (const auto& arrow : _arrowButtons) {
        switch (arrow->Direction()) {
            case MoveDirection::Left:
                action(*arrow, Engine::Bind<&ScrollInputHelper::ScrollLeftButton>(this),
                    Engine::Bind<&ScrollInputHelper::ScrollLeftAxisFull>(this));
                break;
            case MoveDirection::Up:
                action(*arrow, Engine::Bind<&ScrollInputHelper::ScrollUpButton>(this),
                    Engine::Bind<&ScrollInputHelper::ScrollUpAxisFull>(this));
                break;
            case MoveDirection::Right:
                action(*arrow, Engine::Bind<&ScrollInputHelper::ScrollRightButton>(this),
                    Engine::Bind<&ScrollInputHelper::ScrollRightAxisFull>(this));
                break;
            case MoveDirection::Down:
                action(*arrow, Engine::Bind<&ScrollInputHelper::ScrollDownButton>(this),
                    Engine::Bind<&ScrollInputHelper::ScrollDownAxisFull>(this));
                break;
            default: throw Engine::OutOfRangeError("Direction");
        }
    }
}

void ScrollInputHelper::OnEnabled() {
    Component::OnEnabled();
    ForEachArrow([](ScrollInputArrow& arrow, const auto& click, const auto& hold) {
        arrow.OnClick.Add(click);
        arrow.OnHold.Add(hold);
    });
}

void ScrollInputHelper::OnDisabled() {
    ForEachArrow([](ScrollInputArrow& arrow, const auto& click, const auto& hold) {
        arrow.OnClick.Remove(click);
        arrow.OnHold.Remove(hold);
    });
    Component::OnDisabled();
}

float ScrollInputHelper::Sensitivity() {
    // Read once and then kept, so a preference that is saved later has no effect on this helper.
    if (!_cachedSensitivity)
        _cachedSensitivity =
            _overrideAxisSensitivity ? _axisSensitivity : ::Util::CustomPrefs::GetFloat("UIScrollAxisSensitivity", DefaultAxisSensitivity);
    return *_cachedSensitivity;
}

float ScrollInputHelper::ButtonSensitivity() {
    if (!_cachedButtonSensitivity)
        _cachedButtonSensitivity = _overrideButtonSensitivity
            ? _buttonSensitivity
            : ::Util::CustomPrefs::GetFloat("UIScrollButtonSensitivity", DefaultButtonSensitivity);
    return *_cachedButtonSensitivity;
}

// Renews the kept values only where the helper's own settings override the preferences.
void ScrollInputHelper::OnSensitivityChanged() {
    if (_overrideAxisSensitivity) _cachedSensitivity = _axisSensitivity;
    if (_overrideButtonSensitivity) _cachedButtonSensitivity = _buttonSensitivity;
}

// The distance is in units of the content, so a step looks equally long in short and long lists.
// With content of 1500 in a window of 500, 1000 are hidden and a distance of 100 moves the
// position by 0.1; from 0.95 it stops at 1.
void ScrollInputHelper::Move(bool isVertical, float distance) {
    const Engine::Vector2 hidden =
        _scrollRect->Content()->Size() - (_scrollRect->Viewport() ? _scrollRect->Viewport()->Size() : _scrollRect->Rectangle().Size());
    // The lower limit of 0.1 prevents a division by zero, and a reversed direction when the
    // content is smaller than the window.
    const auto moved = [distance](
                           float position, float range) { return std::clamp(position + distance / std::max(range, 0.1f), 0.0f, 1.0f); };
    if (isVertical) _scrollRect->SetVerticalPosition(moved(_scrollRect->VerticalPosition(), hidden.Y));
    else _scrollRect->SetHorizontalPosition(moved(_scrollRect->HorizontalPosition(), hidden.X));
}

// Multiplied by the frame's time, so the sensitivity is a speed per second, whatever the frame
// rate.
void ScrollInputHelper::ScrollVerticalAxis(float input) { Move(true, Engine::Time::Delta() * input * Sensitivity()); }
void ScrollInputHelper::ScrollHorizontalAxis(float input) { Move(false, Engine::Time::Delta() * input * Sensitivity()); }
// One step for each call, without the frame's time, as a click happens once.
void ScrollInputHelper::ScrollVerticalButton(float input) { Move(true, ButtonSensitivity() * input); }
void ScrollInputHelper::ScrollHorizontalButton(float input) { Move(false, ButtonSensitivity() * input); }

}
