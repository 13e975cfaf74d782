/*
 * Shows a list of texts in a scrolling popup, with a button if the caller passes a callback. Open
 * hands everything to the one popup held by the UI manager, where Show builds the content and then
 * activates the object. Closing only deactivates it; OnDisabled then destroys the content and
 * drops the callback, so nothing is carried over to the next notice.
 */
#include "game/progression/NoticePopup.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/areas/Noticeboard.h"

REFLECT(UI::Noticeboard::NoticePopup, ControllerSupport::PriorityComponent)
    FIELD(_textTemplate)
    FIELD(_separatorTemplate)
    FIELD(_contentRoot)
    FIELD(_scrollRect)
    FIELD(_scrollSpeed)
    FIELD(_buttonSprites)
    FIELD(_button)
    FIELD(_buttonLabel)
    OPERATION(OnButtonClick)
    OPERATION(Close)
END

namespace UI::Noticeboard {

using ::ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;

void NoticePopup::Open(const std::vector<std::string>& texts, Engine::Callback<void()> callback, NoticeboardEntryButtonType buttonType,
    const std::string& buttonText) {
    ::UIManager::Current()->NoticePopup->Show(texts, std::move(callback), buttonType, buttonText);
}

void NoticePopup::Show(const std::vector<std::string>& texts, Engine::Callback<void()> callback, NoticeboardEntryButtonType buttonType,
    const std::string& buttonText) {
    Clear();
    for (const std::string& text : texts) {
        // The list is empty only before the first text, so separators stand between texts and not
        // above them: three texts make five objects.
        if (!_instantiatedObjects.empty()) _instantiatedObjects.push_back(Engine::Instantiate(_separatorTemplate, _contentRoot));
        _instantiatedObjects.push_back(Engine::Instantiate(_textTemplate, _contentRoot));
        _instantiatedObjects.back()->Get<Engine::UiText>()->SetText(text);
    }
    _callback = std::move(callback);
    // The picture is set even when the button stays hidden, so the sprite list needs an entry for
    // the default type, too.
    if (const auto face = Engine::RefCast<Engine::Image>(_button->TargetGraphic()))
        face->SetPicture(_buttonSprites.at(static_cast<std::size_t>(buttonType)));
    _buttonLabel->SetText(buttonText);
    _button->Owner().SetActive(static_cast<bool>(_callback));
    Owner().SetActive(true);
}

void NoticePopup::Clear() {
    // The member is emptied before the objects are destroyed, and those already gone are skipped.
    for (const auto& object : std::exchange(_instantiatedObjects, {}))
        if (object) object->Destroy();
    _callback = {};
}

void NoticePopup::Close() { Owner().SetActive(false); }

void NoticePopup::OnButtonClick() {
    // Close leads to OnDisabled, which clears _callback, so a copy is taken first. Running it
    // after closing also lets it open another notice without that one being closed again.
    const auto callback = _callback;
    Close();
    callback();
}

void NoticePopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    // Set on each enabling, so the position in which the last notice was left isn't kept.
    _scrollRect->SetVerticalPosition(1);
}
void NoticePopup::OnDisabled() {
    Clear();
    PriorityComponent::OnDisabled();
}

void NoticePopup::OnFrame() {
    PriorityComponent::OnFrame();
    if (!GameInput::Instance || !HasInput()) return;
    // Unscaled time keeps scrolling independent of the game's time scale. At speed 500, a full
    // input of 1 over 0.02 seconds moves by 10.
    if (const Engine::Vector2 scroll = GameInput::Instance->ScrollInput(); std::abs(scroll.Y) > 0.01f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_scrollRect, {0, scroll.Y * _scrollSpeed * Engine::Time::UnscaledDelta()});
    // Cancel is tested first: if both keys come in one frame, the popup closes and the callback
    // isn't run.
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        Close();
    } else if (_callback && GameInput::WasSubmitted()) {
        InputExtensions::Consume(GameInput::Instance->SubmitAction());
        OnButtonClick();
    }
}

}
