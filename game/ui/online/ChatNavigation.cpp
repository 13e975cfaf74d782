// The hub with a gamepad.
#include "engine/object/Time.h"
#include "engine/routine/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/online/ChatView.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

namespace UI::Chat {

using ::ControllerSupport::GameInput;
using ::UI::Tutorials::TutorialBase;
using ::Util::ExtensionMethods::InputExtensions;

// Pauses between two steps while the stick is held over. Without them the selection would move on
// in every frame. The controls and the channel list share _chatNavCooldown, so a step in one also
// delays the next step in the other.
static constexpr double MoveDelay = 0.2, ListMoveDelay = 0.15;

// Whatever opens over the hub has a higher priority, and then the hub rests.
void ChatView::HandleControllerInput() {
    if (!GameInput::Instance || !IsOpen() || !HasInput()) return;
    // The open channel list takes all input for itself. Otherwise one cancel could close the list
    // and the hub together, and the stick would move two selections.
    if (_isDropdownOpen) return NavigateChannelList();
    // Read before the gamepad check below, so cancelling isn't bound to a pad. One press undoes
    // one layer: typing first, then a list that is shown, then the hub, which stays open while
    // OnlineStep1 or OnlineStep2 is showing.
    if (GameInput::WasCancelled()) {
        if (Engine::TextField::TypedInThisFrame()) inputField->StopTyping();
        else if (channelDropdown->IsShown()) channelDropdown->Hide();
        else if (!TutorialBase::IsShowingAny({::UI::Tutorials::TutorialID::OnlineStep1, ::UI::Tutorials::TutorialID::OnlineStep2})) Close();
        return;
    }
    if (!GameInput::IsUsingGamepad()) return;
    // The index handed over may be -1 or one past the last tab; SwitchToTab ignores both, so the
    // tabs don't wrap around.
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) SwitchToTab(_currentTabIndex - 1);
    else if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) SwitchToTab(_currentTabIndex + 1);
    // The chat's controls belong to the first tab and can be used only once the conversation has
    // replaced the loading and error panels.
    if (_currentTabIndex == 0 && authOK->IsActive()) NavigateChat();
    if (InputExtensions::Triggered(_toggleFullscreenAction)) ToggleFullscreen();
}

void ChatView::SwitchToTab(int index) {
    if (index < 0 || index >= static_cast<int>(tabs.size()) || index == _currentTabIndex) return;
    // Has to come before the button is pressed, because ButtonForSubMenuPressed overwrites
    // _currentTabIndex and the tab being left would no longer be known.
    if (_currentTabIndex == 0) ResetChatNavHighlights();
    ButtonForSubMenuPressed(tabs[static_cast<std::size_t>(index)].button);
    if (index != 0) return;
    _chatNavElement = ChatNavElement::NameLabel;
    UpdateChatNavHighlights();
}

// --- the chat's controls: the name above the list of channels, that above the field and its button ---

void ChatView::NavigateChat() {
    using enum ChatNavElement;
    // While he types, the stick and the submit button must not move the selection or use a
    // control.
    if (inputField->IsTyping()) return;
    const Engine::Vector2 input = GameInput::Instance->NavigateInput();
    if (Engine::Time::UnscaledNow() >= _chatNavCooldown) {
        ChatNavElement next = _chatNavElement;
        // Up and down are tried first. Both controls of the upper row lead down to the dropdown
        // and both of the lower row lead up to it, while the dropdown leads up to the name and
        // down to the field.
        if (input.Y > 0.5f) next = next == Dropdown ? NameLabel : next == InputField || next == SendButton ? Dropdown : next;
        else if (input.Y < -0.5f) next = next == NameLabel || next == EditNameButton ? Dropdown : next == Dropdown ? InputField : next;
        // With the field selected and the stick at (0.8, -0.7), down leads nowhere, so the row
        // stays the same and the push to the right still reaches the send button.
        const bool staysInRow = next == _chatNavElement;  // a stick held aslant may point where nothing is
        if (staysInRow && input.X < -0.5f) next = next == EditNameButton ? NameLabel : next == SendButton ? InputField : next;
        else if (staysInRow && input.X > 0.5f)
            next = next == NameLabel && editNameButton->Owner().IsActive() ? EditNameButton : next == InputField ? SendButton : next;
        if (next != _chatNavElement) {
            _chatNavElement = next;
            _chatNavCooldown = Engine::Time::UnscaledNow() + MoveDelay;
            UpdateChatNavHighlights();
        }
    }
    // Stands outside the cooldown, so a press right after a step isn't lost. It uses the control
    // that was reached in this same frame.
    if (GameInput::WasSubmitted()) UseSelectedControl();
}

