/*
 * Drives simulated keyboards, pads, mice, touchscreens and SDL events and checks what the actions
 * of one shared table report frame by frame. Both fixtures register the table, then look an action
 * up, enable it and run a frame before the test touches a device. In the first fixture a test sets
 * controls directly and runs a frame for the actions to take them up. The phone fixture pushes
 * system events instead, so their translation into device states is covered too.
 */
#include "engine/input/Input.h"
#include "engine/input/InputActions.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/object/Application.h"
#include "engine/object/Error.h"
#include "engine/ui/TextField.h"
#include "tests/engine/ui/UiTest.h"

#include <SDL2/SDL.h>

using namespace Engine;

// Bars part the keys of one composite binding: for Move they stand for up, down, left and right. A
// minus turns the value round, so a wheel turned by 3 reads 3 in Zoom and -3 in Turned. Submit is
// listed as heard while typing, Attack and Any are not.
static constexpr std::string_view actionTable = R"(
type: InputActionTable
Maps:
  World:
    Move: [pad left, W | S | A | D]
    Zoom: [mouse wheel, pad righty, PageDown | PageUp]
    Turned: [-mouse wheel]
    Attack: [J, pad a]
    Any: [any key, any pad]
  Menu:
    Submit: [Return, pad a]
    Cancel: [Escape]
HeardWhileTyping: [Menu/Submit]
)";

class InputTests : public UiTest {
protected:
    InputTests() {
        // The table goes in first, so that OfGame finds it.
        AddContent("input/actions.yaml", actionTable);
        Actions = InputActions::OfGame();
    }

    Shared<InputAction> Action(std::string_view path) {
        auto action = Actions->FindAction(path);
        action->Enable();
        // The frame passes with nothing held, so what the test holds next counts as a new press.
        Frames(1);
        return action;
    }

    Shared<InputActions> Actions;
};

TEST_F(InputTests, ActionsFollowWhateverDeviceIsMovedFurthest) {
    const auto move = Action("World/Move");
    Hold(Key::W);
    Hold(Key::D);
    Frames(1);
    // Up and right together are cut to length 1, hence 1/√2 = 0.7071 on each axis.
    EXPECT_NEAR(move->Direction().X, 0.7071f, 0.001f);
    EXPECT_NEAR(move->Direction().Y, 0.7071f, 0.001f);
    // S works against W, which is still held, and D is let go, so the sum is exactly zero.
    Hold(Key::S);
    Hold(Key::D, 0);
    Frames(1);
    EXPECT_EQ(move->Direction(), Vector2());
    Hold(PadControl::LeftX, -1);
    Hold(PadControl::LeftY, 0.05f);
    Frames(1);
    EXPECT_NEAR(move->Direction().X, -1, 0.01f);
    EXPECT_EQ(move->Device()->Kind(), DeviceKind::Gamepad);
    // X at 0.1 and Y still at 0.05 are small enough to count as rest, so the direction is exactly
    // zero and not merely short.
    Hold(PadControl::LeftX, 0.1f);  // a stick is never quite at rest
    Frames(1);
    EXPECT_EQ(move->Direction(), Vector2());

    const auto zoom = Action("World/Zoom"), turned = Action("World/Turned");
    auto& mouse = static_cast<Mouse&>(Input::Connect(std::make_unique<Mouse>()));
    // Turns within one frame add up, 2 + 1 = 3, and the wheel falls back to 0 in the next frame
    // without being reset.
    mouse.Turn({0, 2});
    mouse.Turn({0, 1});
    Frames(1);
    EXPECT_EQ(zoom->Value(), 3);
    EXPECT_EQ(turned->Value(), -3);
    Frames(1);
    EXPECT_EQ(zoom->Value(), 0);
}

