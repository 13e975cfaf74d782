/*
 * Turns SDL's events into the state of input devices, and once a frame lets the actions read it.
 * OnEvent runs for each event, sets controls on the devices and queues what is typed; Update then
 * updates the devices, hands the queue to the text field, reads all actions and lets them tell
 * their listeners. Both sides share state, whose order of devices decides which one is current.
 * Install must come before either, and Uninstall empties it all.
 */
#include "engine/input/Input.h"

#include "engine/Engine.h"
#include "engine/draw/Screen.h"
#include "engine/input/InputActions.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/object/Application.h"
#include "engine/object/Loop.h"
#include "engine/ui/TextField.h"

#include <SDL.h>

namespace Engine {

Event<InputAction&> Input::ActionPerformed;

namespace {

// Controller is open from OpenPad until the pad is removed or Uninstall runs. Device belongs to
// State::Devices; it stays at its address when that list grows or is reordered, since the list
// holds pointers.
struct Pad {
    SDL_GameController* Controller;
    InputDevice* Device;
};

// What the keyboard says to a text field, in its order.
struct Typed {
    // Either a key or a text: TypeText looks at Key first and uses Text only without one.
    std::string Text;
    std::optional<TypingKey> Key;
};

struct State {
    std::vector<std::unique_ptr<InputDevice>> Devices;  // the one used last is the last of its kind
    std::vector<Pad> Pads;
    std::vector<Typed> Typed;
    Shared<InputActions> GameActions;
} state;

// The cast is unchecked, so T must be the class that is connected for this kind.
template <class T>
T& CurrentOrNew(DeviceKind kind) {
    InputDevice* device = Input::Current(kind);
    if (!device) device = &Input::Connect(std::make_unique<T>());
    return static_cast<T&>(*device);
}

// Empty for keys that edit nothing. Letters aren't missing here: they arrive as SDL_TEXTINPUT.
std::optional<TypingKey> TypingKeyOf(SDL_Scancode code) {
    switch (code) {
        case SDL_SCANCODE_BACKSPACE: return TypingKey::Backspace;
        case SDL_SCANCODE_DELETE: return TypingKey::Delete;
        case SDL_SCANCODE_LEFT: return TypingKey::Left;
        case SDL_SCANCODE_RIGHT: return TypingKey::Right;
        case SDL_SCANCODE_HOME: return TypingKey::Home;
        case SDL_SCANCODE_END: return TypingKey::End;
        case SDL_SCANCODE_RETURN:
        case SDL_SCANCODE_KP_ENTER: return TypingKey::Submit;
        case SDL_SCANCODE_ESCAPE: return TypingKey::Cancel;
        default: return {};
    }
}

// SDL returns the same pointer for a controller that is open already, so a pad announced twice
// gets only one device.
void OpenPad(int index) {
    SDL_GameController* const controller = SDL_GameControllerOpen(index);
    if (!controller || std::any_of(state.Pads.begin(), state.Pads.end(), [&](const Pad& pad) { return pad.Controller == controller; }))
        return;
    const auto text = [](const char* name) { return std::string(name ? name : ""); };
    const char* const displayName = SDL_GameControllerName(controller);
    auto device = std::make_unique<InputDevice>(DeviceKind::Gamepad, text(SDL_JoystickName(SDL_GameControllerGetJoystick(controller))),
        displayName ? std::optional<std::string>(displayName) : std::nullopt);
    state.Pads.push_back({controller, &Input::Connect(std::move(device))});
}

// Points into state.Pads, so it holds only until a pad is added or erased. Null for a controller
// that was never opened here.
Pad* PadOf(SDL_JoystickID id) {
    SDL_GameController* const controller = SDL_GameControllerFromInstanceID(id);
    const auto pad = std::find_if(state.Pads.begin(), state.Pads.end(), [&](const Pad& one) { return one.Controller == controller; });
    return pad == state.Pads.end() ? nullptr : &*pad;
}

void OnEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            const bool isDown = event.type == SDL_KEYDOWN;
            SDL_Scancode code = event.key.keysym.scancode;
            if (code == SDL_SCANCODE_AC_BACK) code = SDL_SCANCODE_ESCAPE;  // the phone's own key
            // Holding a key repeats it for texts only.
            if (!event.key.repeat) Input::CurrentKeyboard()->Set(code, isDown ? 1.0f : 0.0f);
            if (const auto key = TypingKeyOf(code); isDown && key) state.Typed.push_back({{}, key});
            return;
        }
        case SDL_TEXTINPUT: return state.Typed.push_back({event.text.text, {}});
        case SDL_MOUSEMOTION:
            // SDL made this one up from a touch, which also arrives as a finger event.
            if (event.motion.which == SDL_TOUCH_MOUSEID) return;
            return CurrentOrNew<Mouse>(DeviceKind::Mouse)
                .MoveTo(Screen::FromWindow({static_cast<float>(event.motion.x), static_cast<float>(event.motion.y)}));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.which == SDL_TOUCH_MOUSEID) return;
            Mouse& mouse = CurrentOrNew<Mouse>(DeviceKind::Mouse);
            // Moved first, so that the click happens where the event says and not where the mouse
            // was last seen.
            mouse.MoveTo(Screen::FromWindow({static_cast<float>(event.button.x), static_cast<float>(event.button.y)}));
            const float value = event.type == SDL_MOUSEBUTTONDOWN ? 1.0f : 0.0f;
            if (event.button.button == SDL_BUTTON_LEFT) mouse.Set(MouseButton::Left, value);
            if (event.button.button == SDL_BUTTON_RIGHT) mouse.Set(MouseButton::Right, value);
            if (event.button.button == SDL_BUTTON_MIDDLE) mouse.Set(MouseButton::Middle, value);
            return;
        }
        case SDL_MOUSEWHEEL:
            if (event.wheel.which != SDL_TOUCH_MOUSEID)
                CurrentOrNew<Mouse>(DeviceKind::Mouse).Turn({event.wheel.preciseX, event.wheel.preciseY});
            return;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            if (event.tfinger.touchId == SDL_MOUSE_TOUCHID) return;
            auto& screen = CurrentOrNew<Touchscreen>(DeviceKind::Touchscreen);
            // SDL's ids have 64 bits. The low 31 are kept, which never gives a negative number.
            const int finger = static_cast<int>(event.tfinger.fingerId & 0x7FFFFFFF);
            // SDL counts from 0 at the top to 1 at the bottom, the engine upwards in pixels: 0.25
            // on a screen 800 high becomes 600.
            const Vector2 place = Vector2{event.tfinger.x, 1 - event.tfinger.y} * Screen::Size();
            if (event.type == SDL_FINGERDOWN) screen.PutDown(finger, place);
            else if (event.type == SDL_FINGERUP) screen.Lift(finger, place);
            else screen.Move(finger, place);
            return;
        }
        case SDL_APP_WILLENTERBACKGROUND:
            SDL_ResetKeyboard();  // a key that it believes held would only repeat when pressed again
            return Input::ReleaseAll();
        // Here SDL gives an index among the connected devices, but in all later events of the pad
        // its instance id, which is what PadOf takes.
        case SDL_CONTROLLERDEVICEADDED: return OpenPad(event.cdevice.which);
        case SDL_CONTROLLERDEVICEREMOVED:
            if (Pad* const pad = PadOf(event.cdevice.which)) {
                // Disconnect destroys the device, so pad->Device is dead from here on. The entry
                // goes last, because pad points into the list.
                Input::Disconnect(*pad->Device);
                SDL_GameControllerClose(pad->Controller);
                state.Pads.erase(state.Pads.begin() + (pad - state.Pads.data()));
            }
            return;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            // Button numbers pass unchanged: PadControl lists its buttons in SDL's order, from A =
            // 0.
            if (Pad* const pad = PadOf(event.cbutton.which))
                pad->Device->Set(event.cbutton.button, event.type == SDL_CONTROLLERBUTTONDOWN ? 1.0f : 0.0f);
            return;
        case SDL_CONTROLLERAXISMOTION:
            if (Pad* const pad = PadOf(event.caxis.which)) {
                const bool isVertical = event.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY || event.caxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
                // The range is uneven: -32768 / 32767 lies just below -1.
                const float value = std::max(static_cast<float>(event.caxis.value) / 32767.0f, -1.0f);
                // Axes follow SDL's order too, but from LeftX = 32: SDL's axis 3 becomes 35,
                // RightY. SDL's sticks grow downwards, hence the changed sign; triggers keep
                // theirs.
                pad->Device->Set(static_cast<int>(PadControl::LeftX) + event.caxis.axis, isVertical ? -value : value);
            }
            return;
        default: return;
    }
}

