/*
 * Drives the input component with simulated keys, stick positions, mouse moves and taps, and
 * checks after a number of frames what it reports. The fixture adds one GameInput to the test
 * world; the tests question it through that reference and also through the static functions,
 * events and Instance of its class. That static state is not tied to one component, so the device
 * test clears the events at both ends, and the priority tests depend on who is registered at that
 * moment. Much is decided once a frame, which is why a call is often followed by Frames before the
 * next check.
 */
#include "game/input/GameInput.h"

#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/InputDevice.h"
#include "engine/input/Mouse.h"
#include "engine/object/Reflect.h"
#include "engine/ui/TextField.h"
#include "game/core/CustomPrefs.h"
#include "tests/game/WorldTest.h"

using namespace ControllerSupport;
using Engine::Key, Engine::PadControl, Engine::Vector2;

class GameInputTests : public WorldTest {
protected:
    GameInputTests() { Input = Engine::Object::Create("Input")->Add<GameInput>(); }

    Engine::Ref<GameInput> Input;
};

TEST_F(GameInputTests, ThePadsKindIsReadFromItsNames) {
    // Either text can decide. "Wireless Controller" names no maker, so its display name "Sony
    // Interactive" has to; "DualSense Wireless Controller" is enough without one. What matches
    // nothing counts as Xbox, not as Unknown.
    const struct {
        const char* Name;
        std::optional<std::string> Display;
        GamepadType Type;
    } cases[] = {
        {"DualSense Wireless Controller", {}, GamepadType::PlayStation},
        {"PS5 Controller", "PS5 Controller", GamepadType::PlayStation},
        {"Wireless Controller", "Sony Interactive", GamepadType::PlayStation},
        {"Nintendo Pro Controller", {}, GamepadType::Switch},
        {"Gamepad", "Nintendo pad", GamepadType::Switch},
        {"Whatever", {}, GamepadType::Xbox},
    };
    for (const auto& c : cases) EXPECT_EQ(GameInput::DetectGamepadType(c.Name, c.Display), c.Type) << c.Name;
}

TEST_F(GameInputTests, TheModeFollowsTheDeviceInHand) {
    std::vector<std::string> heard;
    // The listeners are static functions bound at compile time, so they cannot capture heard. A
    // local struct may use a static local of its function, hence this pointer, which is set anew
    // at each run.
    static std::vector<std::string>* list;
    list = &heard;
    struct Listener {
        static void Device(InputDeviceType device) { list->push_back(Engine::EnumName(device)); }
        static void Pad(GamepadType type) { list->push_back(Engine::EnumName(type)); }
    };
    GameInput::OnDeviceChanged.Clear();
    GameInput::OnGamepadTypeChanged.Clear();
    // With the type reset to Unknown, the first press of the pad is a change to Xbox and gets
    // reported; a type left over from before could swallow it.
    GameInput::CurrentGamepadType = GamepadType::Unknown;
    GameInput::OnDeviceChanged.Add(Engine::Bind<&Listener::Device>());
    GameInput::OnGamepadTypeChanged.Add(Engine::Bind<&Listener::Pad>());
    // Each device is pressed twice but reported once: four presses leave three entries, the device
    // first and then the kind of pad. The cursor goes with the pad and returns with the keyboard.
    Press(PadControl::A);
    Press(PadControl::A);
    EXPECT_FALSE(Engine::Screen::IsCursorVisible());
    Press(Key::Return);
    Press(Key::Return);
    EXPECT_TRUE(Engine::Screen::IsCursorVisible());
    EXPECT_EQ(heard, (std::vector<std::string>{"Gamepad", "Xbox", "KeyboardMouse"}));

    Press(PadControl::A);
    auto& mouse = static_cast<Engine::Mouse&>(Engine::Input::Connect(std::make_unique<Engine::Mouse>()));
    // A move to x = 1 leaves the pad in use, while the next one, 2 further to x = 3, takes over.
    // The exact limit between them is not pinned here.
    mouse.MoveTo({1, 0});
    Frames(1);
    EXPECT_TRUE(GameInput::IsUsingGamepad()) << "a table trembles";
    mouse.MoveTo({3, 0});
    Frames(1);
    EXPECT_FALSE(GameInput::IsUsingGamepad());
    Press(PadControl::A);
    Tap({10, 10});
    EXPECT_FALSE(GameInput::IsUsingGamepad());
    // heard ends with this test, so no listener that still writes to it may stay in the static
    // events.
    GameInput::OnDeviceChanged.Clear();
    GameInput::OnGamepadTypeChanged.Clear();
}

