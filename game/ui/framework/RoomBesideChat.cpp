#include "game/ui/framework/RoomBesideChat.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::RoomBesideChat, Engine::Component)
    FIELD(_canvasScaler)
    FIELD(_bars)
END

namespace UI::Util {

using ::Core::Signals::Signals;

void RoomBesideChat::OnStarted() {
    Component::OnStarted();
    _rectTransform = Get<Engine::RectTransform>();
    if (_canvasScaler) _originalResolution = _canvasScaler->ReferenceResolution();
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().AddListener(
        Engine::Bind<&RoomBesideChat::OnChatViewportSpaceChanged>(this));
}

void RoomBesideChat::OnChatViewportSpaceChanged(float share) {
    const float rest = 1 - share;
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    // Beside the chat, what is left may be higher than wide: then it becomes a band between black bars.
    const float band = isUpright ? 1 : std::clamp(rest * Engine::Screen::Aspect(), 0.0f, 1.0f), bar = (1 - band) / 2;
    for (const auto& each : _bars) each->SetActive(::Util::ExtensionMethods::FloatExtensions::ApproximatelyLessThan(band, 1));
    if (isUpright) _rectTransform->SetAnchors({0, 0}, {1, rest});
    else _rectTransform->SetAnchors({0, bar}, {rest, 1 - bar});
    _rectTransform->SetAnchoredPosition({});
    if (!_canvasScaler) return;
    // Upright all is as large as below the chat, also what opens while that covers the screen.
    static constexpr float WidthBelowChat = 0.75f;
    const Engine::Vector2 seen = isUpright ? Engine::Vector2(WidthBelowChat, rest) : Engine::Vector2(rest, band);
    _canvasScaler->SetReferenceResolution({_originalResolution.X / seen.X, _originalResolution.Y / seen.Y});
}

}
