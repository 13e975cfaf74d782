/*
 * Keeps button pictures, texts and objects on screen in step with the input device in use. While
 * enabled, the three components listen to GameInput's static events and work out from its current
 * state what to show, so the event arguments are ignored. They also refresh on being enabled,
 * which makes up for changes missed while disabled. A prompt takes its picture from a
 * ButtonPromptSprites asset, which picks by button and gamepad family.
 */
#include "game/input/ButtonPrompts.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "game/input/GameInput.h"

REFLECT_ENUM(ControllerSupport::ShowOnInputMode, TouchOrKeyboard, Controller)
REFLECT(ControllerSupport::ButtonPromptSprites, Engine::AssetObject)
    FIELD(xboxA)
    FIELD(xboxB)
    FIELD(xboxX)
    FIELD(xboxY)
    FIELD(xboxLB)
    FIELD(xboxRB)
    FIELD(xboxLT)
    FIELD(xboxRT)
    FIELD(xboxDPad)
    FIELD(xboxDPadUp)
    FIELD(xboxDPadDown)
    FIELD(xboxDPadLeft)
    FIELD(xboxDPadRight)
    FIELD(xboxLeftStick)
    FIELD(xboxLeftStickClick)
    FIELD(xboxRightStick)
    FIELD(xboxRightStickClick)
    FIELD(xboxStart)
    FIELD(xboxSelect)
    FIELD(psCross)
    FIELD(psCircle)
    FIELD(psSquare)
    FIELD(psTriangle)
    FIELD(psL1)
    FIELD(psR1)
    FIELD(psL2)
    FIELD(psR2)
    FIELD(psDPad)
    FIELD(psDPadUp)
    FIELD(psDPadDown)
    FIELD(psDPadLeft)
    FIELD(psDPadRight)
    FIELD(psLeftStick)
    FIELD(psLeftStickClick)
    FIELD(psRightStick)
    FIELD(psRightStickClick)
    FIELD(psOptions)
    FIELD(psShare)
    FIELD(psTouchpad)
END
REFLECT(ControllerSupport::ControllerButtonPrompt, Engine::Component)
    FIELD(_buttonAction)
    FIELD(_hideWhenNotUsingGamepad)
    FIELD(_optionalLabel)
    FIELD(_sprites)
    FIELD(_image)
END
REFLECT(ControllerSupport::InputModeText, Engine::Component)
    FIELD(_touchText)
    FIELD(_xboxText)
    FIELD(_playstationText)
END
REFLECT(ControllerSupport::InputModeVisibility, Engine::Component)
    FIELD(_target)
    FIELD(_showOn)
END

namespace ControllerSupport {

Engine::Asset<Engine::Sprite> ButtonPromptSprites::GetSprite(ButtonAction action, GamepadType type) const {
    // In the order of the enumeration.
    const Picture* const xbox[] = {&xboxA, &xboxB, &xboxX, &xboxY, &xboxLB, &xboxRB, &xboxLT, &xboxRT, &xboxDPad, &xboxDPadUp,
        &xboxDPadDown, &xboxDPadLeft, &xboxDPadRight, &xboxLeftStick, &xboxLeftStickClick, &xboxRightStick, &xboxRightStickClick,
        &xboxStart, &xboxSelect, &xboxSelect};
    // Select and Share have separate pictures here, while the Xbox table gives both xboxSelect.
    // The touchpad comes before Share, as in ButtonAction and unlike the order in which the fields
    // are declared.
    const Picture* const playStation[] = {&psCross, &psCircle, &psSquare, &psTriangle, &psL1, &psR1, &psL2, &psR2, &psDPad, &psDPadUp,
        &psDPadDown, &psDPadLeft, &psDPadRight, &psLeftStick, &psLeftStickClick, &psRightStick, &psRightStickClick, &psOptions, &psTouchpad,
        &psShare};
    // The value is about to index a table, so a number outside the enumeration must leave here,
    // with an empty asset. A new button needs an entry in both tables at its own position.
    if (!Engine::IsEnumMember(action)) return {};
    const auto index = static_cast<std::size_t>(action);
    // LeftTrigger is 6, so it gives psL2 or xboxLT. Each type other than PlayStation gets the Xbox
    // picture.
    return type == GamepadType::PlayStation ? *playStation[index] : *xbox[index];
}

// --- a button ---

void ControllerButtonPrompt::OnCreated() {
    Component::OnCreated();
    if (!_image) _image = Get<Engine::Image>();
}

// Subscribes before the first update; OnDisabled must undo both subscriptions with the same method
// and object.
void ControllerButtonPrompt::OnEnabled() {
    Component::OnEnabled();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&ControllerButtonPrompt::OnDeviceChanged>(this));
    GameInput::OnGamepadTypeChanged.Add(Engine::Bind<&ControllerButtonPrompt::OnGamepadTypeChanged>(this));
    UpdatePrompt();
}

