/*
 * Turns pointer, selection and enabling events into one visual state and fades a graphic to that
 * state's tint. The handlers set three flags, State ranks them whenever it is asked, and ShowState
 * sends the colour to the graphic. UiEvents owns the selection; the flag here is a copy, kept up
 * by its callbacks and read anew on enabling.
 */
#include "engine/ui/Selectable.h"

#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiEvents.h"

REFLECT_ENUM(Engine::SelectableState, Normal, Highlighted, Pressed, Selected, Disabled)
REFLECT(Engine::StateColors)
    FIELD(Normal)
    FIELD(Highlighted)
    FIELD(Pressed)
    FIELD(Selected)
    FIELD(Disabled)
    FIELD(Multiplier)
    FIELD(FadeTime)
END
REFLECT(Engine::Selectable, Engine::UiComponent)
    FIELD(_interactable)
    FIELD(_colors)
    FIELD(_target)
END

namespace Engine {

Color StateColors::For(SelectableState state) const {
    // Stands in the order of the enum, whose value is the index: Pressed is 2 and picks the third
    // colour. A new state needs a place in both.
    const Color colors[] = {Normal, Highlighted, Pressed, Selected, Disabled};
    Color color = colors[static_cast<int>(state)];
    color.R *= Multiplier;
    color.G *= Multiplier;
    color.B *= Multiplier;
    // Alpha is scaled too: with a multiplier of 0.5, an alpha of 0.5 becomes 0.25.
    color.A *= Multiplier;
    return color;
}

void Selectable::SetInteractable(bool interactable) {
    if (_interactable == interactable) return;
    _interactable = interactable;
    if (!interactable && UiEvents::Selected() == &Owner()) UiEvents::Select(nullptr);
    ShowState(false);
}

SelectableState Selectable::State() const {
    // The first match wins, so a selected control with the pointer inside shows Highlighted, and
    // one that can't be used shows Disabled whatever else holds.
    if (!IsInteractable()) return SelectableState::Disabled;
    if (_isPressed) return SelectableState::Pressed;
    if (_isPointerInside) return SelectableState::Highlighted;
    return _isSelected ? SelectableState::Selected : SelectableState::Normal;
}

void Selectable::SetColors(const StateColors& colors) {
    if (_colors == colors) return;
    _colors = colors;
    ShowState(false);
}

Ref<Graphic> Selectable::TargetGraphic() const { return _target ? _target : Get<Graphic>(); }

void Selectable::Select() { UiEvents::Select(&Owner()); }

std::vector<Ref<Selectable>> Selectable::AllActive() {
    auto all = FindAll<Selectable>();
    std::erase_if(all, [](const auto& selectable) { return !selectable->IsActiveAndEnabled(); });
    return all;
}

void Selectable::OnPointerEnter(const PointerEvent&) {
    _isPointerInside = true;
    ShowState(false);
}

void Selectable::OnPointerExit(const PointerEvent&) {
    _isPointerInside = false;
    ShowState(false);
}

void Selectable::OnPointerDown(const PointerEvent&) {
    if (IsInteractable()) Select();
    // Noted even when the control can't be used; State hides it then, and it shows if the control
    // becomes usable while still held.
    _isPressed = true;
    ShowState(false);
}

void Selectable::OnPointerUp(const PointerEvent&) {
    _isPressed = false;
    ShowState(false);
}

void Selectable::OnSelected() {
    _isSelected = true;
    ShowState(false);
}

void Selectable::OnDeselected() {
    _isSelected = false;
    ShowState(false);
}

void Selectable::OnBuilt() {
    UiComponent::OnBuilt();
    ShowState(true);
}

void Selectable::OnEnabled() {
    // OnSelected and OnDeselected reach only active objects and enabled components, so the copy
    // may be stale by now.
    _isSelected = UiEvents::Selected() == &Owner();
    ShowState(true);
}

void Selectable::OnDisabled() {
    // An inactive object gets no exit or up event, so a flag left set here would still show after
    // the next enabling.
    _isPointerInside = _isPressed = _isSelected = false;
    if (UiEvents::Selected() == &Owner()) UiEvents::Select(nullptr);
    ShowState(true);
}

void Selectable::OnContextChanged() { ShowState(false); }

void Selectable::ShowState(bool atOnce) {
    // Before building, changes are only stored; OnBuilt shows them.
    if (!IsBuilt()) return;
    if (const auto target = TargetGraphic()) target->FadeTint(_colors.For(State()), atOnce ? 0 : _colors.FadeTime);
}

}
