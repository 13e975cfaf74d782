#include "game/ui/framework/PlacedUpright.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::PlacedUpright, Engine::Component)
    FIELD(_anchoredPosition)
    FIELD(_sizeDelta)
END

namespace UI::Util {

void PlacedUpright::OnCreated() {
    Component::OnCreated();
    const auto rect = Get<Engine::RectTransform>();
    _usual = {rect->AnchoredPosition(), rect->SizeDelta()};
    ::Core::Signals::Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&PlacedUpright::OnScreenChanged>(this));
    Adjust();
}

void PlacedUpright::Adjust() {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    const auto rect = Get<Engine::RectTransform>();
    rect->SetAnchoredPosition(isUpright ? _anchoredPosition.value_or(_usual.Position) : _usual.Position);
    rect->SetSizeDelta(isUpright ? _sizeDelta.value_or(_usual.Size) : _usual.Size);
}

}
