/*
 * Gives a canvas a reference resolution that fits the screen's shape, at creation and again at
 * each screen change.
 */
#include "game/ui/framework/CanvasScalerPortraitAdjuster.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasScaler.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::Util::CanvasScalerPortraitAdjuster, Engine::Component)
    FIELD(_canvasScaler)
    FIELD(_widthUpright)
END

namespace UI::Util {

using ::Core::Signals::Signals;

void CanvasScalerPortraitAdjuster::OnCreated() {
    Component::OnCreated();
    // Read before the first Adjust overwrites it in the scaler; every later calculation starts
    // from this value.
    _originalResolution = _canvasScaler->ReferenceResolution();
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&CanvasScalerPortraitAdjuster::OnScreenChanged>(this));
    Adjust();
}

void CanvasScalerPortraitAdjuster::Adjust() {
    const float aspect = Engine::Screen::Aspect();
    const bool isWide = ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo(aspect, 1);
    const float width = _widthUpright > 0 ? _widthUpright : _originalResolution.X;
    // Upright, the height follows from the width: 1080 at an aspect of 0.5 gives 1080 / 0.5 =
    // 2160.
    _canvasScaler->SetReferenceResolution(isWide ? _originalResolution : Engine::Vector2{width, width / aspect});
}

}