void ControllerButtonPrompt::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&ControllerButtonPrompt::OnDeviceChanged>(this));
    GameInput::OnGamepadTypeChanged.Remove(Engine::Bind<&ControllerButtonPrompt::OnGamepadTypeChanged>(this));
    Component::OnDisabled();
}

void ControllerButtonPrompt::SetAction(ButtonAction action) {
    _buttonAction = action;
    UpdatePrompt();
}

// Reads the gamepad type at the moment of the call, so nothing has to be refreshed but the picture
// itself. Without a sprite asset the result is empty.
Engine::Asset<Engine::Sprite> ControllerButtonPrompt::GetSpriteForAction(ButtonAction action) const {
    return _sprites ? _sprites->GetSprite(action, GameInput::CurrentGamepadType) : Engine::Asset<Engine::Sprite>();
}

void ControllerButtonPrompt::UpdatePrompt() {
    // SetAction and UpdatePrompt are public and can run before OnCreated, so the image is looked
    // up here too.
    if (!_image) _image = Get<Engine::Image>();
    const bool isVisible = !_hideWhenNotUsingGamepad || GameInput::IsUsingGamepad();
    // Switches off the image and not the prompt's own object, so that the component goes on
    // listening and can show it again.
    if (_image) _image->SetEnabled(isVisible);
    if (_optionalLabel) _optionalLabel->SetActive(isVisible);
    if (!isVisible || !_image) return;
    // When there is no sprite for the button, the image keeps the picture it had.
    if (const auto picture = GetSpriteForAction(_buttonAction)) _image->SetPicture(picture);
}

// --- texts and objects ---

static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

void InputModeText::OnEnabled() {
    Component::OnEnabled();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&InputModeText::OnDeviceChanged>(this));
    GameInput::OnGamepadTypeChanged.Add(Engine::Bind<&InputModeText::OnGamepadTypeChanged>(this));
    Show();
}

void InputModeText::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&InputModeText::OnDeviceChanged>(this));
    GameInput::OnGamepadTypeChanged.Remove(Engine::Bind<&InputModeText::OnGamepadTypeChanged>(this));
    Component::OnDisabled();
}

// The three conditions exclude each other, so one text is shown at a time: with a PlayStation pad
// the touch and Xbox texts go off and the third comes on. A text that isn't assigned is passed
// over.
void InputModeText::Show() {
    const bool hasGamepad = GameInput::IsUsingGamepad(), isPlayStation = GameInput::CurrentGamepadType == GamepadType::PlayStation;
    // The qualified name is needed because the member Show() hides the free function of the same
    // name.
    ControllerSupport::Show(_touchText, !hasGamepad);
    ControllerSupport::Show(_xboxText, hasGamepad && !isPlayStation);
    ControllerSupport::Show(_playstationText, hasGamepad && isPlayStation);
}

// Listens for the device alone, since the family of the gamepad makes no difference to Show().
void InputModeVisibility::OnEnabled() {
    Component::OnEnabled();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&InputModeVisibility::OnDeviceChanged>(this));
    Show();
}

void InputModeVisibility::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&InputModeVisibility::OnDeviceChanged>(this));
    Component::OnDisabled();
}

void InputModeVisibility::Show() {
    // A value of _showOn that is neither of the two modes ends in the other branch and hides the
    // target.
    if (_showOn == ShowOnInputMode::Controller) ControllerSupport::Show(_target, GameInput::IsUsingGamepad());
    else ControllerSupport::Show(_target, _showOn == ShowOnInputMode::TouchOrKeyboard && !GameInput::IsUsingGamepad());
}

}
