/*
 * Moves a selection among interface elements with the pad and passes submit and cancel on to the
 * selected one. ActivateNavigation() switches it on; after that OnFrame() asks GameInput for a
 * step, looks for the best neighbour and selects it, and the indicator follows. The list is either
 * gathered from the active selectables or handed in from outside, and changes to it also repair
 * the selection. Going back to keyboard or mouse switches it off.
 */
#include "game/input/UINavigationController.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/ui/online/ChatView.h"
#include "game/util/UiExtensions.h"

REFLECT(ControllerSupport::UINavigationController, Engine::Component)
    FIELD(_autoFindSelectables)
    FIELD(_selectionIndicator)
    FIELD(_indicatorPadding)
    OPERATION(ActivateNavigation)
    OPERATION(DeactivateNavigation)
    OPERATION(OnUIOpened)
    OPERATION(OnUIClosed)
END

namespace ControllerSupport {

using Engine::RectTransform, Engine::Selectable, Engine::Vector2, Engine::Vector3;

Engine::Ref<UINavigationController> UINavigationController::Instance;

// Null counts as not choosable, so lists may hold references that have since become empty.
static bool CanBeChosen(const Engine::Ref<Selectable>& selectable) {
    return selectable && selectable->IsInteractable() && selectable->Owner().IsActiveInHierarchy();
}

void UINavigationController::OnCreated() {
    Component::OnCreated();
    // A second controller destroys itself and leaves the first in place.
    if (Instance) return Destroy();
    Instance = this;
    if (!_selectionIndicator) return;
    _indicatorRect = RectTransform::Of(*_selectionIndicator);
    _selectionIndicator->SetActive(false);
}

void UINavigationController::OnEnabled() {
    Component::OnEnabled();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&UINavigationController::OnDeviceChanged>(this));
    const auto input = GameInput::Instance;
    if (!input || !input->InputActions()) return;
    input->SubmitAction()->Performed.Add(Engine::Bind<&UINavigationController::OnSubmit>(this));
    input->UICancelAction()->Performed.Add(Engine::Bind<&UINavigationController::OnCancel>(this));
}

void UINavigationController::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&UINavigationController::OnDeviceChanged>(this));
    const auto input = GameInput::Instance;
    if (input && input->InputActions()) {
        input->SubmitAction()->Performed.Remove(Engine::Bind<&UINavigationController::OnSubmit>(this));
        input->UICancelAction()->Performed.Remove(Engine::Bind<&UINavigationController::OnCancel>(this));
    }
    Component::OnDisabled();
}

void UINavigationController::OnDeviceChanged(InputDeviceType device) {
    // Taking up a pad does not start navigation by itself. Since any other device clears the flag,
    // somebody has to call ActivateNavigation() again after a switch back.
    if (device == InputDeviceType::Gamepad) return;
    _isActive = false;
    ShowIndicator(false);
}

bool UINavigationController::IsActive() const { return _isActive && GameInput::IsUsingGamepad(); }

void UINavigationController::ActivateNavigation() {
    _isActive = true;
    if (_autoFindSelectables) RefreshSelectables();
    // Runs after the refresh, which may have dropped the selection. One that is still in the list
    // is kept, so activating again does not jump to the top.
    if (!_currentSelection && !_currentSelectables.empty()) SelectFirstAvailable();
    ShowIndicator(true);
}

void UINavigationController::DeactivateNavigation() {
    _isActive = false;
    ShowIndicator(false);
}

// --- what can be selected ---

void UINavigationController::RefreshSelectables() {
    _currentSelectables.clear();
    for (const auto& selectable : Selectable::AllActive())
        if (CanBeChosen(selectable)) _currentSelectables.push_back(selectable);
    // A selection missing from the fresh list is cleared without choosing another; callers decide
    // whether to select anew.
    if (std::find(_currentSelectables.begin(), _currentSelectables.end(), _currentSelection) == _currentSelectables.end())
        _currentSelection = nullptr;
}

void UINavigationController::SetSelectables(std::vector<Engine::Ref<Selectable>> selectables) {
    _currentSelectables = std::move(selectables);
    // A selection that the new list also holds survives the exchange, and no selection event is
    // raised for it.
    if (std::find(_currentSelectables.begin(), _currentSelectables.end(), _currentSelection) != _currentSelectables.end()) return;
    _currentSelection = nullptr;
    SelectFirstAvailable();
}

void UINavigationController::AddSelectable(Engine::Ref<Selectable> selectable) {
    if (std::find(_currentSelectables.begin(), _currentSelectables.end(), selectable) == _currentSelectables.end())
        _currentSelectables.push_back(selectable);
}

void UINavigationController::RemoveSelectable(Engine::Ref<Selectable> selectable) {
    std::erase(_currentSelectables, selectable);
    // Removing any other element leaves the selection where it is; removing the selected one moves
    // it to the first that can be chosen.
    if (_currentSelection != selectable) return;
    _currentSelection = nullptr;
    SelectFirstAvailable();
}

// While the chat is in use, nothing outside it can be reached.
bool UINavigationController::IsSelectableValid(const Engine::Ref<Selectable>& selectable) {
    if (!selectable) return false;
    const auto services = ::Services::Instance;
    const auto chat = services && services->UIManager() ? services->UIManager()->ChatView : nullptr;
    // Without services or a chat there is nothing to restrict, and every element that exists is
    // valid.
    return !chat || !chat->IsInUse() || selectable->Owner().IsBelow(chat->Owner());
}

