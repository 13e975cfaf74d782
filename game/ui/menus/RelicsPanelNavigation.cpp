/*
 * Moves a gamepad user through the relics panel and lets cancel close what is open, with or
 * without a gamepad. Each frame OnFrame reads the input and hands it to the purchase popup if that
 * is open, else to an open colour picker, else to the sorting list, and only then to the zones.
 * _currentZone tells which zone has the focus, and Submit acts on that one. NavigatePicker and
 * NavigateSorting both move and repaint, so calling them with zero just redraws the marks.
 */
#include "engine/object/Object.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "game/input/ControllerSelectableState.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/RelicsPanel.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

// The wardrobe under keys and gamepads. The order of things stands above the cells, the buttons of the colours below them.
namespace UI {

using ControllerSupport::ControllerSelectableState;
using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

static void ConsumeCancel() { InputExtensions::Consume(GameInput::Instance->UICancelAction()); }

// --- the cells ---

void RelicsPanel::InitializeControllerNavigation() {
    _currentZone = RelicsZone::Grid;
    _selectedGridIndex = 0;
    if (GameInput::IsUsingGamepad()) ShowGridSelection();
    // The page has no size yet, so the first line would be taken for one outside of it.
    if (_gridScrollRect) _gridScrollRect->SetVerticalPosition(1);
}

void RelicsPanel::ClearGridSelection() {
    for (const auto& cell : _inventoryGridItems) cell->SetSelectableState(ControllerSelectableState::Default, true);
}

void RelicsPanel::ShowGridSelection() {
    // All marks are wiped first, so at most one cell is marked afterwards. In an empty grid index
    // 0 is already out of range and none is marked.
    ClearGridSelection();
    if (_selectedGridIndex < 0 || _selectedGridIndex >= static_cast<int>(_inventoryGridItems.size())) return;
    const auto& cell = _inventoryGridItems[static_cast<std::size_t>(_selectedGridIndex)];
    cell->SetSelectableState(ControllerSelectableState::Selected, false);
    if (_gridScrollRect)
        ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToElement(_gridScrollRect, cell->Get<Engine::RectTransform>());
}

void RelicsPanel::SwitchTab(int direction) {
    const int count = static_cast<int>(_tabs.size());
    // Goes round the ring of tabs and skips those whose button is hidden. With 5 tabs, -1 from tab
    // 0 gives (0 - 1 + 5) % 5 = 4; adding count keeps the remainder from turning negative. The
    // last round ends at the starting tab, which is pressed again when no other is visible.
    for (int i = 1, tab = FindShownTab(_tabs); i <= count; ++i) {
        tab = (tab + direction + count) % count;
        if (!_tabs[static_cast<std::size_t>(tab)].button->Owner().IsActiveInHierarchy()) continue;
        ButtonForSubMenuPressed(_tabs[static_cast<std::size_t>(tab)].button);
        return EnterGrid(0);
    }
}

// --- from zone to zone ---

void RelicsPanel::EnterGrid(int index) {
    _currentZone = RelicsZone::Grid;
    // The inner max keeps the bounds in order when the grid is empty. Callers may pass an index
    // out of range, as NavigateZones does with lastRow.
    _selectedGridIndex = std::clamp(index, 0, std::max(static_cast<int>(_inventoryGridItems.size()) - 1, 0));
    HighlightZone();
    ShowGridSelection();
}

void RelicsPanel::HighlightZone() {
    if (_currentZone != RelicsZone::Grid) ClearGridSelection();
    for (const Picker picker : {Hair, Beard, Tattoo})
        if (const auto button = PanelOf(picker) ? PanelOf(picker)->Parent() : nullptr)
            Highlight::ShowAtOnce(button, _currentZone == RelicsZone::ColorDropdowns && _selectedColorDropdownIndex == picker);
    Highlight::Show(&_sortingDropdown->Owner(), _currentZone == RelicsZone::SortingDropdown);
}

void RelicsPanel::NavigateZones(int dx, int dy) {
    if (dx == 0 && dy == 0) return;
    // With 4 columns and 10 cells, rows is (10 + 3) / 4 = 3 and lastRow is 8, the first cell of
    // the last row. An empty grid has 0 rows and a negative lastRow, which EnterGrid turns into 0.
    const int rows = (static_cast<int>(_inventoryGridItems.size()) + Columns - 1) / Columns, lastRow = (rows - 1) * Columns;
    if (_currentZone == RelicsZone::SortingDropdown) {
        if (dy != 0) EnterGrid(dy > 0 ? 0 : lastRow);
        return;
    }
    if (_currentZone == RelicsZone::ColorDropdowns) {
        // Up from index 0 leads back to the last row of cells, while down stops at Tattoo.
        if (_selectedColorDropdownIndex + dy < 0) return EnterGrid(lastRow);
        _selectedColorDropdownIndex = std::min(_selectedColorDropdownIndex + dy, static_cast<int>(Tattoo));
        return HighlightZone();
    }
    const int row = _selectedGridIndex / Columns + dy, column = std::clamp(_selectedGridIndex % Columns + dx, 0, Columns - 1);
    if (row >= 0 && row < rows) {
        // A place that the unfinished last row lacks is refused. With 4 columns and 10 cells, down
        // from cell 7 would be 11, so the selection stays; only from cells 8 and 9 does down leave
        // the grid.
        if (row * Columns + column < static_cast<int>(_inventoryGridItems.size())) EnterGrid(row * Columns + column);
        return;
    }
    // The row lies outside the grid. On the appearance tabs the colour buttons are the neighbour
    // at both ends, reached at Tattoo when going up and at Hair when going down.
    _currentZone = IsAppearanceTab(FindShownTab(_tabs)) ? RelicsZone::ColorDropdowns : RelicsZone::SortingDropdown;
    _selectedColorDropdownIndex = row < 0 ? Tattoo : Hair;
    HighlightZone();
}

void RelicsPanel::Submit() {
    switch (_currentZone) {
        case RelicsZone::Grid:
            if (_selectedGridIndex < static_cast<int>(_inventoryGridItems.size()))
                OnClickItem(_inventoryGridItems[static_cast<std::size_t>(_selectedGridIndex)]->InventoryItem());
            return;
        case RelicsZone::SortingDropdown:
            // Toggle comes first, since NavigateSorting marks an option only while the list is
            // open. The walk starts at the option in force, or at the first if SelectedIndex is
            // negative.
            _sortingDropdown->Toggle();
            _selectedSortingOptionIndex = std::max(_sortingDropdown->SelectedIndex(), 0);
            return NavigateSorting(0);
        case RelicsZone::ColorDropdowns: {
            TogglePicker(static_cast<Picker>(_selectedColorDropdownIndex));
            const auto& colors = ColorsOf(static_cast<Picker>(_selectedColorDropdownIndex));
            // The colour in use is known by its button, the one that can't be pressed. Without
            // such a button the walk starts at the first.
            const auto chosen = std::ranges::find_if(colors, [](const auto& button) { return !button->Interactable(); });
            _selectedColorIndex = chosen == colors.end() ? 0 : static_cast<int>(chosen - colors.begin());
            return NavigatePicker(0, 0);
        }
    }
}

// --- what folds out ---

void RelicsPanel::NavigatePicker(int dx, int dy) {
    const int open = OpenPicker();
    if (open < 0) return;
    const auto& colors = ColorsOf(static_cast<Picker>(open));
    const int count = static_cast<int>(colors.size());
    if (count == 0) return;
    // With 5 columns and 12 colours, down from index 9 gives row 2, column 4, thus 14, which is
    // cut to 11. Unlike in the grid, a missing place leads to the last colour.
    const int column = std::clamp(_selectedColorIndex % ColorPickerColumns + dx, 0, ColorPickerColumns - 1);
    const int row = std::clamp(_selectedColorIndex / ColorPickerColumns + dy, 0, (count - 1) / ColorPickerColumns);
    _selectedColorIndex = std::clamp(row * ColorPickerColumns + column, 0, count - 1);
    for (int i = 0; i < count; ++i) Highlight::ShowAtOnce(&colors[static_cast<std::size_t>(i)]->Owner(), i == _selectedColorIndex, 1.15f);
}

void RelicsPanel::NavigateSorting(int dy) {
    const int last = _sortingDropdown->OptionCount() - 1;
    _selectedSortingOptionIndex = std::clamp(_selectedSortingOptionIndex + dy, 0, std::max(last, 0));
    // On a closed list this wipes all marks, which is why OnFrame calls it with 0 after closing.
    for (int i = 0; i <= last; ++i)
        _sortingDropdown->GetOption(i)->SetHighlighted(_sortingDropdown->IsOpen() && i == _selectedSortingOptionIndex);
}

void RelicsPanel::SetPurchaseButton(int button) {
    _purchaseTransmogPopupSelectedButton = button;
    HighlightPurchaseButton(button);
}
void RelicsPanel::HighlightPurchaseButton(int button) {
    Highlight::Show(&_purchaseTransmogPopupBuyButton->Owner(), button == 0, 1.1f);
    Highlight::Show(&_purchaseTransmogPopupCancelButton->Owner(), button == 1, 1.1f);
}
void RelicsPanel::NavigatePurchase(int dx) {
    if (dx != 0) SetPurchaseButton(dx > 0 ? 1 : 0);
    if (!GameInput::WasSubmitted()) return;
    // The popup's path leaves OnFrame before submit is read there, so the press has to be consumed
    // here.
    InputExtensions::Consume(GameInput::Instance->SubmitAction());
    if (_purchaseTransmogPopupSelectedButton == 1) DismissPurchaseTransmogPopup();
    else InteractableExtensionMethods::Click(_purchaseTransmogPopupBuyButton);
}

// --- each frame ---

void RelicsPanel::OnFrame() {
    Component::OnFrame();
    if (!GameInput::Hears(*this)) return;
    // Comes before the test for a gamepad, so that cancel counts from other devices too. One press
    // closes one thing; with nothing open it is left unconsumed.
    if (GameInput::WasCancelled()) {
        if (HasColorPickerOpen()) return ClosePickers(), ConsumeCancel();
        if (HasPurchaseTransmogPopupOpen()) return DismissPurchaseTransmogPopup(), ConsumeCancel();
        if (HasSortingDropdownOpen()) return _sortingDropdown->Close(), ConsumeCancel();
    }
    if (!GameInput::IsUsingGamepad()) return;
    EquipmentSlots::TurnFigureByStick(_rotatedThisFrame);
    Engine::Vector2 direction;
    GameInput::Instance->TryGetNavigationDirection(direction);
    // An axis counts beyond 0.5, so (0.7, 0.7) moves on both at once. Y is turned round because
    // rows are counted downwards: up becomes -1.
    const int dx = direction.X > 0.5f ? 1 : direction.X < -0.5f ? -1 : 0, dy = direction.Y > 0.5f ? -1 : direction.Y < -0.5f ? 1 : 0;
    if (HasPurchaseTransmogPopupOpen()) return NavigatePurchase(dx);
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) SwitchTab(-1);
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) SwitchTab(1);
    if (IsAppearanceTab(FindShownTab(_tabs))) {
        if (InputExtensions::Triggered(GameInput::FindAction("Relics/Toggle Hide Helmet")))
            InteractableExtensionMethods::Click(_hideHelmetToggle);
        if (InputExtensions::Triggered(GameInput::FindAction("Relics/Toggle Sync Color")))
            InteractableExtensionMethods::Click(_synchronizeHairAndBeardColorToggle);
    }
    // Read once, before the branches, so that one press does one thing: the press that opens a
    // picker can't also choose a colour in it.
    const bool isSubmitted = GameInput::WasSubmitted();
    if (isSubmitted) InputExtensions::Consume(GameInput::Instance->SubmitAction());
    if (const int open = OpenPicker(); open >= 0) {
        if (dx != 0 || dy != 0) NavigatePicker(dx, dy);
        if (!isSubmitted) return;
        const auto& colors = ColorsOf(static_cast<Picker>(open));
        if (_selectedColorIndex < static_cast<int>(colors.size())) {
            const auto& button = colors[static_cast<std::size_t>(_selectedColorIndex)];
            open == Hair ? SetHairColor(button) : open == Beard ? SetBeardColor(button) : SetTattooColor(button);
        }
        return ClosePickers();
    }
    if (HasSortingDropdownOpen()) {
        if (dy != 0) NavigateSorting(dy);
        if (!isSubmitted) return;
        _sortingDropdown->SetValue(_selectedSortingOptionIndex);
        _sortingDropdown->Close();
        return NavigateSorting(0);
    }
    // Moving comes first, so a submit in the same frame acts on the new place.
    NavigateZones(dx, dy);
    if (isSubmitted) Submit();
}

}