TEST_F(GameInputTests, AHeldDirectionStepsAndRepeats) {
    Frames(1);
    int steps = 0;
    Vector2 direction;
    // Counts the steps within so many frames. direction keeps the value of the last step for the
    // checks after the call. The second question in the same frame proves that the first reader
    // does not use the step up.
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            Frames(1);
            if (Input->TryGetNavigationDirection(direction)) {
                ++steps;
                Vector2 again;
                EXPECT_TRUE(Input->TryGetNavigationDirection(again)) << "everyone gets the same step";
                EXPECT_EQ(again, direction);
            }
        }
        // Returns the count and sets it back to 0, so each run counts for itself.
        return std::exchange(steps, 0);
    };
    // Counted from here, the first step falls in frame 1, none in frames 2 to 15, one in frame 16
    // or 17, and two more in frames 18 to 33.
    Hold(PadControl::LeftX, 1);
    EXPECT_EQ(run(1), 1);
    EXPECT_EQ(direction, Vector2(1, 0));
    EXPECT_EQ(run(14), 0);
    EXPECT_EQ(run(2), 1);   // after 0.3 s
    EXPECT_EQ(run(16), 2);  // then every 0.15 s
    // Both axes are now at 1 and the vertical one wins. A changed direction does not wait for the
    // repeat of the old one.
    Hold(PadControl::LeftY, 1);
    EXPECT_EQ(run(1), 1) << "a diagonal goes up, at once";
    EXPECT_EQ(direction, Vector2(0, 1));
    Hold(PadControl::LeftX, 0);
    // 0.4 already counts as let go. Were it still held, the return to 1 two frames after the last
    // step would have to wait for the repeat.
    Hold(PadControl::LeftY, 0.4f);
    EXPECT_EQ(run(1), 0);
    Hold(PadControl::LeftY, 1);
    EXPECT_EQ(run(1), 1) << "let go, it steps at once again";
}

// A controller with nothing but a priority that the test sets, so that the order among controllers
// can be checked without real screens.
class PriorityProbe : public Engine::Component, public IGameInputPriorityController {
public:
    int Priority = 0;
    int InputPriority() const override { return Priority; }

    REFLECTED
};
REFLECT(PriorityProbe, Engine::Component)
END

TEST_F(GameInputTests, TheHighestControllerHearsThePlayer) {
    const auto probe = [](int priority) {
        const auto made = Engine::Object::Create("Probe")->Add<PriorityProbe>();
        made->Priority = priority;
        return made;
    };
    const auto hud = probe(10), popup = probe(20);
    // With nobody registered the current controller is null, and so null itself compares as the
    // current one.
    EXPECT_TRUE(GameInput::IsCurrentPriorityController(nullptr));
    GameInput::RegisterPriorityController(hud);
    // Registering twice must count once: the single unregistering at the end has to leave nobody.
    GameInput::RegisterPriorityController(hud);
    EXPECT_FALSE(GameInput::IsCurrentPriorityController(hud)) << "it is decided once a frame";
    Frames(1);
    EXPECT_TRUE(GameInput::IsCurrentPriorityController(hud));
    GameInput::RegisterPriorityController(popup);
    Frames(1);
    EXPECT_TRUE(GameInput::IsCurrentPriorityController(popup));
    // The popup is never unregistered; destroying its owner has to be enough for the hud to get
    // its turn back.
    popup->Owner().Destroy();
    Frames(2);
    EXPECT_TRUE(GameInput::IsCurrentPriorityController(hud));
    GameInput::UnregisterPriorityController(hud);
    // No frame runs in between: unlike a registration, an unregistering takes effect at once.
    EXPECT_FALSE(GameInput::GetCurrentPriorityController());
}

// Ends his typing with the same press that he makes for the screen.
class Typist : public Engine::Component {
public:
    Engine::Ref<Engine::TextField> Field;
    int Heard = 0;

protected:
    // The order matters. The raw action ends the typing first, and only then is WasSubmitted
    // asked, in the same frame, when the field no longer says that it is typing. The press must
    // still be known as one that belonged to the field.
    void OnFrame() override {
        if (GameInput::Instance->SubmitAction()->WasPressed() && Field->IsTyping()) Field->Press(Engine::TypingKey::Submit);
        if (GameInput::WasSubmitted()) ++Heard;
    }

    REFLECTED
};
REFLECT(Typist, Engine::Component)
END

