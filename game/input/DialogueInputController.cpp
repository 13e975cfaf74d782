/*
 * Lets keys and pads advance a conversation and pick its answers. Each frame it first checks that
 * the dialogue runner has input priority and that nobody is typing elsewhere, then sends input
 * either to the line view or to the options list, depending on whether the list is visible. The
 * list of active options is rebuilt every frame the options are handled, so an index is valid for
 * that frame's list. Views are found when first needed and kept until ResetState.
 */
#include "game/input/DialogueInputController.h"

#include "engine/dialogue/OptionView.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiEvents.h"
#include "game/core/LocalizationHelper.h"
#include "game/dialogue/CustomLineView.h"
#include "game/dialogue/CustomOptionsListView.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/util/UiExtensions.h"

REFLECT(ControllerSupport::DialogueInputController, Engine::Component)
    OPERATION(OnOptionsPresented)
    OPERATION(ResetState)
    OPERATION(SelectCurrentOption)
END

namespace ControllerSupport {

Engine::Ref<DialogueInputController> DialogueInputController::Instance;

void DialogueInputController::OnCreated() {
    Component::OnCreated();
    // A second controller destroys itself before it looks up any action.
    if (Instance) return Destroy();
    Instance = this;
    _continueAction = GameInput::FindAction("Dialogue/Continue");
    // Action names count from 1, so element 0 holds "Dialogue/Select Option 1".
    for (std::size_t i = 0; i < _selectOptionActions.size(); ++i)
        _selectOptionActions[i] = GameInput::FindAction("Dialogue/Select Option " + std::to_string(i + 1));
}

void DialogueInputController::OnFrame() {
    const auto runner = GameDialogueRunner::Current();
    if (!GameInput::IsCurrentPriorityController(Engine::RefCast<IGameInputPriorityController>(runner))) return;
    if (GameInput::IsTypingElsewhere()) return;  // the talk waits, and leaves him his field
    if (!_lineView) _lineView = Engine::FindFirst<::UI::CustomLineView>();
    if (!_optionsListView) _optionsListView = Engine::FindFirst<::UI::CustomOptionsListView>();
    const auto group = _optionsListView ? _optionsListView->Get<Engine::CanvasGroup>() : nullptr;
    // The list counts as shown once its alpha is above one half. Since one handler or the other
    // runs in a frame, a single press can't both advance the line and choose an answer.
    if (!group || group->Alpha() <= 0.5f) return HandleDialogueInput();
    if (GameInput::IsUsingGamepad() && GameInput::Instance) EnableOptionColors();
    else DisableOptionColors();
    HandleOptionsInput();
}

void DialogueInputController::HandleDialogueInput() {
    const bool goesOn = GameInput::WasSubmitted() || (_continueAction && _continueAction->WasPressed());
    if (_lineView && goesOn) _lineView->UserRequestedAdvance();
}

void DialogueInputController::RefreshActiveOptions() {
    _activeOptions.clear();
    for (const auto& child : _optionsListView->Owner().Children()) {
        const auto option = child->IsActive() ? child->Get<Engine::OptionView>() : nullptr;
        if (option && option->IsInteractable()) _activeOptions.push_back(option);
    }
    // When the list shrinks, say from three options to two with index 2 selected, the selection
    // returns to the first. An empty list also gives 0, which HighlightOption ignores.
    if (_selectedOptionIndex >= static_cast<int>(_activeOptions.size())) _selectedOptionIndex = 0;
    HighlightOption(_selectedOptionIndex);
}

void DialogueInputController::HighlightOption(int index) {
    if (index >= 0 && index < static_cast<int>(_activeOptions.size()))
        Engine::UiEvents::Select(&_activeOptions[static_cast<std::size_t>(index)]->Owner());
}

// As a tap does it, so that it also sounds.
static void Press(const Engine::Ref<Engine::OptionView>& option) {
    ::Util::ExtensionMethods::InteractableExtensionMethods::Click(option->Get<Engine::Button>());
}

void DialogueInputController::SelectOptionAtIndex(int index) {
    if (index >= 0 && index < static_cast<int>(_activeOptions.size())) Press(_activeOptions[static_cast<std::size_t>(index)]);
}

void DialogueInputController::NavigateOptions(int direction) {
    const int count = static_cast<int>(_activeOptions.size());
    if (count < 2) return;
    // Adding count keeps the sum from going negative: from 0 one step back among 3 gives (0 - 1 +
    // 3) % 3 = 2, the last option.
    _selectedOptionIndex = (_selectedOptionIndex + direction + count) % count;
    HighlightOption(_selectedOptionIndex);
}

void DialogueInputController::HandleOptionsInput() {
    RefreshActiveOptions();
    if (_activeOptions.empty()) return;
    Engine::Vector2 direction;
    if (GameInput::Instance && GameInput::Instance->TryGetNavigationDirection(direction)) {
        // Sideways wins over up and down when both pass the threshold. Right and down go to the
        // next option, left and up to the previous one.
        if (std::abs(direction.X) > 0.5f) NavigateOptions(direction.X > 0 ? 1 : -1);
        else if (std::abs(direction.Y) > 0.5f) NavigateOptions(direction.Y < 0 ? 1 : -1);
    }
    if (GameInput::WasSubmitted()) return SelectCurrentOption();
    if (GameInput::WasCancelled()) {
        // In every language the answer that goes is the one that reads so in English.
        const auto leaves = [](const auto& option) {
            return Engine::Localization::GetFor("en", ::Localization::LocalizationHelper::DialogueTable, option->TextId()) == "Leave";
        };
        const auto leave = std::find_if(_activeOptions.begin(), _activeOptions.end(), leaves);
        // If no answer is "Leave", the cancel press does nothing and the number actions are still
        // checked.
        if (leave != _activeOptions.end()) return (*leave)->Get<Engine::Button>()->Click();  // whoever leaves needs to read nothing
    }
    // Numbers count the active options, not the children: if the second of three is not
    // interactable, action 2 presses the third.
    for (std::size_t i = 0; i < std::min(_selectOptionActions.size(), _activeOptions.size()); ++i)
        if (_selectOptionActions[i] && _selectOptionActions[i]->WasPressed()) return SelectOptionAtIndex(static_cast<int>(i));
}

// Makes the selected and highlighted colours equal to the normal one, so the selection that
// RefreshActiveOptions sets each frame doesn't show without a gamepad.
void DialogueInputController::DisableOptionColors() {
    for (const auto& child : _optionsListView->Owner().Children()) {
        const auto selectable = child->IsActive() ? child->Get<Engine::Selectable>() : nullptr;
        if (!selectable) continue;
        // Runs every frame, but emplace leaves an existing entry alone, so the colours saved first
        // are not overwritten by the plain ones.
        _originalColors.emplace(selectable, selectable->Colors());
        Engine::StateColors plain = selectable->Colors();
        plain.Highlighted = plain.Selected = plain.Normal;
        selectable->SetColors(plain);
    }
}

void DialogueInputController::EnableOptionColors() {
    // Selectables that have gone since their colours were saved are skipped.
    for (const auto& [selectable, colors] : _originalColors)
        if (selectable) selectable->SetColors(colors);
}

// Dropping the views makes OnFrame search for them again.
void DialogueInputController::ResetState() {
    _selectedOptionIndex = 0;
    _activeOptions.clear();
    _lineView = nullptr;
    _optionsListView = nullptr;
    _originalColors.clear();
}

}