// The field may lose the keyboard on the way: what comes after that is for nobody.
void TypeText() {
    // The queue is emptied even when no field listens, else old keys would turn up in a field that
    // opens later.
    for (const Typed& typed : std::exchange(state.Typed, {})) {
        const auto field = TextField::Typing();
        if (!field) continue;
        if (typed.Key) field->Press(*typed.Key);
        else field->Type(typed.Text);
    }
}

}

Shared<InputActions>& Input::GameActions() { return state.GameActions; }

// A gamepad takes over only when it is pushed at least halfway while the current one is below
// that, so two pads in use don't keep swapping. Rotating moves it to the end, where Current looks
// first: pad A, keyboard, pad B becomes keyboard, pad B, pad A.
void Input::Update() {
    // Noted before the devices update, so that the answer is that of the step's start, whatever
    // happens on the way.
    const bool wasTyping = static_cast<bool>(TextField::Typing());
    for (std::size_t i = 0; i < state.Devices.size(); ++i) {
        InputDevice& device = *state.Devices[i];
        device.Update();
        if (device.Kind() == DeviceKind::Keyboard && wasTyping) device.KeepHeldForText();
    }
    // The gamepad in use goes last.
    for (std::size_t i = 0; i + 1 < state.Devices.size(); ++i)
        if (state.Devices[i]->Kind() == DeviceKind::Gamepad && state.Devices[i]->Strongest() >= 0.5f &&
            Current(DeviceKind::Gamepad)->Strongest() < 0.5f)
            std::rotate(state.Devices.begin() + static_cast<std::ptrdiff_t>(i), state.Devices.begin() + static_cast<std::ptrdiff_t>(i) + 1,
                state.Devices.end());
    TypeText();
    const auto actions = state.GameActions;  // a listener may end the game
    if (!actions) return;
    // Two passes: a listener that asks about another action finds this frame's state, not the last
    // one's. If it disables an action whose turn is still to come, Disable clears what that one
    // owed.
    for (const auto& map : actions->Maps())
        for (const auto& action : map->Actions()) action->Read();
    for (const auto& map : actions->Maps())
        for (const auto& action : map->Actions()) action->Tell();
}

