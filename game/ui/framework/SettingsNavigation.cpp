// How a gamepad moves through the settings tab: a cursor on a grid of controls, an open list, or a slider that is being set.
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiEvents.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/LocaleSelector.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

namespace UI {

using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions, ::Util::ExtensionMethods::InteractableExtensionMethods;

// The larger scale marks a slider that is being set, so the player sees that left and right now
// change its value instead of moving the cursor.
static constexpr float SelectedScale = 1.1f, AdjustedScale = 1.15f;

// Points at the member itself, so a grid rebuilt by RefreshSelectables shows through a pointer
// taken earlier. Null stands for a page without controls.
const SettingsView::Grid* SettingsView::GetCurrentGrid() const { return _currentGrid.empty() ? nullptr : &_currentGrid; }

// Each entry of the grid is the number of controls in one row, so the index is the sum of the rows
// above plus the column. With rows of 2, 3 and 1, row 2 and column 0 give 2 + 3 + 0 = 5.
int SettingsView::GridToIndex(int row, int col, const Grid& grid) {
    for (int i = 0; i < std::min(row, static_cast<int>(grid.size())); ++i) col += grid[static_cast<std::size_t>(i)];
    return col;
}

bool SettingsView::HasDropdownOpen() const {
    return (_localeDropdownPanel && _localeDropdownPanel->IsActive()) || (_fullscreenModeDropdown && _fullscreenModeDropdown->IsOpen()) ||
        (_resolutionDropdown && _resolutionDropdown->IsOpen());
}

void SettingsView::OnFrame() {
    if (!GameInput::Hears(*this)) return;
    const bool isUsingGamepad = GameInput::IsUsingGamepad();
    // Clears the engine's own selection every frame, so that it does not compete with the cursor
    // kept here.
    if (isUsingGamepad) Engine::UiEvents::Select(nullptr);
    // A cancel that closes a list is used up by it and does nothing else in this frame.
    if (GameInput::WasCancelled() && CloseOpenList()) return;
    // Takes the highlights away when the player turns to another device. Row and column are kept,
    // so the cursor comes back to the same place with the gamepad.
    if (!isUsingGamepad) {
        Highlight::ShowAtOnce(_lastSelected ? &_lastSelected->Owner() : nullptr, false);
        _lastSelected = nullptr;
        for (const auto& option : _cachedDropdownOptions)
            if (option) Highlight::ShowAtOnce(&option->Owner(), false);
        return;
    }
    // An open list takes all the input, and the cursor behind it stands still.
    if (HasDropdownOpen()) return NavigateDropdown();
    // Closed by a tap: its options may be gone when it opens again.
    ForgetDropdownOptions();
    // Sub-tabs come first because switching rebuilds the grid that NavigateContent moves on, and
    // the highlight comes last so that it shows where the cursor ended up.
    NavigateSubTabs();
    NavigateContent();
    ShowSelection();
}

// --- sub-tabs ---

void SettingsView::OnSubTabButtonClicked(int tabIndex) {
    // The index is stored unchecked; RefreshSelectables leaves the grid empty if there is no such
    // panel.
    _currentSubTabIndex = tabIndex;
    RefreshSelectables();
    _isAdjustingSlider = false;
    _selectedRow = _selectedCol = 0;
}

void SettingsView::SwitchSubTab(int index) {
    if (_subTabButtons.empty()) return;
    // Stops at both ends instead of wrapping round: with four tabs, a step right from 3 gives 4,
    // is clamped back to 3 and ends at the next check.
    index = std::clamp(index, 0, static_cast<int>(_subTabButtons.size()) - 1);
    if (index == _currentSubTabIndex) return;
    _currentSubTabIndex = index;
    InteractableExtensionMethods::Click(_subTabButtons[static_cast<std::size_t>(index)]);
    // Must follow the click, so that the controls are collected from the page the click has
    // opened.
    RefreshSelectables();
    _isAdjustingSlider = false;
    _selectedRow = _selectedCol = 0;
}

void SettingsView::NavigateSubTabs() {
    if (_subTabButtons.empty()) return;
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) SwitchSubTab(_currentSubTabIndex - 1);
    else if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) SwitchSubTab(_currentSubTabIndex + 1);
}

