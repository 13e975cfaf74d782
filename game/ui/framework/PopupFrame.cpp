#include "game/ui/framework/PopupFrame.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::PopupFrame, Engine::UiComponent)
    FIELD(_uprightScale)
END

namespace UI::Util {

void PopupFrame::OnEnabled() {
    UiComponent::OnEnabled();
    Fit();
}

// The room changes while a popup is open: the phone is turned, the chat grows over the screen or makes way.
void PopupFrame::Fit() {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    const Engine::Vector2 size = Rectangle().Size(), room = Owner().Parent()->Get<Engine::RectTransform>()->Size();
    const float scale = std::min({isUpright ? _uprightScale : 1, room.X / size.X, room.Y / size.Y});
    if (scale == Owner().LocalScale().X) return;
    Owner().SetLocalScale({scale, scale, 1});
    TellContextChanged();
}

}