TEST_F(InputTests, PressesAreSeenOnceHoweverQuickTheyAre) {
    const auto attack = Action("World/Attack");
    int performed = 0, canceled = 0;
    // The listeners are static functions and can't capture locals, so they count through static
    // pointers that are set before the first press.
    static int *performedCount, *canceledCount;
    performedCount = &performed, canceledCount = &canceled;
    struct Count {
        static void Performed(InputAction&) { ++*performedCount; }
        static void Canceled(InputAction&) { ++*canceledCount; }
    };
    attack->Performed.Add(Bind<&Count::Performed>());
    attack->Canceled.Add(Bind<&Count::Canceled>());
    // Down, up and down again within one frame are played out one change per frame: pressed,
    // released, pressed, then merely held. That makes two performed and one canceled.
    Hold(Key::J);
    Hold(Key::J, 0);
    Hold(Key::J);
    Frames(1);
    EXPECT_TRUE(attack->WasPressed() && attack->IsHeld() && attack->WasPerformed());
    Frames(1);
    EXPECT_TRUE(attack->WasReleased());
    EXPECT_FALSE(attack->IsHeld());
    Frames(1);
    EXPECT_TRUE(attack->WasPressed());
    Frames(1);
    EXPECT_TRUE(attack->IsHeld());
    EXPECT_FALSE(attack->WasPressed());
    EXPECT_EQ(performed, 2);
    EXPECT_EQ(canceled, 1);

    // Switched off, what is held ends; what is held when it comes back isn't a new press.
    attack->Map().Disable();
    // Switching the map off cancels at once; no frame is needed.
    EXPECT_EQ(canceled, 2);
    EXPECT_FALSE(attack->IsHeld());
    attack->Map().Enable();
    Frames(2);
    EXPECT_FALSE(attack->IsHeld());
    // The key has to be seen up for a frame before it can act again.
    Hold(Key::J, 0);
    Frames(1);
    Press(Key::J);
    EXPECT_EQ(performed, 3);
    Input::SetAllDevicesEnabled(false);
    Press(Key::J);
    EXPECT_EQ(performed, 3);
}

TEST_F(InputTests, WhoTypesDoesNotAct) {
    const auto attack = Action("World/Attack"), any = Action("World/Any"), submit = Action("Menu/Submit");
    const auto field = Element("Field", {0, 0, 100, 100})->Owner().Add<TextField>();
    field->StartTyping();
    Hold(Key::J);
    Frames(1);
    EXPECT_FALSE(attack->IsHeld() || any->IsHeld());
    // J and Return are both down now, but only Submit may hear a key while the field is typed in.
    Hold(Key::Return);
    Frames(1);
    EXPECT_TRUE(submit->WasPressed());
    EXPECT_FALSE(any->IsHeld());
    field->StopTyping();
    Frames(3);
    EXPECT_FALSE(attack->IsHeld() || any->IsHeld()) << "keys that wrote act only when pressed anew";
    // Return stays down to the end. It wrote, so it doesn't hold Any, and J alone gives Any its
    // new press.
    Hold(Key::J, 0);
    Frames(1);
    Hold(Key::J);
    Frames(1);
    EXPECT_TRUE(attack->WasPressed() && any->WasPressed());
}

TEST_F(InputTests, FingersHaveTheirSlots) {
    auto& screen = static_cast<Touchscreen&>(Input::Connect(std::make_unique<Touchscreen>()));
    // Both calls come before the frame, so the touch is stretched: pressed in the first frame,
    // released with the way from 10 to 11 in the second, gone in the third.
    screen.PutDown(7, {10, 20});
    screen.Lift(7, {11, 20});  // quicker than a frame
    Frames(1);
    EXPECT_TRUE(screen.Primary().WasPressed());
    Frames(1);
    EXPECT_TRUE(screen.Primary().WasReleased());
    EXPECT_EQ(screen.Primary().Delta, Vector2(1, 0));
    Frames(1);
    EXPECT_EQ(screen.Primary().Phase, TouchPhase::None);

    screen.PutDown(1, {100, 100});
    screen.PutDown(2, {200, 100});
    Frames(1);
    // Two moves in one frame add up: 200 to 210 to 230 gives 30. Finger 2 has the second slot, and
    // finger 1 stays the primary one.
    screen.Move(2, {210, 100});
    screen.Move(2, {230, 100});
    Frames(1);
    EXPECT_EQ(screen.Primary().Id, 1);
    EXPECT_EQ(screen.Slots()[1].Delta, Vector2(30, 0));
    // Disabling the screen ends its touches at once, without a frame.
    screen.SetEnabled(false);
    EXPECT_TRUE(screen.Slots()[0].WasReleased() && screen.Slots()[1].WasReleased());
}

