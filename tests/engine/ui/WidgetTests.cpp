/*
 * Checks the ready-made widgets: button, toggle, slider, scroll view, joystick, text field and
 * dropdown. Each test builds a widget on the test canvas or loads one from a scene text, binds its
 * events to a Listener, and then works it by setters, by fingers or by passing time. Heard returns
 * what the listener wrote down and empties it, so an expectation also shows that nothing else was
 * reported. Many places and numbers follow from the 1000 x 1000 screen without a scaler.
 */
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "tests/engine/ui/UiTest.h"

#include <SDL2/SDL.h>

using namespace Engine;

namespace {

// Writes each call down as text, so that events of different types can be compared in one list and
// in their order.
class Listener : public Component {
public:
    std::vector<std::string> Heard;
    void OnClick() { Heard.push_back("click"); }
    void OnToggle(bool on) { Heard.push_back(on ? "on" : "off"); }
    void OnNumber(float number) { Heard.push_back(Format("{0}", number)); }
    void OnIndex(int index) { Heard.push_back("#" + std::to_string(index)); }
    void OnPlace(Vector2 place) { Heard.push_back(Format("{0} {1}", place.X, place.Y)); }
    REFLECTED
};

}

REFLECT(Listener, Engine::Component)
END

class WidgetTests : public UiTest {
protected:
    // Made after the base class has set up the canvas, and before the body of any derived
    // constructor runs.
    Ref<Listener> Ears = Object::Create("Ears")->Add<Listener>();
    std::vector<std::string> Heard() { return std::exchange(Ears->Heard, {}); }
    using Lines = std::vector<std::string>;

    // The graphic is what a finger hits and what a button tints, so it is put on before the widget
    // itself.
    template <class Widget>
    Ref<Widget> Make(Rect place, Ref<RectTransform> parent = {}) {
        auto element = Element("Widget", place, parent);
        element->Owner().Add<Graphic>();
        return element->Owner().Add<Widget>();
    }
};

TEST_F(WidgetTests, SettersWorkOnWhatWasNeverActive) {
    auto screen = Element("Screen", {0, 0, 500, 500});
    // Switched off before the widgets are made, so none of them has been active when the setters
    // are called.
    screen->Owner().SetActive(false);
    auto button = Make<Button>({0, 0, 100, 100}, screen);
    auto toggle = Make<Toggle>({100, 0, 100, 100}, screen);
    auto slider = Make<Slider>({200, 0, 100, 100}, screen);
    toggle->Changed.Add(Bind<&Listener::OnToggle>(Ears.Get()));
    slider->Changed.Add(Bind<&Listener::OnNumber>(Ears.Get()));
    button->SetInteractable(false);
    toggle->SetIsOn(true);
    // The range comes first, since a value is clamped to it.
    slider->SetMaximum(10);
    slider->SetValue(4);
    button->Select();
    // Events are sent even while the screen is off. Setting the slider's range sends none.
    EXPECT_EQ(Heard(), (Lines{"on", "4"}));
    EXPECT_EQ(button->State(), SelectableState::Disabled);
    EXPECT_EQ(button->Get<Graphic>()->Tint(), button->Colors().Disabled) << "at once, since nobody sees it";
    screen->Owner().SetActive(true);
    Frames(1);
    EXPECT_TRUE(toggle->IsOn());
    EXPECT_EQ(slider->Value(), 4);
    // Becoming active mustn't report again what was already set and told.
    EXPECT_TRUE(Heard().empty());
}