TEST_F(GameInputTests, WhoTypesIsHeardByTheFieldsPageAlone) {
    const auto page = [](int priority) {
        const auto made = Engine::Object::Create("Page")->Add<PriorityProbe>();
        made->Priority = priority;
        GameInput::RegisterPriorityController(made);
        return made;
    };
    // The field lies on chat, with priority 20, below talk with 80. As long as talk is registered,
    // a Return that ends the typing belongs to chat alone and Heard stays as it was.
    const auto chat = page(20), talk = page(80);
    const auto player = Engine::Object::Create("Player")->Add<Typist>();
    // Being a child of chat's owner is what makes chat the field's own page.
    player->Field = Engine::Object::Create("Field", &chat->Owner())->Add<Engine::TextField>();
    Frames(1);
    player->Field->StartTyping();
    Press(Key::Return);
    EXPECT_FALSE(player->Field->IsTyping());
    EXPECT_EQ(player->Heard, 0) << "it sent the message";
    // The same key again, now with nobody typing, is an ordinary submit.
    Press(Key::Return);
    EXPECT_EQ(player->Heard, 1);
    player->Field->StartTyping();
    Press(PadControl::A);
    EXPECT_EQ(player->Heard, 1) << "he has just taken up the pad, and saw nothing selected";
    Press(PadControl::A);
    EXPECT_EQ(player->Heard, 2) << "a pad types nothing";
    GameInput::UnregisterPriorityController(talk);
    Frames(1);
    // Now chat is the highest page. The Return still ends the typing, but it is heard too, so
    // Heard goes from 2 to 3.
    player->Field->StartTyping();
    Press(Key::Return);
    EXPECT_EQ(player->Heard, 3) << "nothing lies above the field's own page";
}

TEST_F(GameInputTests, ChangedKeysAreKeptAndBrokenOnesForgotten) {
    EXPECT_TRUE(Input->InputActions()->FindMap("Generic UI")->IsEnabled());
    EXPECT_FALSE(Input->GameplayMap()->IsEnabled());
    // The change has to outlive the component: the one made further down must come up with K.
    Input->SubmitAction()->SetBindings({"K"});
    Input->Owner().Destroy();
    Frames(1);
    EXPECT_FALSE(GameInput::Instance);
    Engine::InputActions::OfGame()->LoadBindingOverrides("");

    const auto again = Engine::Object::Create("Input")->Add<GameInput>();
    EXPECT_EQ(again->SubmitAction()->Bindings(), std::vector<std::string>{"K"});
    // A second component does not take over; Instance stays with the one that was there first.
    Engine::Object::Create("Second")->Add<GameInput>();
    Frames(1);
    EXPECT_EQ(GameInput::Instance, again);
    again->Owner().Destroy();
    Frames(1);
    // A text that cannot be parsed must neither stop the component nor leave it without keys: it
    // falls back to Return and pad a, and K is gone, since this text has replaced what was kept.
    Util::CustomPrefs::SetString("Input Bindings", "{not json");
    const auto third = Engine::Object::Create("Input")->Add<GameInput>();
    EXPECT_TRUE(third->SubmitAction()->IsEnabled());
    EXPECT_EQ(third->SubmitAction()->Bindings(), (std::vector<std::string>{"Return", "pad a"}));
}

// Three checks on the action list: paths of the form map/action are found, no key has two meanings
// within a map, and fights leave the direction keys free. There "pad dp" is refused as a
// beginning, so it covers whatever follows it, while the other names are refused only as a whole.
TEST_F(GameInputTests, EveryActionThatTheGameReadsIsListed) {
    for (const char* const path : {"Gameplay/Interact", "Gameplay/Menu", "Gameplay/Toggle Crafting", "Gameplay/Zoom", "Battle/Left Attack",
             "Battle/Select Ability 9", "Battle/Inspect Opponent", "Dialogue/Select Option 4", "Map/Shrine Right", "Shop/Buy & Sell",
             "Skills/Level Down", "Relics/Toggle Sync Color", "Storage/Pickup & Drop", "Loot Bag/Take All", "Quests/Track",
             "Inventory/Toggle Hide Helmet", "Character View/Show Lineage", "Character Creation/Rotate", "Cauldron/Open Item Selection",
             "Forge/Show Boost Ad", "IAP/Inspect", "Noticeboard/Read", "Brutals/Open Tiers", "Dungeon Loot Popup/Reroll Ad",
             "Dungeon Permanent Upgrades/Open Essence Exchange", "Dungeon Portal/Open Leaderboard", "Chat/Toggle Fullscreen",
             "Explanation/Close", "Main Menu/Delete Save", "Intro/Skip"})
        EXPECT_TRUE(GameInput::FindAction(path)) << path;
    // The exact number of maps, so whoever adds or removes one has to change it here.
    EXPECT_EQ(Input->InputActions()->Maps().size(), 26u);
    // Inside one map a key means one thing.
    for (const auto& map : Input->InputActions()->Maps()) {
        // A new set for each map: two maps may share a key, two actions of one map may not.
        std::set<std::string> used;
        for (const auto& action : map->Actions())
            for (const std::string& binding : action->Bindings())
                EXPECT_TRUE(used.insert(binding).second) << action->Path() << ": " << binding;
    }
    // What chooses among abilities in a fight does nothing else there.
    for (const auto& action : Input->InputActions()->FindMap("Battle")->Actions())
        for (const std::string& binding : action->Bindings())
            for (const char* const direction : {"pad dp", "pad left", "Up", "Down", "Left", "Right"})
                EXPECT_FALSE(binding == direction || (std::string_view(direction) == "pad dp" && binding.starts_with(direction)))
                    << action->Path() << ": " << binding;
}
