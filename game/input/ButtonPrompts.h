#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "game/input/ButtonAction.h"

namespace Engine {
class Image;
class Sprite;
}

namespace ControllerSupport {

enum class GamepadType;
enum class InputDeviceType;

// The pictures of all buttons, for two families of gamepads.
class ButtonPromptSprites : public Engine::AssetObject {
public:
    Engine::Asset<Engine::Sprite> GetSprite(ButtonAction action, GamepadType type) const;

private:
    using Picture = Engine::Asset<Engine::Sprite>;
    Picture xboxA, xboxB, xboxX, xboxY, xboxLB, xboxRB, xboxLT, xboxRT, xboxDPad, xboxDPadUp, xboxDPadDown, xboxDPadLeft, xboxDPadRight,
        xboxLeftStick, xboxLeftStickClick, xboxRightStick, xboxRightStickClick, xboxStart, xboxSelect;
    Picture psCross, psCircle, psSquare, psTriangle, psL1, psR1, psL2, psR2, psDPad, psDPadUp, psDPadDown, psDPadLeft, psDPadRight,
        psLeftStick, psLeftStickClick, psRightStick, psRightStickClick, psOptions, psShare, psTouchpad;

    REFLECTED
};

// Shows the button that does something, as the pad in hand has it.
class ControllerButtonPrompt : public Engine::Component {
public:
    ButtonAction Action() const { return _buttonAction; }
    void SetAction(ButtonAction action);
    void UpdatePrompt();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Asset<Engine::Sprite> GetSpriteForAction(ButtonAction action) const;
    void OnDeviceChanged(InputDeviceType /*device*/) { UpdatePrompt(); }
    void OnGamepadTypeChanged(GamepadType /*type*/) { UpdatePrompt(); }

    ButtonAction _buttonAction = ButtonAction::Confirm;
    bool _hideWhenNotUsingGamepad = true;
    Engine::Ref<Engine::Object> _optionalLabel;
    Engine::Asset<ButtonPromptSprites> _sprites;
    Engine::Ref<Engine::Image> _image;

    REFLECTED
};

// One text for fingers, one for each family of gamepads.
class InputModeText : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show();
    void OnDeviceChanged(InputDeviceType /*device*/) { Show(); }
    void OnGamepadTypeChanged(GamepadType /*type*/) { Show(); }

    Engine::Ref<Engine::Object> _touchText, _xboxText, _playstationText;

    REFLECTED
};

enum class ShowOnInputMode { TouchOrKeyboard = 0, Controller };

// Shows something only to who holds a gamepad, or only to all others.
class InputModeVisibility : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show();
    void OnDeviceChanged(InputDeviceType /*device*/) { Show(); }

    Engine::Ref<Engine::Object> _target;
    ShowOnInputMode _showOn = ShowOnInputMode::Controller;

    REFLECTED
};

}