TEST_F(WidgetTests, AButtonClicksOnlyWhenItAndItsGroupsAllowIt) {
    auto panel = Element("Panel", {0, 0, 500, 500});
    auto group = panel->Owner().Add<CanvasGroup>();
    auto button = Make<Button>({0, 0, 100, 100}, panel);
    button->Clicked.Add(Bind<&Listener::OnClick>(Ears.Get()));
    // One click by code and one by finger, so 2 means both got through and 0 means both were held
    // back.
    const auto clicks = [&] {
        button->Click();
        Tap({50, 50});
        return Heard().size();
    };
    EXPECT_EQ(clicks(), 2u);
    group->SetInteractable(false);
    EXPECT_EQ(clicks(), 0u);
    EXPECT_TRUE(button->Interactable()) << "its own flag is its own";
    group->SetInteractable(true);
    button->SetInteractable(false);
    EXPECT_EQ(clicks(), 0u);
    button->SetInteractable(true);
    button->SetEnabled(false);
    EXPECT_EQ(clicks(), 0u);
    button->SetEnabled(true);
    panel->Owner().SetActive(false);
    // An inactive button ignores the click by code too, not just the finger that can't hit it.
    EXPECT_EQ(clicks(), 0u);
}

// Tells presses by a person from clicks by code. After AwaitReader, or after coming back from
// being inactive, taps and Press count for nothing until the reading time is over, while Click
// works at once.
TEST_F(WidgetTests, AButtonThatGivesSomethingAwayIsReadFirst) {
    auto button = Make<Button>({0, 0, 100, 100});
    button->Clicked.Add(Bind<&Listener::OnClick>(Ears.Get()));
    const auto clicks = [&](const std::function<void()>& press) {
        press();
        return Heard().size();
    };
    const auto tap = [&] { Tap({50, 50}); };
    // Stands for a press that doesn't come from a pointer.
    const auto pad = [&] { button->Press(); };
    const auto comeBack = [&] {
        button->Owner().SetActive(false);
        button->Owner().SetActive(true);
    };
    for (const std::function<void()>& comeUp : {std::function<void()>([&] { button->AwaitReader(); }), std::function<void()>(comeBack)}) {
        comeUp();
        EXPECT_EQ(clicks(tap) + clicks(pad), 0u);
        EXPECT_EQ(clicks([&] { button->Click(); }), 1u) << "programs read fast";
        Seconds(Button::ReadingTime);
        // One from the tap and one from Press.
        EXPECT_EQ(clicks(tap) + clicks(pad), 2u);
    }
    // A finger that was down before, and is lifted much later.
    Feed(PointerAction::Down, {50, 50});
    button->AwaitReader();
    // The wait is over by the time the finger is lifted, but the press began before it, and that
    // is what counts.
    Seconds(1);
    EXPECT_EQ(clicks([&] { Feed(PointerAction::Up, {50, 50}); }), 0u);
    // It took a second until the first picture of it was there.
    button->AwaitReader();
    // Moves the clock without running frames. Time that passes before the button has been drawn
    // isn't time to read it, so the tap is still too early.
    Clock.Advance(1);
    EXPECT_EQ(clicks(tap), 0u);
    // Most give nothing away.
    button->AwaitReader(0);
    EXPECT_EQ(clicks(tap) + clicks(pad), 2u);
}

// Disabled goes before Pressed, and Pressed before Highlighted: the mouse is still over the button
// in both later steps.
TEST_F(WidgetTests, StatesHaveAnOrderAndFadeTheTint) {
    auto button = Make<Button>({0, 0, 100, 100});
    StateColors colors;
    colors.Pressed = {0.5f, 0.5f, 0.5f, 1};
    colors.Highlighted = {0.9f, 0.9f, 0.9f, 1};
    button->SetColors(colors);
    Feed(PointerAction::Move, {50, 50}, UiEvents::Mouse);
    EXPECT_EQ(button->State(), SelectableState::Highlighted);
    Feed(PointerAction::Down, {50, 50}, UiEvents::Mouse);
    EXPECT_EQ(button->State(), SelectableState::Pressed);
    const float tint = button->Get<Graphic>()->Tint().R;
    // After the one frame that Feed runs, the fade is on its way from nearly white down to 0.5.
    EXPECT_GT(tint, 0.5f);
    EXPECT_LT(tint, 1.0f);
    Seconds(0.2);
    // The fade ends on the exact colour, so the comparison needs no tolerance.
    EXPECT_EQ(button->Get<Graphic>()->Tint(), colors.Pressed);
    button->SetInteractable(false);
    EXPECT_EQ(button->State(), SelectableState::Disabled);
}

