/*
 * Steers the open crafting drawer with a gamepad. OnFrame first rules out the states in which the
 * drawer must not react, then hands the input to the option list if one is open, or else to the
 * row of slots. OnLate settles blocking and focus for the next frame. Focus is shared with the
 * shrine's menu through ShrineMenu::HasNavigationFocus, and _entryWithOpenOptions decides which of
 * the two input methods runs.
 */
#include "engine/object/Object.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/ShrineMenu.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/title/TutorialID.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

// The crafting drawer under a gamepad: from slot to slot, and within a slot up and down.
namespace UI::Crafting {

using ControllerSupport::GameInput;
using ::UI::Tutorials::TutorialBase;
using ::Util::ExtensionMethods::InputExtensions;
using enum ::UI::Tutorials::TutorialID;

static Engine::Ref<ShrineMenu> ShownShrineMenu() {
    const auto interface = ::UIManager::Current();
    const auto menu = interface ? interface->ShrineMenu : nullptr;
    return menu && menu->Owner().IsActive() ? menu : nullptr;
}

// The flag alone isn't enough, since it can still be set when the menu is no longer shown.
bool CraftingPanel::ShrineMenuHasNavigationFocus() { return ShownShrineMenu() && ShrineMenu::HasNavigationFocus; }

void CraftingPanel::FocusSelectedEntry() {
    const auto entry = GetSelectedEntry();
    if (!entry) return;
    if (entry->HasVisibleActions()) entry->InitActionNavigationIfNeeded();
    else entry->SetEmptyEntryHighlight(true);
}

void CraftingPanel::NavigateToEntry(int index) {
    index = std::clamp(index, 0, std::max(GetUnlockedCraftingSlots() - 1, 0));
    // Staying on the same slot must not clear it, or the chosen button would fall back to the
    // starting one.
    if (index == _selectedEntryIndex) return;
    if (const auto old = GetSelectedEntry()) old->ClearActionHighlight();
    _selectedEntryIndex = index;
    FocusSelectedEntry();
}

void CraftingPanel::LeaveOptions() {
    // Does nothing when no list is remembered, so Close can call it at any time.
    if (const auto entry = std::exchange(_entryWithOpenOptions, {})) entry->ClearOptionHighlight();
}

void CraftingPanel::RunOptionInput() {
    // Expects a remembered entry; OnFrame checks that before calling.
    const auto entry = _entryWithOpenOptions;
    Engine::Vector2 direction;
    GameInput::Instance->TryGetNavigationDirection(direction);
    const int step = entry->StepToOption(direction);
    // Left closes the list only when no option lies that way. In two columns, left from the right
    // one first moves across, given an option at the same height.
    if (GameInput::WasCancelled() || (direction.X < -0.5f && step == 0)) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        entry->CloseOptions();
        return LeaveOptions();
    }
    if (step != 0) entry->NavigateOptions(step);
    if (!GameInput::WasSubmitted()) return;
    InputExtensions::Consume(GameInput::Instance->SubmitAction());
    // Comes after the step, so a press in the same frame picks the newly marked option, and before
    // LeaveOptions, which empties the list.
    entry->SelectCurrentOption();
    LeaveOptions();
}

void CraftingPanel::RunDrawerInput(bool isShrineMenuShown) {
    const bool mustStayOpen = TutorialBase::IsShowingAny({CraftingStep1, CraftingStep2, CraftingStep3, CraftingStep4});
    const bool wantsToLeave =
        GameInput::WasCancelled() || (!_skipToggleInputThisFrame && InputExtensions::Triggered(_toggleCraftingAction));
    if (wantsToLeave && !mustStayOpen) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        InputExtensions::Consume(_toggleCraftingAction);
        return Close();
    }
    const auto entry = GetSelectedEntry();
    if (!entry) return;
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction)) {
        // Slots count from right to left: left raises the index, and right lowers it until slot 0,
        // from where the pad passes to the shrine's menu if that is shown.
        if (direction.X < -0.5f) NavigateToEntry(_selectedEntryIndex + 1);
        else if (direction.X > 0.5f && _selectedEntryIndex == 0 && isShrineMenuShown) {
            entry->ClearActionHighlight();
            ShrineMenu::HasNavigationFocus = true;
            return;
        } else if (direction.X > 0.5f) NavigateToEntry(_selectedEntryIndex - 1);
        if (entry->HasVisibleActions() && std::abs(direction.Y) > 0.5f) entry->NavigateActions(direction.Y > 0 ? -1 : 1);
    }
    if (!GameInput::WasSubmitted()) return;
    InputExtensions::Consume(GameInput::Instance->SubmitAction());
    // Asked for again because the step above may have changed the selection.
    const auto chosen = GetSelectedEntry();
    if (chosen->HasVisibleActions()) return chosen->SelectCurrentAction();
    chosen->Click();
    // Not each click opens a list; without one the pad stays on the slots.
    if (!chosen->AreOptionsOpen()) return;
    _entryWithOpenOptions = chosen;
    chosen->InitOptionNavigation();
}

void CraftingPanel::OnFrame() {
    PriorityComponent::OnFrame();
    if (_handle) _handle->SetActive(IsCraftingUnlocked());
    if (::World::Dungeons::DungeonManager::IsInDungeon()) Close();  // nobody sees it there
    const auto menu = ShownShrineMenu();
    if (!_isOpen || !GameInput::Instance || !GameInput::IsUsingGamepad() || !(HasInput() || (menu && menu->HasInput()))) return;
    // A lesson takes the presses, also the one that ends it.
    if (const bool isBlocked = TutorialBase::IsShowingAny({CraftingStep4}); isBlocked || _wasPopupBlockingLastFrame) {
        // After the lesson goes, one more frame is dropped: this stores false but still returns,
        // and the next frame runs normally.
        _wasPopupBlockingLastFrame = isBlocked;
        return;
    }
    if (ShrineMenuHasNavigationFocus()) {
        // While the pad is in the shrine's menu, the drawer reacts to the toggle action alone.
        if (!_skipToggleInputThisFrame && InputExtensions::Triggered(_toggleCraftingAction)) {
            InputExtensions::Consume(_toggleCraftingAction);
            Close();
        }
        return;
    }
    if (!_hasFocus) return;
    if (_entryWithOpenOptions) RunOptionInput();
    else RunDrawerInput(static_cast<bool>(menu));
}

void CraftingPanel::OnLate() {
    PriorityComponent::OnLate();
    _skipToggleInputThisFrame = false;
    const bool isNavigated = _isOpen && GameInput::IsUsingGamepad();
    if (isNavigated) _blocker.Block();  // also for who takes the pad only now, or comes back from the store
    const bool hasFocus = isNavigated && !ShrineMenuHasNavigationFocus();
    // The exchange yields the former value, so the slot is marked only when focus arrives, not in
    // each frame. It is skipped when there is no focus, which is why the line below stores the
    // value again.
    if (hasFocus && !std::exchange(_hasFocus, hasFocus)) FocusSelectedEntry();
    _hasFocus = hasFocus;
}

}