void SettingsView::RefreshSelectables() {
    // Emptied before the checks, so that a missing panel leaves no controls of the previous page
    // to be selected.
    _currentTabSelectables.clear();
    _currentGrid.clear();
    const auto index = static_cast<std::size_t>(_currentSubTabIndex);
    if (_currentSubTabIndex < 0 || index >= _subTabPanels.size() || !_subTabPanels[index]) return;
    Engine::Layout::UpdateAll();  // the page may have opened in this frame
    // Whether a control can be used is looked up here only; one that is switched on or off later
    // counts from the next refresh.
    for (const auto& control : _subTabPanels[index]->FindAllBelow<Engine::Selectable>())
        if (control->IsInteractable()) _currentTabSelectables.push_back(control);
    // Row by row as they stand on the screen. Rows lie further apart than controls within one.
    std::stable_sort(_currentTabSelectables.begin(), _currentTabSelectables.end(),
        [](const auto& a, const auto& b) { return a->Owner().Position().Y > b->Owner().Position().Y; });
    for (auto row = _currentTabSelectables.begin(); row != _currentTabSelectables.end();) {
        const float top = (*row)->Owner().Position().Y;
        // Measures from the highest control of the row, not from the neighbour. With heights 500,
        // 495 and 470 the first two form a row, being 5 apart, and the third starts the next,
        // being 30 below the top.
        const auto end =
            std::find_if(row, _currentTabSelectables.end(), [&](const auto& control) { return top - control->Owner().Position().Y > 20; });
        std::stable_sort(row, end, [](const auto& a, const auto& b) { return a->Owner().Position().X < b->Owner().Position().X; });
        // A row holds at least its first control, so no entry is 0, and the entries add up to the
        // number of controls. NavigateContent and GridToIndex rely on both.
        _currentGrid.push_back(static_cast<int>(end - row));
        row = end;
    }
}

// Returns an empty reference when there is no grid or the cursor lies behind the last control, so
// callers must check it.
Engine::Ref<Engine::Selectable> SettingsView::SelectedControl() const {
    const Grid* const grid = GetCurrentGrid();
    const int index = grid ? GridToIndex(_selectedRow, _selectedCol, *grid) : -1;
    return index >= 0 && index < static_cast<int>(_currentTabSelectables.size()) ? _currentTabSelectables[static_cast<std::size_t>(index)]
                                                                                 : Engine::Ref<Engine::Selectable>();
}

void SettingsView::NavigateContent() {
    // Tried again every frame while the page has no usable control, in case one has appeared
    // since.
    if (_currentTabSelectables.empty()) RefreshSelectables();
    const Grid* const grid = GetCurrentGrid();
    if (!grid) return;
    Engine::Vector2 direction;
    const bool hasMoved = GameInput::Instance->TryGetNavigationDirection(direction);
    const bool wasSubmitted = GameInput::WasSubmitted();

    // While a slider is being set, the cursor stays on it and up and down do nothing.
    if (const auto slider = Engine::RefCast<Engine::Slider>(SelectedControl()); _isAdjustingSlider && slider) {
        if (hasMoved && std::abs(direction.X) > 0.5f) {
            // Whole-number sliders move by 1, others by 0.05. On a range from 0 to 1, a step up
            // from 0.98 gives 1.03 and is clamped to 1.
            const float step = (slider->HasWholeNumbers() ? 1 : 0.05f) * (direction.X < 0 ? -1.0f : 1.0f);
            InteractableExtensionMethods::SetValue(slider, std::clamp(slider->Value() + step, slider->Minimum(), slider->Maximum()));
        }
        if (wasSubmitted || GameInput::WasCancelled()) _isAdjustingSlider = false;
        // Without this, the submit that ends the setting would reach the code below and start it
        // again.
        return;
    }

    const auto columnsIn = [&](int row) { return (*grid)[static_cast<std::size_t>(row)]; };
    // Vertical movement wins on a diagonal. Up is positive while rows count from the top, so up
    // lowers the row.
    if (hasMoved && std::abs(direction.Y) > 0.5f) {
        _selectedRow = std::clamp(_selectedRow + (direction.Y > 0 ? -1 : 1), 0, static_cast<int>(grid->size()) - 1);
        // Rows differ in length: from column 2 into a row of two controls the cursor lands on
        // column 1.
        _selectedCol = std::min(_selectedCol, columnsIn(_selectedRow) - 1);
    } else if (hasMoved && std::abs(direction.X) > 0.5f)
        _selectedCol = std::clamp(_selectedCol + (direction.X > 0 ? 1 : -1), 0, columnsIn(_selectedRow) - 1);

    const auto control = SelectedControl();
    if (!wasSubmitted || !control) return;
    if (Engine::RefCast<Engine::Slider>(control)) _isAdjustingSlider = true;
    else if (const auto toggle = Engine::RefCast<Engine::Toggle>(control)) InteractableExtensionMethods::Click(toggle);
    else if (const auto button = Engine::RefCast<Engine::Button>(control)) InteractableExtensionMethods::Click(button);
}