// The second 3.4 is no change and stays silent, and 50 is cut to 10. Rounding 7.5 to 8 and
// lowering the maximum to 5 do change the value but send no event, which is why just two lines are
// heard.
TEST_F(WidgetTests, SlidersClampRoundAndTellOnlyChanges) {
    auto slider = Make<Slider>({0, 0, 100, 20});
    slider->SetMaximum(10);
    slider->Changed.Add(Bind<&Listener::OnNumber>(Ears.Get()));
    slider->SetValue(3.4f);
    slider->SetValue(3.4f);
    slider->SetValue(50);
    slider->SetValueWithoutEvent(7.5f);
    slider->SetWholeNumbers(true);
    EXPECT_EQ(slider->Value(), 8);
    slider->SetMaximum(5);
    EXPECT_EQ(slider->Value(), 5);
    EXPECT_EQ(Heard(), (Lines{"3.4", "10"}));
    // The slider is 100 wide and runs from 0 to 5, so 40 means 0.4 * 5 = 2. Places beyond the ends
    // are clamped.
    Feed(PointerAction::Down, {40, 10});
    Feed(PointerAction::Move, {900, 10});
    Feed(PointerAction::Move, {0, 10});
    EXPECT_EQ(Heard(), (Lines{"2", "5", "0"}));
}

// A view 100 high with a content of 1100, so there are 1000 units to scroll. The content hangs
// from the upper edge, where an offset of 0 shows its top.
class ScrollViewTests : public WidgetTests {
protected:
    ScrollViewTests() {
        View = Make<ScrollView>({0, 0, 100, 100});
        Content = Element("Content", {}, &View->Rectangle());
        Content->SetAnchors({0, 1}, {1, 1});
        Content->SetPivot({0, 1});
        Content->SetSizeDelta({0, 1100});
        View->SetContent(Content);
    }
    Ref<ScrollView> View;
    Ref<RectTransform> Content;
};

TEST_F(ScrollViewTests, PositionRunsFromTheLowerToTheUpperEnd) {
    EXPECT_EQ(View->VerticalPosition(), 1);
    View->PositionChanged.Add(Bind<&Listener::OnPlace>(Ears.Get()));
    View->SetVerticalPosition(0.25f);
    // 1 is the upper end and 0 the lower one: (1 - 0.25) * 1000 = 750.
    EXPECT_NEAR(View->ContentOffset().Y, 750, 0.01);
    // Two frames, so that a second report of the same position would show.
    Frames(2);
    EXPECT_EQ(Heard(), (Lines{"0 0.25"})) << "once";
    // Now there are 500 units to scroll, and the offset of 750 is 250 past the end. The view
    // springs back to 500 in the next seconds.
    Content->SetHeight(600);
    Frames(1);
    EXPECT_EQ(Heard().size(), 1u) << "a new size is a new position";
    Seconds(2);
    EXPECT_NEAR(View->VerticalPosition(), 0, 0.001) << "it doesn't stand past its end";
    // Lower than the view, so there is nothing to scroll, and the position counts as the upper
    // end.
    Content->SetHeight(50);
    Seconds(2);
    EXPECT_EQ(View->VerticalPosition(), 1);
    EXPECT_NEAR(View->ContentOffset().Y, 0, 0.01);
}