void ChatView::UseSelectedControl() {
    switch (_chatNavElement) {
        case ChatNavElement::NameLabel: return InspectPlayer();
        case ChatNavElement::EditNameButton: return EditNameButtonPressed();
        case ChatNavElement::Dropdown: return OpenDropdownWithController();
        case ChatNavElement::InputField: inputField->Select(); return inputField->StartTyping();
        case ChatNavElement::SendButton: return SendMessageInField();
    }
}

Engine::Ref<Engine::Object> ChatView::ControlOf(ChatNavElement element) const {
    switch (element) {
        case ChatNavElement::NameLabel: return &nameLabel->Owner();
        case ChatNavElement::EditNameButton: return &editNameButton->Owner();
        case ChatNavElement::Dropdown: return &channelDropdown->Owner();
        case ChatNavElement::InputField: return &inputField->Owner();
        case ChatNavElement::SendButton: return &sendButton->Owner();
    }
    return {};
}

// Its length also sets how many controls the two loops below visit, so an element without a scale
// here would be neither highlighted nor reset.
static constexpr float SelectedScales[] = {1.05f, 1.1f, 1.05f, 1.02f, 1.1f};  // by ChatNavElement

// Goes through all the controls, not just the new one, so the highlight of the previous one is
// taken away in the same pass. Without a gamepad, out of use or without a conversation, none stays
// highlighted.
void ChatView::UpdateChatNavHighlights() {
    const bool isNavigated = GameInput::IsUsingGamepad() && IsInUse() && authOK->IsActive();
    for (int i = 0; i < static_cast<int>(std::size(SelectedScales)); ++i) {
        const auto element = static_cast<ChatNavElement>(i);
        Highlight::Show(ControlOf(element), isNavigated && element == _chatNavElement, SelectedScales[i]);
    }
}

void ChatView::ResetChatNavHighlights() {
    for (int i = 0; i < static_cast<int>(std::size(SelectedScales)); ++i)
        Highlight::ShowAtOnce(ControlOf(static_cast<ChatNavElement>(i)), false);
}

// --- the list of channels ---

void ChatView::OpenDropdownWithController() {
    // An empty list would give NavigateChannelList a last index of -1, below the lower bound of
    // its clamp.
    if (channelDropdown->Options().empty()) return;
    _isDropdownOpen = true;
    _dropdownSelectedIndex = channelDropdown->Value();
    channelDropdown->Show();
    StartRoutine(HighlightOnceShown(_dropdownSelectedIndex));
}

// The rows are looked up by name in the open list, so it is given a frame to appear after Show.
Engine::Routine ChatView::HighlightOnceShown(int item) {
    co_await Engine::NextFrame();
    HighlightDropdownItem(item);
}

void ChatView::NavigateChannelList() {
    const float input = GameInput::Instance->NavigateInput().Y;
    if (std::abs(input) > 0.5f && Engine::Time::UnscaledNow() >= _chatNavCooldown) {
        const int last = static_cast<int>(channelDropdown->Options().size()) - 1;
        // Up lowers the index. With five channels and the first one selected, up gives -1, which
        // is clamped to 0; nothing has changed, so no cooldown starts either.
        const int next = std::clamp(_dropdownSelectedIndex + (input > 0 ? -1 : 1), 0, last);
        if (next != _dropdownSelectedIndex) {
            _dropdownSelectedIndex = next;
            _chatNavCooldown = Engine::Time::UnscaledNow() + ListMoveDelay;
            HighlightDropdownItem(next);
        }
    }
    const bool isChosen = GameInput::WasSubmitted();
    // Goes on to the end below also when the list was hidden by something else, such as a click;
    // otherwise _isDropdownOpen would stay set and keep the hub's other input blocked. Only a
    // submit takes over the selected channel.
    if (!isChosen && !GameInput::WasCancelled() && channelDropdown->IsShown()) return;
    _isDropdownOpen = false;
    channelDropdown->Hide();
    if (isChosen) channelDropdown->SetValue(_dropdownSelectedIndex);  // which switches the channel
}

void ChatView::HighlightDropdownItem(int index) {
    const auto list = channelDropdown->Owner().ChildByName("Dropdown List");
    const auto rows = list ? list->ChildByName("Content") : nullptr;
    // Without an open list there are no rows and the loop doesn't run. Each row is found by its
    // number, and every row but the chosen one loses its highlight.
    for (int i = 0; rows && i < static_cast<int>(channelDropdown->Options().size()); ++i)
        if (const auto row = rows->ChildByName("Item " + std::to_string(i))) Highlight::Show(row->ChildByName("Item Label"), i == index);
}

}