InputDevice* Input::Current(DeviceKind kind) {
    // Searched from the back, where the device used or connected last stands.
    const auto device = std::find_if(state.Devices.rbegin(), state.Devices.rend(), [&](const auto& one) { return one->Kind() == kind; });
    return device == state.Devices.rend() ? nullptr : device->get();
}

Mouse* Input::CurrentMouse() { return static_cast<Mouse*>(Current(DeviceKind::Mouse)); }
Touchscreen* Input::CurrentTouchscreen() { return static_cast<Touchscreen*>(Current(DeviceKind::Touchscreen)); }

void Input::SetAllDevicesEnabled(bool isEnabled) {
    for (const auto& device : state.Devices) device->SetEnabled(isEnabled);
}

void Input::SetEnabled(DeviceKind kind, bool isEnabled) {
    for (const auto& device : state.Devices)
        if (device->Kind() == kind) device->SetEnabled(isEnabled);
}

// Whatever was held with it ends, without the player's doing.
static void Forget(const InputDevice& device) {
    if (!state.GameActions) return;
    for (const auto& map : state.GameActions->Maps())
        for (const auto& action : map->Actions()) action->Forget(device);
}

void Input::ReleaseAll() {
    for (const auto& device : state.Devices) {
        device->ReleaseAll();
        Forget(*device);
    }
}

// Goes to the end and so becomes the current one of its kind. The reference stays good until
// Disconnect or Uninstall.
InputDevice& Input::Connect(std::unique_ptr<InputDevice> device) { return *state.Devices.emplace_back(std::move(device)); }

void Input::Disconnect(const InputDevice& device) {
    // Actions keep a plain pointer to the device that moved them last, so they must drop it before
    // the device is destroyed.
    Forget(device);
    std::erase_if(state.Devices, [&](const auto& one) { return one.get() == &device; });
}

void Input::Install() {
    Loop::AddStep(Phase::Input, &Input::Update);
    // Without a display the step still runs, on devices that were connected by hand.
    if (Options().Screen == Display::None) return;
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // else it closes the game
    // An input method shows by itself what the player composes. It takes keys only while he types: else he couldn't walk.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    SDL_StopTextInput();
    // Pads that are plugged in already are announced as added too, so OpenPad gets them the same
    // way.
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    Application::AddEventListener(&OnEvent);
    // OnEvent uses the keyboard without asking whether there is one, so it must be connected
    // before the first key arrives.
    Connect(std::make_unique<InputDevice>(DeviceKind::Keyboard, "Keyboard"));
    // On a phone a mouse is connected only once it sends an event, by CurrentOrNew.
    if (!Application::IsMobile()) Connect(std::make_unique<Mouse>());
}

void Input::Uninstall() {
    // Closed while SDL's controller subsystem still runs.
    for (const Pad& pad : state.Pads) SDL_GameControllerClose(pad.Controller);
    if (Options().Screen != Display::None) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    ActionPerformed.Clear();
    state = {};
}

}
