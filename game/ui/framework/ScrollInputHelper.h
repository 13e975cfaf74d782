#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

#include <optional>
#include <vector>

namespace Engine {
class ScrollView;
}

namespace UI::Util {

enum class MoveDirection { Left = 0, Up, Right, Down };

// An arrow beside a scroll view: a tap is one step, holding it goes on.
class ScrollInputArrow : public Engine::UiComponent, public Engine::PointerDownHandler, public Engine::PointerUpHandler {
public:
    Engine::Event<> OnClick, OnHold;  // OnHold once a frame

    MoveDirection Direction() const { return _direction; }
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;

private:
    Engine::Routine HoldRoutine();

    MoveDirection _direction = MoveDirection::Up;
    double _pointerDownTime = 0;
    Engine::RoutineHandle _holdRoutine;

    REFLECTED
};

// Scrolls a view by its arrows. How far is the player's own choice, unless a designer says otherwise.
class ScrollInputHelper : public Engine::Component {
public:
    // Speed, for as long as something is held; up and right are above 0.
    void ScrollVerticalAxis(float input);
    void ScrollHorizontalAxis(float input);
    // One step.
    void ScrollVerticalButton(float input);
    void ScrollHorizontalButton(float input);
    void ScrollUpAxisFull() { ScrollVerticalAxis(1); }
    void ScrollDownAxisFull() { ScrollVerticalAxis(-1); }
    void ScrollLeftAxisFull() { ScrollHorizontalAxis(-1); }
    void ScrollRightAxisFull() { ScrollHorizontalAxis(1); }
    void ScrollUpButton() { ScrollVerticalButton(1); }
    void ScrollDownButton() { ScrollVerticalButton(-1); }
    void ScrollLeftButton() { ScrollHorizontalButton(-1); }
    void ScrollRightButton() { ScrollHorizontalButton(1); }
    void OnSensitivityChanged();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static constexpr float DefaultAxisSensitivity = 5000, DefaultButtonSensitivity = 100;  // canvas units a second, and a tap

    float Sensitivity();
    float ButtonSensitivity();
    void Move(bool isVertical, float distance);
    template <class Action>
    void ForEachArrow(Action action);

    Engine::Ref<Engine::ScrollView> _scrollRect;
    bool _overrideAxisSensitivity = false;
    float _axisSensitivity = DefaultAxisSensitivity;
    bool _overrideButtonSensitivity = false;
    float _buttonSensitivity = DefaultButtonSensitivity;
    std::vector<Engine::Ref<ScrollInputArrow>> _arrowButtons;
    std::optional<float> _cachedSensitivity, _cachedButtonSensitivity;

    REFLECTED
};

}