TEST_F(ScrollViewTests, FollowsTheFingerRunsOnAndSpringsBack) {
    Feed(PointerAction::Down, {50, 10});
    // This move begins the drag, and its 30 units aren't scrolled. Counting starts at 40, so the
    // next move to 60 gives 20.
    Feed(PointerAction::Move, {50, 40});
    Feed(PointerAction::Move, {50, 60});
    EXPECT_NEAR(View->ContentOffset().Y, 20, 0.01) << "from where the drag began";
    Feed(PointerAction::Up, {50, 60});
    Frames(5);
    // More than the 20 it had under the finger, since it keeps its speed after Up.
    EXPECT_GT(View->ContentOffset().Y, 30) << "it runs on";
    View->StopMovement();
    const float stopped = View->ContentOffset().Y;
    Frames(5);
    EXPECT_EQ(View->ContentOffset().Y, stopped);

    View->SetVerticalPosition(1);
    Feed(PointerAction::Down, {50, 90});
    Feed(PointerAction::Move, {50, 70});
    Feed(PointerAction::Move, {50, 10});
    // The finger pulls 60 below the upper end after the drag began. The content follows some of
    // the way and returns once it is let go.
    EXPECT_LT(View->ContentOffset().Y, -10);
    EXPECT_GT(View->ContentOffset().Y, -60) << "past its end it follows less";
    Feed(PointerAction::Up, {50, 10});
    Seconds(2);
    EXPECT_NEAR(View->ContentOffset().Y, 0, 0.01);
}

TEST_F(ScrollViewTests, TheWheelStopsAtTheEnds) {
    const auto turn = [&](float notches) {
        UiEvents::Feed({UiEvents::Mouse, PointerAction::Scroll, {50, 50}, {0, notches}});
        Frames(1);
        return View->ContentOffset().Y;
    };
    EXPECT_EQ(turn(1), 0);
    // A notch is 60 units, and turning down is negative.
    EXPECT_EQ(turn(-2), 120);
    // A hundred notches would be 6000. The wheel stops right at 1000, with no overshoot to spring
    // back from.
    EXPECT_EQ(turn(-100), 1000);
}

TEST_F(WidgetTests, TheJoystickPullsOrTaps) {
    OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Stick:
        RectTransform: {_anchorMin: 0 0, _anchorMax: 1 1, _sizeDelta: 0 0}
        Graphic:
        Joystick: {_base: Base, _handle: Base/Handle}
        children:
          Base:
            RectTransform: {_sizeDelta: 200 200}
            children:
              Handle:
                RectTransform:
)");
    // The fixture's listener belongs to the scene that was open before this one.
    Ears = Object::Create("Ears")->Add<Listener>();
    auto joystick = FindFirst<Joystick>();
    auto base = FindActiveByName("Stick")->Child(0);
    joystick->Tapped.Add(Bind<&Listener::OnPlace>(Ears.Get()));
    EXPECT_FALSE(base->IsActive()) << "a floating one appears below the finger";
    Tap({100, 200});
    EXPECT_EQ(Heard(), (Lines{"100 200"}));

    Feed(PointerAction::Down, {300, 300});
    EXPECT_FALSE(base->IsActive()) << "it may be a tap yet";
    Feed(PointerAction::Move, {350, 300});
    EXPECT_TRUE(base->IsActive());
    // The base is 200 wide, so its radius is 100, and 50 to the right of where the finger came
    // down is half a pull.
    EXPECT_EQ(joystick->Direction(), (Vector2{0.5f, 0}));
    Feed(PointerAction::Move, {300, 900});
    // 600 upwards is far beyond the radius. The direction keeps a length of 1 at most.
    EXPECT_EQ(joystick->Direction(), (Vector2{0, 1}));
    Feed(PointerAction::Up, {300, 900});
    // Lifting the finger brings the stick back to the middle.
    EXPECT_EQ(joystick->Direction(), Vector2{});
    EXPECT_TRUE(Heard().empty()) << "a pull is no tap";
    Feed(PointerAction::Down, {300, 300});
    Feed(PointerAction::Cancel, {300, 300});
    EXPECT_TRUE(Heard().empty()) << "nor is a phone call";

    joystick->SetMode(JoystickMode::Fixed);
    // The stick fills the canvas, and its base stands in the middle at 500, 500. A fixed one stays
    // there instead of moving to the finger.
    Feed(PointerAction::Down, {500, 500});
    Feed(PointerAction::Move, {550, 500});
    EXPECT_EQ(joystick->Direction(), (Vector2{0.5f, 0})) << "from its own middle";
}

