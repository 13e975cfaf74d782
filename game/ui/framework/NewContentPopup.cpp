/*
 * Fills the popup with text and a picture and activates its object once the load is over;
 * OnEnabled then records it as the open one. OnFrame scrolls the text and waits for the press that
 * closes it. Open and Close both raise _opening, by which a load that is still waited for learns
 * that it has been overtaken.
 */
#include "game/ui/framework/NewContentPopup.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/util/InputExtensions.h"
#include "game/util/NewContentData.h"
#include "game/util/UiExtensions.h"

REFLECT(UI::NewContentPopup, ControllerSupport::PriorityComponent)
    FIELD(_headers)
    FIELD(_feature)
    FIELD(_scrollRect)
    FIELD(_scrollSpeed)
    FIELD(_titleAndBodyText)
    OPERATION(Close)
END

namespace UI {

using ControllerSupport::GameInput;

// Set while a popup is enabled, so IsAnyOpen is still false while the picture loads;
// _isOpenOrOpening is true by then.
static Engine::Ref<NewContentPopup> openPopup;

bool NewContentPopup::IsAnyOpen() { return static_cast<bool>(openPopup); }

Engine::Task<> NewContentPopup::Open(Engine::Shared<::Util::NewContentData> data) {
    _isOpenOrOpening = true;
    // If this is opening 1 and Close raises _opening to 2 during the wait, 1 != 2 ends this call
    // before it shows anything.
    const int opening = ++_opening;
    // The picture comes while the text is set.
    _handle.Release();
    // The local handle stays with this request, while a later Open puts another one into _handle.
    const auto handle = _handle = data->_featureAssetReference.Request<Engine::Sprite>();
    for (std::size_t i = 0; i < _headers.size(); ++i) _headers[i]->SetActive(i == static_cast<std::size_t>(data->_contentType));
    _titleAndBodyText->SetText("<uppercase><cspace=-0.08e>" + data->_title.Get() +
        "</cspace></uppercase><font=Merriweather-Regular SDF><size=50%>\n\n<margin-right=15%>" + data->_body.Get() + "</size></font>");
    _scrollRect->SetVerticalPosition(1);
    co_await handle;
    // Closed meanwhile, or opened anew: this picture isn't wanted any more.
    if (opening != _opening || !Lives()) co_return;
    // A failed load leaves the picture as it was, and the popup opens all the same.
    if (handle.HasSucceeded()) _feature->SetPicture(handle.Result());
    Owner().SetActive(true);
}

void NewContentPopup::Close() {
    ++_opening;
    _handle.Release();
    Owner().SetActive(false);
    _isOpenOrOpening = false;
}

void NewContentPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    openPopup = this;
}

void NewContentPopup::OnDisabled() {
    // Another popup may have been enabled since, and must stay recorded.
    if (openPopup == this) openPopup = nullptr;
    PriorityComponent::OnDisabled();
}

void NewContentPopup::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    if (!GameInput::IsUsingGamepad()) {
        // As anywhere in the world, this key does what the large button offers.
        if (::Util::ExtensionMethods::InputExtensions::Triggered(GameInput::FindAction("Gameplay/Interact"))) Close();
        return;
    }
    Engine::UiEvents::Select(nullptr);
    const Engine::Vector2 scroll = GameInput::Instance->ScrollInput();
    // Tiny stick movements are ignored. At half tilt, speed 500 and a frame of 0.02 seconds the
    // step is 5.
    if (std::abs(scroll.Y) > 0.01f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_scrollRect, scroll * _scrollSpeed * Engine::Time::UnscaledDelta());
    if (GameInput::WasSubmitted() || GameInput::WasCancelled()) Close();
}

}
