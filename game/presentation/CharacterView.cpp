/*
 * Switches between the tabs of a menu and decides what Cancel and the gamepad's tab buttons do.
 * The named openers, the tab buttons and NavigateTabs all end in ButtonForSubMenuPressed, which
 * sets the tab looks, swaps the active view and records the tab's index. OnFrame handles Cancel
 * first and stepping between tabs last. A press that belongs to something open inside a tab is
 * left to that tab.
 */
#include "game/presentation/CharacterView.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiEvents.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/menus/CharacterStatsView.h"
#include "game/ui/menus/InventoryView.h"
#include "game/ui/menus/QuestLogView.h"
#include "game/ui/menus/RelicsPanel.h"
#include "game/ui/menus/SkillsView.h"
#include "game/util/InputExtensions.h"

REFLECT(CharacterView::TabGroupToViewConnection)
    FIELD(selectedTab)
    FIELD(unselectedTab)
    FIELD(view)
END
// Before its tabs: one Cancel closes a tab's list or the menu, never both.
REFLECT(CharacterView, UI::Views::View)
    FIELD(_tabGroupToViewConnections)
    FIELD(_inventoryView)
    FIELD(_characterStatsView)
    FIELD(_skillsView)
    FIELD(_questLogView)
    FIELD(_relicsPanel)
    FIELD(_settingsView)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(OpenInventoryTab)
    OPERATION(OpenCharacterTab)
    OPERATION(OpenQuestsTab)
    OPERATION(OpenSettingsTab)
    ORDER(-10)
END

using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;
using enum UI::Tutorials::TutorialID;

void CharacterView::OpenInventoryTab() { OpenTab(_inventoryView); }
void CharacterView::OpenCharacterTab() { OpenTab(_characterStatsView); }
void CharacterView::OpenSkillsTab() { OpenTab(_skillsView); }
void CharacterView::OpenQuestsTab() { OpenTab(_questLogView); }
void CharacterView::OpenSettingsTab() { OpenTab(_settingsView); }

void CharacterView::OpenSkillTree() {
    const auto interface = UIManager::Current();
    // The tab is chosen before the view opens, so the menu comes up with the skills already
    // active.
    interface->AccessView<CharacterView>()->OpenSkillsTab();
    interface->OpenView<CharacterView>();
}

void CharacterView::OpenTab(Engine::Ref<Engine::Component> tab) {
    if (!tab) tab = _settingsView;
    if (tab) ButtonForSubMenuPressed(&tab->Owner());
}

void CharacterView::Open() {
    View::Open();
    // Clears the interface's selection, so nothing chosen before the menu opened stays selected.
    Engine::UiEvents::Select(nullptr);
}

// Runs in two passes: the loop updates the looks and finds what comes and what goes, and only then
// are views switched. A view that no connection holds leaves every tab unselected and the index as
// it was.
void CharacterView::ButtonForSubMenuPressed(Engine::Ref<Engine::Object> view) {
    for (const auto& tab : _tabGroupToViewConnections) {
        const bool isSelected = tab.view == view;
        if (tab.selectedTab) tab.selectedTab->SetActive(isSelected);
        if (tab.unselectedTab) tab.unselectedTab->SetActive(!isSelected);
        if (isSelected) IsMovingToView = tab.view;
        else if (tab.view->IsActive()) {
            // The first active view found is kept for the ordered switch below. Further active
            // ones are closed on the spot, so one view at most remains.
            if (!IsComingFromView) IsComingFromView = tab.view;
            else tab.view->SetActive(false);
        }
    }
    // With no other tab active, the stats view takes the part of the one that leaves. If it is
    // also the one wanted, it goes off and straight on again.
    if (!IsComingFromView && _characterStatsView) IsComingFromView = &_characterStatsView->Owner();
    // What goes off looks at what comes: some tabs share the figure in the menu.
    if (IsComingFromView) IsComingFromView->SetActive(false);
    if (IsMovingToView) IsMovingToView->SetActive(true);
    // Both must be empty again, since the loop fills IsComingFromView only while it is null.
    IsComingFromView = IsMovingToView = nullptr;
    const auto tab = std::find_if(
        _tabGroupToViewConnections.begin(), _tabGroupToViewConnections.end(), [&](const auto& one) { return one.view == view; });
    // Tabs opened by a button or by code also move the index, so the next gamepad step starts from
    // the tab on show.
    if (tab != _tabGroupToViewConnections.end()) _currentTabIndex = static_cast<int>(tab - _tabGroupToViewConnections.begin());
}

// Something of its own is open there, and the press is meant for that.
bool CharacterView::TabWantsCancel() const {
    // The terms are asked in order and stop at the first yes: ConsumeCloseButton is reached only
    // if neither the tutorial steps nor a stats popup has claimed the press.
    return UI::Tutorials::TutorialBase::IsShowingAny({EquipStep2, EquipStep3}) ||
        (_characterStatsView && _characterStatsView->HasPopupOpen()) || (_skillsView && _skillsView->ConsumeCloseButton()) ||
        (_relicsPanel &&
            (_relicsPanel->HasColorPickerOpen() || _relicsPanel->HasSortingDropdownOpen() ||
                _relicsPanel->HasPurchaseTransmogPopupOpen())) ||
        (_settingsView && (_settingsView->HasDropdownOpen() || _settingsView->IsAdjustingSlider())) ||
        (_inventoryView && _inventoryView->IsHoldingItem());
}

void CharacterView::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled() && !TabWantsCancel()) {
        Services::Instance->UIManager()->CloseView<CharacterView>();
        // The press is used up here, so that it doesn't go on to act elsewhere after the menu has
        // closed.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return;
    }
    if (!GameInput::IsUsingGamepad()) return;
    Engine::UiEvents::Select(nullptr);
    // During these four tutorial steps the player can't step to another tab with the gamepad.
    if (!UI::Tutorials::TutorialBase::IsShowingAny({EquipStep1, EquipStep2, EquipStep3, EquipStep4})) NavigateTabs();
}

void CharacterView::NavigateTabs() {
    const int count = static_cast<int>(_tabGroupToViewConnections.size());
    const int step = InputExtensions::Triggered(GameInput::Instance->TabLeftAction()) ? -1
        : InputExtensions::Triggered(GameInput::Instance->TabRightAction())           ? 1
                                                                                      : 0;
    if (count == 0 || step == 0) return;
    // Wraps at both ends. With six tabs, a step left from 0 gives (-1 + 6) % 6 = 5, and a step
    // right from 5 gives 0. Adding count is needed because % keeps the minus sign in C++.
    const int index = ((_currentTabIndex + step) % count + count) % count;
    if (index == _currentTabIndex) return;
    _currentTabIndex = index;
    ButtonForSubMenuPressed(_tabGroupToViewConnections[static_cast<std::size_t>(index)].view);
}
