/*
 * Switches between two tabbed pages and hands them the pad's input. Opening the view, a click on a
 * tab and the pad's shoulder actions all end in ButtonForSubMenuPressed, which stores the index
 * that ShowTab returns. The frame step reads that index to decide which neighbouring tab can be
 * reached.
 */
#include "game/progression/BrutalsView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "game/input/GameInput.h"
#include "game/progression/DailyBrutalsPanel.h"
#include "game/progression/WorldBrutalsPanel.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::Brutals::BrutalsView, UI::Views::View)
    FIELD(_tabs)
    FIELD(_dailyBrutalsPanel)
    FIELD(_worldBrutalsPanel)
    OPERATION(ButtonForSubMenuPressed)
END

namespace UI::Brutals {

using ::ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;

void BrutalsView::OnEnabled() {
    View::OnEnabled();
    if (const auto map = GameInput::FindMap("Brutals")) map->Enable();
    // The index is kept while the view is closed, so it opens again on the tab shown last; at
    // first that is 1, the day's page.
    OpenTab(_currentTabIndex);
}
void BrutalsView::OnDisabled() {
    if (const auto map = GameInput::FindMap("Brutals")) map->Disable();
    View::OnDisabled();
}

void BrutalsView::OpenTab(int index) { ButtonForSubMenuPressed(_tabs.at(static_cast<std::size_t>(index)).button); }

void BrutalsView::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    _currentTabIndex = ShowTab(_tabs, button);
    if (GameInput::IsUsingGamepad()) SelectFirstCard();
}

void BrutalsView::SelectFirstCard() {
    if (_currentTabIndex == 0) _worldBrutalsPanel->SelectFirstCard();
    else _dailyBrutalsPanel->SelectFirstCard();
}

void BrutalsView::OnFrame() {
    View::OnFrame();
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) {
        // The first press closes the list of tiers.
        if (!_dailyBrutalsPanel->Owner().IsActiveInHierarchy() || !_dailyBrutalsPanel->IsDropdownOpen()) CloseViaViewManager();
        return;
    }
    if (!GameInput::IsUsingGamepad()) return;
    const int last = static_cast<int>(_tabs.size()) - 1;
    // With two tabs, left works only from 1 and right only from 0. The else keeps one frame from
    // switching twice.
    if (_currentTabIndex > 0 && InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) OpenTab(_currentTabIndex - 1);
    else if (_currentTabIndex < last && InputExtensions::Triggered(GameInput::Instance->TabRightAction())) OpenTab(_currentTabIndex + 1);
}

}
