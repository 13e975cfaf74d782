/*
 * Holds one share in the HUD's hide counter and gives it back at most once, so overlapping holders
 * don't bring the display back early.
 */
#include "game/ui/framework/HiddenHud.h"

#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"

#include <utility>

namespace UI {

void HiddenHud::Hide() {
    const auto interface = ::UIManager::Current();
    if (_hud || !interface || !interface->HUD) return;
    _hud = interface->HUD;
    _hud->SetHideHudCounter(_hud->HideHudCounter() + 1);
}

void HiddenHud::Show() {
    if (const auto hud = std::exchange(_hud, nullptr)) hud->SetHideHudCounter(hud->HideHudCounter() - 1);
}

}
