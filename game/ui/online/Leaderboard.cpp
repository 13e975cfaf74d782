/*
 * Shows one board at a time behind a row of tabs, and lets a gamepad switch between them and
 * scroll. OpenTab, the tab buttons and SwitchTab all end in ButtonForSubMenuPressed, which shows
 * the view that belongs to the button. Closing deactivates the window, and OnDisabled then marks
 * each board so that it fetches its rows again when next shown.
 */
#include "game/ui/online/Leaderboard.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/View.h"
#include "game/ui/online/LeaderboardTab.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::Leaderboard, ControllerSupport::PriorityComponent)
    FIELD(_tabs)
    FIELD(_scrollSpeed)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(Close)
END

namespace UI {

using ::ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;

static Engine::Ref<LeaderboardTab> BoardOf(const ButtonAndViewConnection& tab) { return tab.view->Get<LeaderboardTab>(); }

void Leaderboard::OpenTab(LeaderboardType type) {
    const auto tab = std::find_if(_tabs.begin(), _tabs.end(), [type](const auto& one) { return BoardOf(one)->Type() == type; });
    if (tab != _tabs.end()) ButtonForSubMenuPressed(tab->button);
    // Comes after the choice of the tab, so that a closed window doesn't first wake the board
    // shown last and have it fetch rows for nothing.
    Owner().SetActive(true);
}

void Leaderboard::Close() { Owner().SetActive(false); }

// The next time it opens, every board is asked for anew.
void Leaderboard::OnDisabled() {
    for (const auto& tab : _tabs) BoardOf(tab)->CanRefresh = true;
    PriorityComponent::OnDisabled();
}

void Leaderboard::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) { ShowTab(_tabs, button); }

void Leaderboard::SwitchTab(int direction) {
    const auto shown = std::find_if(_tabs.begin(), _tabs.end(), [](const auto& tab) { return tab.view->Owner().IsActive(); });
    if (shown == _tabs.end()) return;
    // The row of tabs doesn't wrap round. With five tabs and index 4, a step of 1 gives 5, is
    // clamped back to 4, and nothing is pressed.
    const auto index = shown - _tabs.begin(), target = std::clamp<std::ptrdiff_t>(index + direction, 0, std::ssize(_tabs) - 1);
    if (target != index) ButtonForSubMenuPressed(_tabs[static_cast<std::size_t>(target)].button);
}

void Leaderboard::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    // Cancelling works with any device; what follows is for the gamepad alone.
    if (GameInput::WasCancelled()) return Close();
    if (!GameInput::IsUsingGamepad()) return;
    if (InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) SwitchTab(-1);
    else if (InputExtensions::Triggered(GameInput::Instance->TabRightAction())) SwitchTab(1);
    const float scroll = GameInput::Instance->ScrollInput().Y;
    const auto list = Owner().FindBelow<Engine::ScrollView>(false);
    // Small deflections up to 0.1 are ignored. Unscaled time keeps the speed the same at any frame
    // rate: a full 1 at speed 500 moves 10 in a frame of 0.02 s.
    if (list && std::abs(scroll) > 0.1f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(list, {0, scroll * _scrollSpeed * Engine::Time::UnscaledDelta()});
}

}
