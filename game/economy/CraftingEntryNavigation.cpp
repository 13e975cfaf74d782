/*
 * Moves a gamepad's highlight within one crafting slot, in two modes. For the option list,
 * InitOptionNavigation collects what is unlocked, StepToOption finds a neighbour by where it lies,
 * and NavigateOptions moves there. For the buttons of a craft, the visible ones are gathered
 * afresh at each call, so the stored index is just a place in a column that can change. Both modes
 * draw through SetHighlight, and each has its own clearing method to run before the pad goes
 * elsewhere, or the mark stays.
 */
#include "engine/object/Object.h"
#include "engine/ui/CanvasGroup.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/ui/framework/Highlight.h"

#include <algorithm>
#include <cmath>
#include <limits>

// A slot of the crafting drawer under a gamepad.
namespace UI::Crafting {

static constexpr float Highlighted = 1.1f;

// --- the list of what it can make ---

void CraftingEntry::SetOptionHighlight(int index, bool isHighlighted) {
    if (index >= 0 && index < static_cast<int>(_unlockedOptions.size()))
        SetHighlight(&_unlockedOptions[static_cast<std::size_t>(index)]->Owner(), isHighlighted);
}

void CraftingEntry::InitOptionNavigation() {
    _unlockedOptions.clear();
    std::ranges::copy_if(_craftingOptions, std::back_inserter(_unlockedOptions), [](const auto& option) { return option->IsUnlocked(); });
    _selectedOptionIndex = 0;
    SetOptionHighlight(0, true);
}

// Returns an offset into _unlockedOptions, not an index, ready for NavigateOptions. Sideways wins
// when both axes pass 0.5. With places (0, 100), (0, 200) and (0, 300), the first selected and the
// stick up, the squared distances are 10000 and 40000, so the result is 1.
int CraftingEntry::StepToOption(Engine::Vector2 direction) const {
    const bool isSideways = std::abs(direction.X) > 0.5f;
    if (_unlockedOptions.empty() || (!isSideways && std::abs(direction.Y) <= 0.5f)) return 0;
    const auto place = [this](int index) { return _unlockedOptions[static_cast<std::size_t>(index)]->OpenPlace(); };
    int nearest = 0;
    float shortest = std::numeric_limits<float>::max();
    for (int i = 0; i < static_cast<int>(_unlockedOptions.size()); ++i) {
        const Engine::Vector2 way = place(i) - place(_selectedOptionIndex);
        const float ahead = isSideways ? way.X * direction.X : way.Y * direction.Y, aside = isSideways ? way.Y : way.X;
        // The selected option drops out here too, since its way is zero. The exact comparison of
        // aside means that options of one column or row need identical coordinates to reach each
        // other.
        if (ahead <= 0 || aside != 0 || way.SquaredLength() >= shortest) continue;
        shortest = way.SquaredLength();
        nearest = i - _selectedOptionIndex;
    }
    return nearest;
}

void CraftingEntry::NavigateOptions(int direction) {
    if (_unlockedOptions.empty()) return;
    SetOptionHighlight(_selectedOptionIndex, false);
    _selectedOptionIndex = std::clamp(_selectedOptionIndex + direction, 0, static_cast<int>(_unlockedOptions.size()) - 1);
    SetOptionHighlight(_selectedOptionIndex, true);
}

void CraftingEntry::SelectCurrentOption() {
    // The list is empty before InitOptionNavigation and after ClearOptionHighlight, while the
    // index may still be 0.
    if (_selectedOptionIndex < static_cast<int>(_unlockedOptions.size()))
        CraftingOptionSelected(_unlockedOptions[static_cast<std::size_t>(_selectedOptionIndex)]);
}

void CraftingEntry::ClearOptionHighlight() {
    // Has to come before the clear, because SetOptionHighlight finds its targets through this
    // list.
    for (int i = 0; i < static_cast<int>(_unlockedOptions.size()); ++i) SetOptionHighlight(i, false);
    _unlockedOptions.clear();
}

// --- the buttons of what it makes: while it does, the slot itself is the first of them ---

std::vector<Engine::Ref<Engine::CanvasGroup>> CraftingEntry::GetVisibleActionButtons() const {
    // This order sets the button indices: drink, take, finish, with hidden ones closing the gap.
    std::vector<Engine::Ref<Engine::CanvasGroup>> buttons{_drinkButton, _takeButton, _finishButton};
    std::erase_if(buttons, [](const auto& button) { return !button || !button->Owner().IsActive(); });
    return buttons;
}

bool CraftingEntry::HasVisibleActions() const { return !GetVisibleActionButtons().empty(); }

bool CraftingEntry::IsOnlyFinishVisible() const {
    const auto buttons = GetVisibleActionButtons();
    return buttons.size() == 1 && buttons.front() == _finishButton;
}

int CraftingEntry::GetColumnItemCount() const {
    // With finish alone the column has two places: 0 is the slot itself and 1 is the button.
    // GetButtonAtIndex therefore gives null for 0, and callers handle the slot first.
    return static_cast<int>(GetVisibleActionButtons().size()) + (IsOnlyFinishVisible() ? 1 : 0);
}

Engine::Ref<Engine::CanvasGroup> CraftingEntry::GetButtonAtIndex(int index) const {
    if (IsOnlyFinishVisible()) return index == 1 ? _finishButton : nullptr;
    const auto buttons = GetVisibleActionButtons();
    return index >= 0 && index < static_cast<int>(buttons.size()) ? buttons[static_cast<std::size_t>(index)] : nullptr;
}

void CraftingEntry::InitActionNavigationIfNeeded() {
    // Runs once until ClearActionHighlight resets the flag, so later calls keep the player's
    // place.
    if (std::exchange(_actionNavInitialized, true)) return;
    const bool isPotion = GetCraftingType() == CraftingType::HealthFull || GetCraftingType() == CraftingType::FocusFull;
    // On a finished potion with drink and take both visible, index 1 starts the pad on take.
    _selectedActionIndex = IsFinishedAndUnclaimed() && isPotion ? 1 : 0;
    UpdateActionHighlight();
}

void CraftingEntry::UpdateActionHighlight() {
    if (IsOnlyFinishVisible() && _selectedActionIndex == 0) SetEmptyEntryHighlight(true);
    else if (const auto button = GetButtonAtIndex(_selectedActionIndex)) SetHighlight(&button->Owner(), true);
}

void CraftingEntry::ClearCurrentHighlight() {
    if (IsOnlyFinishVisible() && _selectedActionIndex == 0) SetEmptyEntryHighlight(false);
    else if (const auto button = GetButtonAtIndex(_selectedActionIndex)) SetHighlight(&button->Owner(), false);
}

void CraftingEntry::NavigateActions(int direction) {
    InitActionNavigationIfNeeded();
    // The inner max keeps the upper bound at 0 when no button is visible; clamp needs a range that
    // isn't reversed.
    const int index = std::clamp(_selectedActionIndex + direction, 0, std::max(GetColumnItemCount() - 1, 0));
    if (index == _selectedActionIndex) return;
    // The old mark is found through the old index, so it goes before the index changes.
    ClearCurrentHighlight();
    _selectedActionIndex = index;
    UpdateActionHighlight();
}

void CraftingEntry::SelectCurrentAction() {
    if (IsOnlyFinishVisible() && _selectedActionIndex == 0) return Click();
    const auto button = GetButtonAtIndex(_selectedActionIndex);
    if (!button) return;
    if (button == _drinkButton) Drink();
    else if (button == _takeButton) Take();
    else TryPayToFinish();
}

void CraftingEntry::ClearActionHighlight() {
    SetEmptyEntryHighlight(false);
    // Clears each button, not just the current one, since a marked button may have been hidden or
    // moved in the column meanwhile.
    for (const auto& button : {_drinkButton, _takeButton, _finishButton})
        if (button) SetHighlight(&button->Owner(), false);
    _selectedActionIndex = 0;
    _actionNavInitialized = false;
}

void CraftingEntry::SetEmptyEntryHighlight(bool isHighlighted) { SetHighlight(_cancelButton, isHighlighted); }

void CraftingEntry::SetHighlight(const Engine::Ref<Engine::Object>& target, bool isHighlighted) {
    if (!target) return;
    const float scale = isHighlighted ? Highlighted : 1;
    // The scale is set outright, so marking a target twice still gives 1.1.
    target->SetLocalScale({scale, scale, 1});
    Highlight::Frame(target, isHighlighted);
}

}