// --- the selection ---

void UINavigationController::Select(Engine::Ref<Selectable> selectable) {
    if (!selectable || !selectable->IsInteractable()) return;
    // Stored before the events go out, so a listener that looks here finds the new selection.
    _currentSelection = selectable;
    Engine::UiEvents::Select(&selectable->Owner());
    OnSelectionChanged.Invoke(selectable);
    UpdateIndicatorPosition();
}

void UINavigationController::Navigate(Vector2 direction) {
    // With nothing selected, the first push only picks a starting point and its direction is not
    // used.
    if (!_currentSelection) return SelectFirstAvailable();
    // If nothing lies that way, the selection stays; it does not wrap round.
    if (const auto next = FindNextSelectable(direction)) Select(next);
}

void UINavigationController::SelectFirstAvailable() {
    Engine::Ref<Selectable> first;
    float lowest = std::numeric_limits<float>::max();
    for (const auto& selectable : _currentSelectables) {
        if (!CanBeChosen(selectable)) continue;
        const Vector3 place = selectable->Owner().Position();
        // The upper row first, then what stands left.
        const float rank = place.X - 1000 * place.Y;
        // The lowest rank wins: (300, 500) gives -499700 and (100, 400) gives -399900, so the
        // higher one is taken although it stands further right. Equal ranks keep the one that came
        // first in the list.
        if (first && rank >= lowest) continue;
        first = selectable;
        lowest = rank;
    }
    if (first) Select(first);
}

Engine::Ref<Selectable> UINavigationController::FindNextSelectable(Vector2 direction) const {
    if (!_currentSelection) return {};
    const Vector3 from = _currentSelection->Owner().Position();
    Engine::Ref<Selectable> best;
    float bestScore = std::numeric_limits<float>::max();
    for (const auto& selectable : _currentSelectables) {
        if (selectable == _currentSelection || !CanBeChosen(selectable) || !IsSelectableValid(selectable)) continue;
        const Vector3 to = selectable->Owner().Position();
        // Both vectors have length 1 when the direction is a navigation step, so this is the
        // cosine of the angle between them: 1 is straight ahead, 0 is sideways, and below 0 lies
        // behind.
        const float straightness = Vector2::Dot(direction, Vector2(to - from).Normalized());
        // Lets through what lies within about 72 degrees of the push.
        if (straightness < 0.3f) continue;
        // Being off the line costs up to 70 units of distance. One straight ahead at 150 scores
        // 150; one at 120 with a straightness of 0.6 scores 120 + 40 = 160 and loses.
        const float score = Vector3::Distance(from, to) + (1 - straightness) * 100;
        if (score >= bestScore) continue;
        best = selectable;
        bestScore = score;
    }
    return best;
}

// Validity is asked again at the press, since the chat may have come into use after the element
// was selected.
bool UINavigationController::CanSendToSelection() const { return _isActive && IsSelectableValid(_currentSelection); }

void UINavigationController::OnSubmit(Engine::InputAction&) {
    if (!CanSendToSelection()) return;
    // Handlers of the submit may change the selection or clear it; the copy makes sure that the
    // click goes to the same element.
    const auto selection = _currentSelection;
    Engine::UiEvents::Submit(&selection->Owner());
    ::Util::ExtensionMethods::InteractableExtensionMethods::Click(Engine::RefCast<Engine::Button>(selection));
}

void UINavigationController::OnCancel(Engine::InputAction&) {
    if (CanSendToSelection()) Engine::UiEvents::Cancel(&_currentSelection->Owner());
}

// --- its frame ---

void UINavigationController::OnFrame() {
    if (!IsActive()) return;
    Vector2 direction;
    if (GameInput::Instance && GameInput::Instance->TryGetNavigationDirection(direction)) Navigate(direction);
    // Done in each frame, not just after a step, because the selected element can move or
    // disappear without a call to Select().
    UpdateIndicatorPosition();
}

void UINavigationController::ShowIndicator(bool show) {
    // Asking to show it without a selection hides it instead.
    if (_selectionIndicator) _selectionIndicator->SetActive(show && _currentSelection);
}

void UINavigationController::UpdateIndicatorPosition() {
    if (!_selectionIndicator || !_indicatorRect || !_currentSelection) return ShowIndicator(false);
    ShowIndicator(true);
    _selectionIndicator->SetPosition(_currentSelection->Owner().Position());
    // The padding is added on both sides: an element of 200 by 50 with a padding of 5 gets an
    // indicator of 210 by 60.
    _indicatorRect->SetSizeDelta(_currentSelection->Rectangle().Size() + Vector2{2 * _indicatorPadding, 2 * _indicatorPadding});
}

void UINavigationController::OnUIOpened() {
    if (!_isActive) return;
    RefreshSelectables();
    // Starts at the first element even if the old selection is still there, whereas OnUIClosed()
    // keeps one that survived.
    SelectFirstAvailable();
}

void UINavigationController::OnUIClosed() {
    if (!_isActive) return;
    RefreshSelectables();
    if (!_currentSelection || !_currentSelection->Owner().IsActiveInHierarchy()) SelectFirstAvailable();
}

}