void SettingsView::ShowSelection() {
    // Cleared even if the selection is unchanged, as the scale may differ now that a slider is
    // being set or let go.
    if (_lastSelected) Highlight::ShowAtOnce(&_lastSelected->Owner(), false);
    const auto control = SelectedControl();
    if (!control) return;
    _lastSelected = control;
    Highlight::ShowAtOnce(&control->Owner(), true, _isAdjustingSlider ? AdjustedScale : SelectedScale);
}

// --- open lists ---

bool SettingsView::CloseOpenList() {
    // Closes at most one list and tells whether it did. OnDisabled calls this until it returns
    // false, so a closed list must no longer report itself as open.
    if (_localeDropdownPanel && _localeDropdownPanel->IsActive()) _localeDropdownPanel->SetActive(false);
    else if (_fullscreenModeDropdown && _fullscreenModeDropdown->IsOpen()) _fullscreenModeDropdown->Close();
    else if (_resolutionDropdown && _resolutionDropdown->IsOpen()) _resolutionDropdown->Close();
    else return false;
    ForgetDropdownOptions();
    return true;
}

void SettingsView::ForgetDropdownOptions() {
    // Empties the cache first and then clears the highlights. The options may be gone by now,
    // hence the check.
    for (const auto& option : std::exchange(_cachedDropdownOptions, {}))
        if (option) Highlight::ShowAtOnce(&option->Owner(), false);
}

// Asks for the lists in the same order as CloseOpenList, so that the options belong to the list a
// cancel would close.
void SettingsView::CacheDropdownOptions() {
    const auto take = [&](const auto& options) { _cachedDropdownOptions.assign(options.begin(), options.end()); };
    if (_localeDropdownPanel && _localeDropdownPanel->IsActive())
        take(_localeDropdownPanel->FindAllBelow<::Localization::LocaleSelector>());
    else if (_fullscreenModeDropdown && _fullscreenModeDropdown->IsOpen())
        take(_fullscreenModeDropdown->Owner().FindAllBelow<SimpleDropdownOption>());
    else if (_resolutionDropdown && _resolutionDropdown->IsOpen()) take(_resolutionDropdown->Owner().FindAllBelow<SimpleDropdownOption>());
    _selectedDropdownIndex = 0;
}

void SettingsView::NavigateDropdown() {
    // Collected once per opening. A list that yields no options is searched again in the next
    // frame.
    if (_cachedDropdownOptions.empty()) CacheDropdownOptions();
    const int count = static_cast<int>(_cachedDropdownOptions.size());
    if (count == 0) return;
    const bool isLanguageList = _localeDropdownPanel && _localeDropdownPanel->IsActive();
    // The language list fills columns from top to bottom; the other lists are a single column,
    // which makes every option a row.
    const int rows = isLanguageList ? _localeItemsPerColumn : count;
    // The number per column is a set field, and 0 would be divided by below.
    if (rows <= 0) return;
    const auto selected = [&]() -> Engine::Component& { return *_cachedDropdownOptions[static_cast<std::size_t>(_selectedDropdownIndex)]; };
    Engine::Vector2 direction;
    if (GameInput::Instance->TryGetNavigationDirection(direction)) {
        int row = _selectedDropdownIndex % rows, column = _selectedDropdownIndex / rows;
        if (std::abs(direction.Y) > 0.5f) row = std::clamp(row + (direction.Y > 0 ? -1 : 1), 0, rows - 1);
        else if (std::abs(direction.X) > 0.5f) column = std::clamp(column + (direction.X > 0 ? 1 : -1), 0, (count + rows - 1) / rows - 1);
        // The last column may be short. With 25 languages, 10 to a column, a step right from 17
        // (row 7, column 1) gives 7 + 10 * 2 = 27, which is clamped to 24, the last one.
        _selectedDropdownIndex = std::clamp(row + rows * column, 0, count - 1);
        const auto view = selected().Owner().FindAbove<Engine::ScrollView>();
        if (view) ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToElement(view, Engine::RectTransform::Of(selected().Owner()));
    }
    for (int i = 0; i < count; ++i)
        Highlight::ShowAtOnce(&_cachedDropdownOptions[static_cast<std::size_t>(i)]->Owner(), i == _selectedDropdownIndex, SelectedScale);
    if (!GameInput::WasSubmitted()) return;
    // Holds the option itself, since the next line empties the cache that selected() reads. The
    // cache goes before the choice is made because choosing may close the list.
    const Engine::Ref<Engine::Component> option = &selected();
    ForgetDropdownOptions();
    if (const auto locale = Engine::RefCast<::Localization::LocaleSelector>(option)) locale->SelectLocale();
    else if (const auto choice = Engine::RefCast<SimpleDropdownOption>(option)) choice->OnClick();
}

}