// Collects what the field reports: a changed text as it is, the text at the end of typing with a
// full stop after it.
class TextFieldTests : public WidgetTests {
protected:
    TextFieldTests() {
        Field->Changed.Add(Bind<&TextFieldTests::OnChanged>());
        Field->EditEnded.Add(Bind<&TextFieldTests::OnEnded>());
        // The list is static, because the bound functions have no object, and so it outlasts a
        // test.
        Words.clear();
    }
    static void OnChanged(std::string text) { Words.push_back(text); }
    static void OnEnded(std::string text) { Words.push_back(text + "."); }
    static inline std::vector<std::string> Words;

    Ref<TextField> Field = Make<TextField>({0, 0, 100, 20});
};

TEST_F(TextFieldTests, ATapStartsTypingAndLeavingEndsIt) {
    Field->Type("lost");
    EXPECT_EQ(Field->Text(), "") << "nobody types here yet";
    Tap({50, 10});
    EXPECT_TRUE(Field->IsTyping());
    // Puts the keyboard away behind the field's back. The field is still typing, and a second tap
    // has to bring it up again.
    SDL_StopTextInput();
    Tap({50, 10});
    EXPECT_TRUE(SDL_IsTextInputActive()) << "he had put the phone's keyboard away";
    Field->Type("ab");
    // A tap elsewhere ends the typing and keeps the text. What Type was given in one piece is one
    // change.
    Tap({500, 500});
    EXPECT_FALSE(Field->IsTyping());
    EXPECT_EQ(std::exchange(Words, {}), (Lines{"ab", "ab."}));

    Field->StartTyping();
    Field->Type("c");
    // Cancel goes back to the text from when typing started, which is itself a change, and then
    // ends the typing.
    Field->Press(TypingKey::Cancel);
    EXPECT_EQ(std::exchange(Words, {}), (Lines{"abc", "ab", "ab."})) << "the old text is back";

    Field->StartTyping();
    // Switching the field off ends the typing as well, so no field is left that takes the keys.
    Field->Owner().SetActive(false);
    EXPECT_FALSE(TextField::Typing());
    EXPECT_EQ(std::exchange(Words, {}), (Lines{"ab."}));
    Field->SetTextWithoutEvent("quiet");
    EXPECT_EQ(Field->Text(), "quiet");
    EXPECT_TRUE(Words.empty());
}

TEST_F(TextFieldTests, TakesOnlyWhatItMay) {
    // A limit of 0 is none. With a limit of 4 the smiley fills the last two places, and c and d
    // are refused. Characters that aren't allowed don't use up the limit: of "a b-c_1é23" the five
    // taken are a, b, c, 1 and 2. An address keeps its first @ and drops the second.
    struct Case {
        CharacterValidation Validation;
        int Limit;
        // The smiley's literal ends before "cd", since both letters are hexadecimal digits and
        // would be read as part of the last escape.
        const char *Typed, *Taken;
    } cases[] = {
        {CharacterValidation::None, 0, "Ångström\nb 7", "Ångströmb 7"},
        {CharacterValidation::None, 4,
            "ab\xF0\x9F\x98\x80"
            "cd",
            "ab\xF0\x9F\x98\x80"},  // a smiley counts as two
        {CharacterValidation::Alphanumeric, 5, "a b-c_1é23", "abc12"},
        {CharacterValidation::EmailAddress, 0, "a b@c@d.org", "ab@cd.org"},
    };
    Field->StartTyping();
    for (const Case& c : cases) {
        // Emptied first, so that the new rules meet no text of the case before.
        Field->SetText("");
        Field->SetValidation(c.Validation);
        Field->SetCharacterLimit(c.Limit);
        Field->Type(c.Typed);
        EXPECT_EQ(Field->Text(), c.Taken);
    }
}

