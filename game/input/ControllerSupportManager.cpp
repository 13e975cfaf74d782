/*
 * Sets up controller input on one object and passes requests for an input mode on to GameInput.
 * The first step, on creation, is to claim the shared instance; after that it finds or adds
 * GameInput and the navigation and dialogue controllers, so the mode methods have something to act
 * on. It keeps no mode of its own. The static queries read the engine's and GameInput's state and
 * need no instance.
 */
#include "game/input/ControllerSupportManager.h"

#include "engine/input/Input.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "game/input/DialogueInputController.h"
#include "game/input/GameInput.h"
#include "game/input/UINavigationController.h"

// Keep this list in step with ButtonAction: GetButtonName falls back on these names.
REFLECT_ENUM(ControllerSupport::ButtonAction, Confirm, Cancel, Option1, Option2, LeftBumper, RightBumper, LeftTrigger, RightTrigger, DPad,
    DPadUp, DPadDown, DPadLeft, DPadRight, LeftStick, LeftStickClick, RightStick, RightStickClick, Start, Select, Share)
REFLECT(ControllerSupport::ControllerSupportManager, Engine::Component)
    FIELD(_enableOnStart)
    OPERATION(EnableControllerSupport)
    OPERATION(DisableControllerSupport)
    OPERATION(SetGameplayMode)
    OPERATION(SetBattleMode)
    OPERATION(SetDialogueMode)
END

namespace ControllerSupport {

Engine::Ref<ControllerSupportManager> ControllerSupportManager::Instance;

// Asks the engine for a current gamepad, whereas IsUsingController asks GameInput which device is
// in use. The two answers can differ when a pad is plugged in but the player is on the keyboard.
bool ControllerSupportManager::IsControllerConnected() { return Engine::Input::CurrentGamepad() != nullptr; }
bool ControllerSupportManager::IsUsingController() { return GameInput::IsUsingGamepad(); }
GamepadType ControllerSupportManager::CurrentGamepadType() { return GameInput::CurrentGamepadType; }

void ControllerSupportManager::OnCreated() {
    Component::OnCreated();
    if (!ClaimInstance(Instance)) return;
    // An existing GameInput is preferred, wherever it sits; one is added to this object when there
    // is none yet.
    _gameInput = GameInput::Instance ? GameInput::Instance : Owner().GetOrAdd<GameInput>();
    _uiNavigation = Owner().GetOrAdd<UINavigationController>();
    _dialogueInput = Owner().GetOrAdd<DialogueInputController>();
}

void ControllerSupportManager::OnStarted() {
    Component::OnStarted();
    if (_enableOnStart) EnableControllerSupport();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&ControllerSupportManager::OnDeviceChanged>(this));
    GameInput::OnGamepadTypeChanged.Add(Engine::Bind<&ControllerSupportManager::OnGamepadTypeChanged>(this));
}

void ControllerSupportManager::OnDeviceChanged(InputDeviceType device) {
    Engine::Log::Info("[ControllerSupport] Device changed to: {0}", Engine::EnumName(device));
}
void ControllerSupportManager::OnGamepadTypeChanged(GamepadType type) {
    Engine::Log::Info("[ControllerSupport] Gamepad type changed to: {0}", Engine::EnumName(type));
}

// Like the other mode methods, this does nothing as long as there is no GameInput.
void ControllerSupportManager::EnableControllerSupport() {
    if (_gameInput) _gameInput->EnableAll();
}
void ControllerSupportManager::DisableControllerSupport() {
    if (_gameInput) _gameInput->DisableAll();
}
void ControllerSupportManager::SetGameplayMode() {
    if (_gameInput) _gameInput->EnableGameplay();
}
void ControllerSupportManager::SetBattleMode() {
    if (_gameInput) _gameInput->EnableBattle();
}
void ControllerSupportManager::SetDialogueMode() {
    if (_gameInput) _gameInput->EnableDialogue();
}

std::string ControllerSupportManager::GetButtonName(ButtonAction action) {
    struct Names {
        ButtonAction Action;
        const char *PlayStation, *Others;
    };
    // Holds the buttons whose names differ between the families; sticks, directions and Share are
    // left out.
    static constexpr Names Table[] = {
        {ButtonAction::Confirm, "Cross", "A"},
        {ButtonAction::Cancel, "Circle", "B"},
        {ButtonAction::Option1, "Square", "X"},
        {ButtonAction::Option2, "Triangle", "Y"},
        {ButtonAction::LeftBumper, "L1", "LB"},
        {ButtonAction::RightBumper, "R1", "RB"},
        {ButtonAction::LeftTrigger, "L2", "LT"},
        {ButtonAction::RightTrigger, "R2", "RT"},
        {ButtonAction::Start, "Options", "Menu"},
        {ButtonAction::Select, "Touchpad", "View"},
    };
    // LeftTrigger gives "L2" on a PlayStation pad and "LT" on any other type.
    for (const Names& names : Table)
        if (names.Action == action) return CurrentGamepadType() == GamepadType::PlayStation ? names.PlayStation : names.Others;
    // A button without an entry, such as DPadUp, goes by its name in the enumeration.
    return Engine::EnumName(action);
}

}
