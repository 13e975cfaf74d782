/*
 * Compares the screen's safe area, orientation and size with the values of the last check and
 * sends one signal for all that differ. Each new value is stored as its flag is set, so a change
 * is reported once. The aspect ratio is worked out afresh at each call and uses none of the stored
 * values.
 */
#include "game/util/ScreenChecker.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "game/core/signals/ScreenSignals.h"

REFLECT_ENUM(Util::ScreenChangeType, None, SafeArea, Orientation, Resolution)
REFLECT(Util::ScreenChecker, Engine::Component)
END

namespace Util {

ScreenAspectRatioType ScreenChecker::GetScreenAspectRatioType() {
    const int width = Engine::Screen::Width(), height = Engine::Screen::Height();
    return width > height ? ScreenAspectRatioType::Landscape
        : width < height  ? ScreenAspectRatioType::Portrait
                          : ScreenAspectRatioType::Square;
}

void ScreenChecker::OnLate() {
    int changes = 0;
    // Changes in the same frame are joined as bits: safe area and resolution give 1 | 4 = 5.
    const auto note = [&](ScreenChangeType type) { changes |= static_cast<int>(type); };
    if (const auto safeArea = Engine::Screen::SafeArea(); safeArea != _lastSafeArea) {
        _lastSafeArea = safeArea;
        note(ScreenChangeType::SafeArea);
    }
    if (const auto orientation = Engine::Screen::Orientation(); orientation != _lastScreenOrientation) {
        _lastScreenOrientation = orientation;
        note(ScreenChangeType::Orientation);
    }
    if (Engine::Screen::Width() != _lastResolutionWidth || Engine::Screen::Height() != _lastResolutionHeight) {
        _lastResolutionWidth = Engine::Screen::Width();
        _lastResolutionHeight = Engine::Screen::Height();
        note(ScreenChangeType::Resolution);
    }
    // Sent last, when the stored values are all up to date.
    if (changes != 0) ::Core::Signals::Signals::Get<::Core::Signals::OnScreenChanged>().Dispatch(static_cast<ScreenChangeType>(changes));
}

}