TEST_F(TextFieldTests, KeysMoveAndEraseWholeCharacters) {
    Field->StartTyping();
    Field->Type("aöb");
    // The caret steps back over b, and Backspace takes the whole ö, although it is two bytes long
    // in UTF-8.
    for (const TypingKey key : {TypingKey::Left, TypingKey::Backspace}) Field->Press(key);
    EXPECT_EQ(Field->Text(), "ab");
    // Goes in where the caret is, giving "aßb". Home and Delete then take away the a.
    Field->Type("ß");
    Field->Press(TypingKey::Home);
    Field->Press(TypingKey::Delete);
    EXPECT_EQ(Field->Text(), "ßb");
    // At the start there is nothing to erase, so this does nothing. Right then steps over the ß.
    Field->Press(TypingKey::Backspace);
    Field->Press(TypingKey::Right);
    Field->Type("x");
    EXPECT_EQ(Field->Text(), "ßxb");
}

TEST_F(WidgetTests, ADropdownOffersItsOptionsAndClosesOnATapBeside) {
    OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Choice:
        RectTransform: {_sizeDelta: 200 40}
        Graphic:
        Dropdown: {_options: [Fire, Ice, Storm], _value: 1, _caption: Caption, _template: List}
        children:
          Caption:
            UiText: {_isHitTarget: false}
          List:
            active: false
            RectTransform: {_anchorMin: 0 0, _anchorMax: 1 0, _pivot: 0.5 1, _sizeDelta: 0 120}
            children:
              Content:
                RectTransform: {_anchorMin: 0 0, _anchorMax: 1 1, _sizeDelta: 0 0}
                VerticalLayoutGroup: {_expandsWidth: true}
                children:
                  Item:
                    Graphic:
                    LayoutElement: {_preferredHeight: 40}
                    children:
                      Item Label:
                        UiText: {_isHitTarget: false}
                      Mark:
                        RectTransform:
)");
    Ears = Object::Create("Ears")->Add<Listener>();
    auto dropdown = FindFirst<Dropdown>();
    dropdown->Changed.Add(Bind<&Listener::OnIndex>(Ears.Get()));
    // Asks for the text anew each time, since choosing an option changes it.
    const auto caption = [&] { return dropdown->Owner().ChildByName("Caption")->Get<UiText>()->Text(); };
    EXPECT_EQ(caption(), "Ice");
    Tap({500, 500});
    // The list that opens is an object of its own, named "Dropdown List", beside the template it
    // follows.
    auto rows = dropdown->Owner().ChildByName("Dropdown List/Content");
    ASSERT_TRUE(rows);
    ASSERT_EQ(rows->ChildCount(), 4) << "the template item and three rows";
    // The mark shows the current value, which is 1.
    EXPECT_TRUE(rows->ChildByName("Item 1/Mark")->IsActive());
    EXPECT_FALSE(rows->ChildByName("Item 2/Mark")->IsActive());
    // The choice is 40 high around 500, so the list hangs from 480 down to 360. Rows of 40 put
    // Storm between 400 and 360.
    Tap({500, 380});
    EXPECT_FALSE(dropdown->IsShown());
    EXPECT_EQ(caption(), "Storm");
    EXPECT_EQ(Heard(), (Lines{"#2"}));

    // Low on the screen the list has no room below.
    dropdown->Rectangle().SetAnchoredPosition({0, -460});
    // The choice now covers 20 to 60. A list 120 high would reach below 0, so it opens upwards
    // from 60.
    Tap({500, 40});
    const Rect list = dropdown->Owner().ChildByName("Dropdown List")->Get<RectTransform>()->WorldBounds();
    EXPECT_EQ(list, (Rect{400, 60, 200, 120}));
    // A tap beside closes the list without choosing, so the listener hears nothing.
    Tap({50, 50});
    EXPECT_FALSE(dropdown->IsShown());
    EXPECT_FALSE(dropdown->Owner().ChildByName("Dropdown List"));
    EXPECT_TRUE(Heard().empty());
}