TEST_F(InputTests, ChangedKeysAreKeptAsText) {
    const auto attack = Action("World/Attack");
    EXPECT_EQ(Actions->SaveBindingOverrides(), "");
    attack->SetBindings({"K", "pad x"});
    const std::string saved = Actions->SaveBindingOverrides();
    Actions->LoadBindingOverrides("");
    EXPECT_EQ(attack->Bindings(), (std::vector<std::string>{"J", "pad a"}));
    Actions->LoadBindingOverrides(saved);
    EXPECT_EQ(attack->Bindings(), (std::vector<std::string>{"K", "pad x"}));
    // Broken in three ways: JSON cut off, a list where an object belongs, and a key that doesn't
    // exist. A load that fails must leave the earlier overrides in force, so saving again gives
    // the same text.
    for (const char* const broken : {"{", "[1]", R"({"World/Attack": ["no such key"]})"}) {
        EXPECT_THROW(Actions->LoadBindingOverrides(broken), FormatError) << broken;
        EXPECT_EQ(Actions->SaveBindingOverrides(), saved);
    }
}

// What a phone's system tells.
class PhoneInputTests : public GameTest {
protected:
    PhoneInputTests() : GameTest(Display::Offscreen) { AddContent("input/actions.yaml", actionTable); }

    static Shared<InputAction> Action(std::string_view path) {
        auto action = InputActions::OfGame()->FindAction(path);
        action->Enable();
        Application::RunFrame();
        return action;
    }
    static void Send(Uint32 type, SDL_Scancode key = SDL_SCANCODE_UNKNOWN) {
        // Zeroed, so that events without a key carry no stray values.
        SDL_Event event{};
        event.type = type;
        event.key.keysym.scancode = key;
        SDL_PushEvent(&event);
        // A frame for each event, so that two events never fall into the same one.
        Application::RunFrame();
    }
};

TEST_F(PhoneInputTests, WhatHeLetsGoOfDuringACallIsntHeldAfterwards) {
    const auto move = Action("World/Move"), attack = Action("World/Attack");
    static const InputDevice* letGo;
    // Starts as the keyboard, so that null later proves both that Canceled was called and that it
    // named no device.
    letGo = Input::CurrentKeyboard();
    struct Ears {
        static void Canceled(InputAction& action) { letGo = action.Device(); }
    };
    attack->Canceled.Add(Bind<&Ears::Canceled>());
    Send(SDL_KEYDOWN, SDL_SCANCODE_W);
    Send(SDL_KEYDOWN, SDL_SCANCODE_J);
    ASSERT_TRUE(move->IsInProgress() && attack->IsHeld());
    // No key-up is ever sent for W and J; going to the background has to let go of them.
    Send(SDL_APP_WILLENTERBACKGROUND);
    Send(SDL_APP_DIDENTERFOREGROUND);
    EXPECT_FALSE(move->IsInProgress() || attack->IsHeld());
    EXPECT_FALSE(letGo) << "it was the phone";
    // Had J still counted as held, this key-down would be no new press.
    Send(SDL_KEYDOWN, SDL_SCANCODE_J);
    EXPECT_TRUE(attack->WasPressed());
    Send(SDL_KEYUP, SDL_SCANCODE_J);
    EXPECT_EQ(letGo, Input::CurrentKeyboard());
}

TEST_F(PhoneInputTests, ItsBackKeyIsEscape) {
    const auto cancel = Action("Menu/Cancel");
    Send(SDL_KEYDOWN, SDL_SCANCODE_AC_BACK);
    EXPECT_TRUE(cancel->WasPressed());
    Send(SDL_KEYUP, SDL_SCANCODE_AC_BACK);
    EXPECT_FALSE(cancel->IsHeld());
}
