/*
 * Tells a tap, a hold and a slide apart for the buttons derived from it. Pressing notes time and
 * place and starts a routine that checks both once a frame, ending in OnHeld or OnMovedAway;
 * lifting the finger stops that routine and decides whether it was a tap. Both sides measure
 * against the same threshold and the same largest movement, so a press that has counted as held is
 * too old to be a tap as well.
 */
#include "game/battles/HoldableButton.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/routine/Routine.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Selectable.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/character/Player.h"
#include "game/input/GameInput.h"

REFLECT(Battles::UI::HoldableButton, Engine::Component)
    FIELD(_interactable)
END

namespace Battles::UI {

Engine::Ref<::Character::Player> HoldableButton::Fighter() {
    const auto fight = BattleController::Instance;
    return fight && fight->Player ? fight->Player : ::Character::Player::Current();
}

// Without a fight this is true as well, so OnPointerUp does nothing then.
bool HoldableButton::HasChosen() {
    const auto fight = BattleController::Instance;
    // A second finger may be lifted when the turn isn't his any more.
    return !fight || fight->PlayerHasChosenActionThisTurn || fight->BattlePhase() != BattlePhase::Decision ||
        fight->TurnManager()->GetTurnCharacter() != fight->Player;
}

void HoldableButton::Explain(const std::string& text) const {
    if (const auto view = Owner().FindAbove<BattleView>()) view->Explain(text);
}

void HoldableButton::SetInteractable(bool isInteractable) {
    _interactable = isInteractable;
    if (const auto control = Get<Engine::Selectable>()) control->SetInteractable(isInteractable);
    // The control tints its face alone; a picture that stays bright looks ready.
    if (const auto all = Get<Engine::CanvasGroup>()) all->SetAlpha(isInteractable ? 1 : 0.5f);
}

// Any earlier routine is stopped first, or two of them would watch one press and could both report
// it.
void HoldableButton::OnPointerDown(const Engine::PointerEvent& event) {
    _pointerDownTime = Engine::Time::UnscaledNow();
    _pointerDownViewportPos = event.ViewportPosition();
    _pointerWithinSprite = true;
    _heldRoutine.Stop();
    _heldRoutine = StartRoutine(HoldRoutine());
}

// Positions are compared as shares of the screen: on one 1000 wide, a slide of 60 sideways is
// 0.06, more than MostMovement, and ends the press. Movement is checked before time, so a finger
// that has slid too far never counts as holding.
Engine::Routine HoldableButton::HoldRoutine() {
    while (true) {
        const Engine::Vector2 screen = Engine::Screen::Size(), place = ::ControllerSupport::GameInput::MousePosition();
        const Engine::Vector2 pointer{place.X / screen.X, place.Y / screen.Y};
        if (Engine::Vector2::Distance(pointer, _pointerDownViewportPos) > MostMovement) co_return OnMovedAway();
        if (Engine::Time::UnscaledNow() - _pointerDownTime > HoldThreshold()) co_return OnHeld();
        co_await Engine::NextFrame();
    }
}

void HoldableButton::OnPointerUp(const Engine::PointerEvent& event) {
    _heldRoutine.Stop();
    if (HasChosen()) return;
    // A list that begins to move takes the finger along.
    const bool isTap = !event.IsDragging && _pointerWithinSprite && Engine::Time::UnscaledNow() - _pointerDownTime < HoldThreshold() &&
        Engine::Vector2::Distance(event.ViewportPosition(), _pointerDownViewportPos) <= MostMovement;
    if (isTap) _interactable ? OnTapped() : OnHeld();
}

// A button that vanishes under the finger must not call OnHeld later.
void HoldableButton::OnDisabled() {
    _heldRoutine.Stop();
    _pointerWithinSprite = false;
    Component::OnDisabled();
}

}
