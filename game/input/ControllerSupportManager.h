#pragma once
#include "engine/object/Component.h"
#include "game/input/ButtonAction.h"

#include <string>

namespace ControllerSupport {

class DialogueInputController;
class GameInput;
class UINavigationController;
enum class GamepadType;
enum class InputDeviceType;

// Brings keys and pads into a scene: every scene that takes input has one.
class ControllerSupportManager : public Engine::Component {
public:
    static Engine::Ref<ControllerSupportManager> Instance;

    static bool IsControllerConnected();
    static bool IsUsingController();
    static GamepadType CurrentGamepadType();
    // What the pad in hand calls the button: "Cross", "A".
    static std::string GetButtonName(ButtonAction action);

    void EnableControllerSupport();
    void DisableControllerSupport();
    void SetGameplayMode();
    void SetBattleMode();
    void SetDialogueMode();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnDeviceChanged(InputDeviceType device);
    void OnGamepadTypeChanged(GamepadType type);

    bool _enableOnStart = true;
    Engine::Ref<GameInput> _gameInput;
    Engine::Ref<UINavigationController> _uiNavigation;
    Engine::Ref<DialogueInputController> _dialogueInput;

    REFLECTED
};

}
