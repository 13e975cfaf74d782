// The small components that designers put on their screens.
#include "engine/draw/Sprite.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/sound/Sound.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/core/InputBlocking.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/ControllerSupportManager.h"
#include "game/input/InputDeviceType.h"
#include "game/ui/framework/AutoGridSizer.h"
#include "game/ui/framework/ButtonToButtonCollection.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/util/UiExtensions.h"
#include "tests/game/ui/InterfaceTest.h"

using Engine::Vector2;
using UI::SimpleDropdown, UI::SimpleDropdownOption;

class HelperTests : public InterfaceTest {
protected:
    // The text is put straight under "children:", so each object in it must be indented by six
    // spaces, and what belongs to it by more.
    void OpenCanvas(const std::string& children) { OpenScene("objects:\n  Canvas:\n    Canvas:\n    children:\n" + children); }
    // A finger comes down or moves; lifted, it leaves the screen.
    void Touch(Vector2 place) {
        if (!Engine::Input::CurrentTouchscreen()) Engine::Input::Connect(std::make_unique<Engine::Touchscreen>());
        auto& screen = *Engine::Input::CurrentTouchscreen();
        // The first call puts the finger down and each later one moves it, so a drag is simply
        // several calls, ended by Lift.
        if (screen.Primary().IsPressed()) screen.Move(0, place);
        else screen.PutDown(0, place);
        Frames(1);
    }
    void Lift(Vector2 place) {
        // Needs a Touch before it, which is what connects the screen.
        Engine::Input::CurrentTouchscreen()->Lift(0, place);
        Frames(1);
    }
    static Engine::Ref<Engine::RectTransform> Rectangle(std::string_view name) { return Thing(name)->Get<Engine::RectTransform>(); }
};

TEST_F(HelperTests, APhoneTurnedWhileTheMenuIsClosedKeepsItClearOfTheNotch) {
    // The insets belong to the phone held upright: 100 below and 200 above, on a screen of 1000 by
    // 2000.
    const auto hold = [](Engine::DeviceOrientation side) {
        Engine::Screen::SetAllowedSides({});
        Engine::Screen::Simulate(Engine::Screen::Device{1000, 2000, {0, 100, 0, 200}, side});
    };
    hold(Engine::DeviceOrientation::LandscapeLeft);
    OpenCanvas("      Menu: {RectTransform: {like: fill}, UI.Util.SafeAreaHelper: {like: safe area}}\n");
    Frames(2);
    const auto menu = Rectangle("Menu");
    // On its side the screen is 2000 wide, and the upper inset now lies on the left: 200 / 2000 =
    // 0.1.
    EXPECT_EQ(menu->AnchorMin(), Vector2(0.1f, 0));
    EXPECT_EQ(menu->AnchorMax(), Vector2(1, 1)) << "the other side may go to the edge";

    // The turn happens while the menu is hidden, so it can only be caught up with once the menu is
    // shown again.
    menu->Owner().SetActive(false);
    hold(Engine::DeviceOrientation::Portrait);
    Frames(2);
    menu->Owner().SetActive(true);
    Frames(2);
    // Upright the lower inset gives 100 / 2000 = 0.05, and the upper one 1 - 200 / 2000 = 0.9.
    EXPECT_EQ(menu->AnchorMin(), Vector2(0, 0.05f));
    EXPECT_EQ(menu->AnchorMax(), Vector2(1, 0.9f));

    // In the lower half of the screen there is no notch above.
    OpenCanvas(R"(
      Half:
        RectTransform: {like: fill, _anchorMax: 1 0.5}
        children:
          Menu: {RectTransform: {like: fill}, UI.Util.SafeAreaHelper: {like: safe area}}
)");
    Frames(2);
    // Anchors are shares of the parent, not of the screen. The lower half is 1000 high, so the
    // same 100 become 0.1.
    EXPECT_EQ(Rectangle("Menu")->AnchorMin(), Vector2(0, 0.1f)) << "as high as the notch is";
    EXPECT_EQ(Rectangle("Menu")->AnchorMax(), Vector2(1, 1));
}

TEST_F(HelperTests, APopupThatGoesWhileThePlayerTypesLetsHimWalkAgain) {
    OpenCanvas("      Name: {TextField: , PreventInputFromInputField: }\n      Code: {TextField: , PreventInputFromInputField: }\n");
    const auto name = Find<Engine::TextField>("Name"), code = Find<Engine::TextField>("Code");
    const auto type = [&](const auto& field) {
        field->StartTyping();
        Frames(2);
    };
    type(name);
    EXPECT_TRUE(Util::InputBlocking::IsInInputField);
    // Leaving the first field must not clear the flag that the second has just set.
    type(code);
    EXPECT_TRUE(Util::InputBlocking::IsInInputField) << "from one field to the next";
    // No frame passes before the check, so the flag has to fall in the moment the field is hidden.
    code->Owner().SetActive(false);
    EXPECT_FALSE(Util::InputBlocking::IsInInputField);
    type(name);
    // The same for a field that is destroyed while it is typed in, here after one frame.
    name->Owner().Destroy();
    Frames(1);
    EXPECT_FALSE(Util::InputBlocking::IsInInputField);
}

TEST_F(HelperTests, AListOffersItsTextsAndNone) {
    // The expected texts are English, so the language is fixed before the list is built.
    Engine::Localization::Select("en");
    OpenCanvas("      Choice: {template: ui/Choice}\n");
    Frames(1);
    const auto list = Find<SimpleDropdown>();
    const auto label = [&] { return Thing("Selected")->Get<Engine::UiText>()->Text(); };
    // Joins the texts of all marked options, so two marks at once would show up as two words.
    const auto marks = [&] {
        std::string marked;
        for (const auto& option : list->Owner().FindAllBelow<SimpleDropdownOption>(true))
            if (option->Owner().ChildByName("Mark")->IsActive()) marked += option->Text()->Text();
        return marked;
    };
    // Static, so that the listener can reach it without a capture; it is therefore cleared before
    // use, in case the test runs more than once.
    static std::vector<int> chosen;
    chosen.clear();
    list->OnValueChanged = {list, [](int index) { chosen.push_back(index); }};
    for (const char* text : {"Fire", "Water", "Wind"}) list->AddDropdownOption(text);
    list->AddNoneOption();
    EXPECT_EQ(marks(), "None");
    // Selects Wind, but must not tell the listener; the list of calls at the end therefore has no
    // 2.
    list->SetValueWithoutNotify(2);
    EXPECT_EQ(label() + marks(), "WindWind");
    list->Open();
    Frames(2);
    Tap(Engine::RectTransform::Of(list->GetOption(1)->Owner())->WorldBounds().Center());
    EXPECT_EQ(label() + marks(), "WaterWater");
    EXPECT_FALSE(list->IsOpen());
    // The three texts have the indices 0 to 2. None is no further index, though it stands first
    // among the options and reports -1.
    EXPECT_FALSE(list->GetOption(3));

    Engine::Localization::Select("de");
    Frames(1);
    // After the change of language the entry must have been translated without the list being
    // built again.
    const std::string none = list->Owner().FindAllBelow<SimpleDropdownOption>(true)[0]->Text()->Text();
    EXPECT_NE(none, "None");
    list->Owner().FindAllBelow<SimpleDropdownOption>(true)[0]->OnClick();
    EXPECT_EQ(label() + marks(), none + none);
    // Only the tap on Water and the click on None have been reported, each once.
    EXPECT_EQ(chosen, (std::vector<int>{1, -1}));
    // The language is shared by all tests, so it is put back for those that follow.
    Engine::Localization::Select("en");
}

TEST_F(HelperTests, FurtherButtonsFoldInWithTheirScreen) {
    OpenCanvas("      More:\n        ButtonToButtonCollection: {_collectionParent: Others}\n        children: {Others: {active: false}}\n");
    const auto more = Find<UI::ButtonToButtonCollection>();
    more->Toggle();
    EXPECT_TRUE(more->IsOpen());
    // Hidden and shown again without a frame between; the buttons must be folded in all the same.
    more->Owner().SetActive(false);
    more->Owner().SetActive(true);
    EXPECT_FALSE(more->IsOpen());
}

TEST_F(HelperTests, CellsFillTheirRectangle) {
    OpenCanvas(R"(
      Area:
        RectTransform: {_sizeDelta: 620 400}
        children:
          Grid:
            GridLayoutGroup: {_cellSize: 100 50, _spacing: 10 20, _padding: 5 5 10 10, _constraint: FixedColumnCount, _constraintCount: 3}
            UI.Util.AutoGridSizer: {grid: Grid, parent: Area}
            children: {A: , B: , C: , D: , E: , F: , G: }
)");
    Frames(1);
    const auto sizer = Find<UI::Util::AutoGridSizer>();
    using enum UI::Util::GridViewShowType;
    // The width 580 is 620 less 5 + 5 of padding and three gaps of 10, shared by three columns.
    // The height 75 is 400 less 10 + 10 and four gaps of 20, shared by four. Where the aspect is
    // kept in one direction, the other follows from 100 to 50: 290 / 3 is half of 580 / 3, and 150
    // is twice 75.
    const struct {
        UI::Util::GridViewShowType Type;
        bool KeepsAspect;
        int Columns, Children;
        Vector2 Cell;
    } cases[] = {
        {FitInHorizontal, false, 3, 0, {580 / 3.0f, 170}},
        {FitInHorizontal, true, 3, 0, {580 / 3.0f, 290 / 3.0f}},
        {FitInVertical, false, 3, 4, {580 / 3.0f, 75}},
        {FitInVertical, true, 3, 4, {150, 75}},
        {FitInGrid, false, 3, 0, {620 / 3.0f - 20, 160}},
        {FitInGrid, true, 3, 0, {180, 160}},
        // Nothing to divide by.
        {FitInHorizontal, false, 3, 2, {100, 50}},
        {FitInGrid, true, 3, 2, {100, 50}},
    };
    for (const auto& c : cases) {
        // Each case starts from the same cell, because the sizer writes into the grid: the aspect
        // is taken from this size, and the last two cases expect it untouched.
        sizer->grid->SetCellSize({100, 50});
        sizer->grid->SetConstraintCount(c.Columns);
        sizer->showType = c.Type;
        sizer->preserveAspect = c.KeepsAspect;
        // With 0 the grid's own seven children count; other values take their place.
        sizer->overrideChildCount = c.Children;
        sizer->AutoSizeGridCell();
        const Vector2 cell = sizer->grid->CellSize();
        // The difference of the two addresses is the number of the case, which works because c
        // refers into the array itself.
        EXPECT_NEAR(cell.X, c.Cell.X, 0.01f) << &c - cases;
        EXPECT_NEAR(cell.Y, c.Cell.Y, 0.01f) << &c - cases;
    }
}

TEST_F(HelperTests, SizesFollowTheirReference) {
    OpenCanvas(R"(
      Area:
        RectTransform: {_sizeDelta: 1000 400}
        children:
          Row:
            HorizontalLayoutGroup: {_spacing: 7}
            UI.Util.LayoutRelativeValuesHelper:
              _layoutGroup: Row
              _leftPadding: true
              _leftPaddingUsesWidth: true
              _leftPaddingPercentage: 0.0125
              _topPadding: true
              _topPaddingUsesHeight: true
              _topPaddingPercentage: 0.1
              _xSpacing: true
          Text:
            UiText:
            UI.Util.TextRelativeFontSizeHelper: {_fontSize: true, _fontSizeUsesHeight: true, _fontSizePercentage: 0.1}
      Pinned:
        RectTransform: {_anchorMin: 0 0, _anchorMax: 1 1, _sizeDelta: 0 0}
        UI.Util.RelativeRectTransform: {_relativeTransform: Area, _localSide: Bottom, _relativeSide: Top, _offset: 50}
)");
    Frames(2);
    const auto row = Find<Engine::HorizontalLayoutGroup>("Row");
    // 0.0125 of the width 1000 is 12.5.
    EXPECT_EQ(row->Padding().Left, 12) << "12.5 rounds to even";
    // 0.1 of the height 400, as is the font size below.
    EXPECT_EQ(row->Padding().Top, 40);
    EXPECT_EQ(row->Spacing(), 7) << "it follows neither width nor height";
    EXPECT_EQ(Find<Engine::UiText>("Text")->FontSize(), 40);
    // Its lower side lies 50 above the top of Area, 700 + 50 = 750, while its upper side stays
    // with the canvas at 1000, which leaves a height of 250.
    EXPECT_EQ(Rectangle("Pinned")->WorldBounds(), (Engine::Rect{0, 750, 1000, 250}));

    // What changes while it is hidden is caught up with.
    row->Owner().SetActive(false);
    Rectangle("Area")->SetSizeDelta({2000, 400});
    // The signal goes out while the row is hidden, so the row has to measure again when it is
    // shown.
    Core::Signals::Signals::Get<Core::Signals::OnForceAdjustCanvases>().Dispatch();
    Frames(1);
    row->Owner().SetActive(true);
    Frames(1);
    // 0.0125 of the new width 2000.
    EXPECT_EQ(row->Padding().Left, 25);
}

TEST_F(HelperTests, TextsOfOneGroupHaveOneSize) {
    OpenCanvas(R"(
      Group: {UI.Util.UniformTextAutoSize: {_texts: [Short, Long, Hidden]}}
      Short: {RectTransform: {_sizeDelta: 300 60}, UiText: {_text: Yes, _style: {MinSize: 10, MaxSize: 40, Wraps: false}}}
      Long: {RectTransform: {_sizeDelta: 300 60}, UiText: {_text: As you wish it to be, _style: {MinSize: 10, MaxSize: 40, Wraps: false}}}
      Hidden: {active: false, RectTransform: {_sizeDelta: 30 60}, UiText: {_text: As you wish it to be, _style: {MinSize: 10, MaxSize: 40, Wraps: false}}}
)");
    Frames(3);
    const auto size = [](const char* name) { return Find<Engine::UiText>(name)->FontSize(); };
    // The long text does not fit at 40 and draws the short one down with it, though that would
    // have room for more.
    const float together = size("Short");
    EXPECT_LT(together, 40);
    EXPECT_GT(together, 10);
    EXPECT_EQ(size("Long"), together);
    // At a width of 30 this one would need a smaller size than the others, yet while hidden it
    // must not pull them down.
    EXPECT_EQ(size("Hidden"), together) << "it has no vote, but the size";
    // Once shown it takes part, and its narrow rectangle makes all of them smaller.
    Thing("Hidden")->SetActive(true);
    Frames(3);
    EXPECT_LT(size("Short"), together);
}

TEST_F(HelperTests, ArrowsScrollByStepsAndOnWhileHeld) {
    OpenCanvas(R"(
      List:
        RectTransform: {_sizeDelta: 300 500}
        ScrollView: {_content: Page}
        UI.Util.ScrollFader: {_fadeUpper: Above, _fadeLower: Below}
        UI.Util.ScrollInputHelper: {_scrollRect: List, _arrowButtons: [Arrow]}
        children:
          Page: {RectTransform: {_anchorMin: 0.5 1, _anchorMax: 0.5 1, _pivot: 0.5 1, _sizeDelta: 300 2500}}
          Above: {Image: }
          Below: {Image: }
      Arrow:
        RectTransform: {_anchoredPosition: 300 0}
        Graphic:
        UI.Util.ScrollInputArrow: {_direction: Down}
)");
    Frames(2);
    const auto list = Find<Engine::ScrollView>();
    // Gives -1 for an object that is switched off, to tell it from one that is shown but fully
    // faded at 0.
    const auto fades = [](const char* name) { return Thing(name)->IsActive() ? Thing(name)->Get<Engine::Image>()->Alpha() : -1; };
    EXPECT_EQ(fades("Above"), 0);
    EXPECT_EQ(fades("Below"), 1);
    const Vector2 arrow = Rectangle("Arrow")->WorldBounds().Center();
    Tap(arrow);
    // The position runs from 1 at the top to 0 at the bottom. The page is 2500 high in a view of
    // 500, so one step of 0.05 moves it by 100 of the 2000 that can be scrolled.
    EXPECT_NEAR(list->VerticalPosition(), 0.95f, 0.001f);
    Touch(arrow);
    Seconds(0.2);
    // Pressing alone does not move the page, and after this short while holding does not either.
    EXPECT_NEAR(list->VerticalPosition(), 0.95f, 0.001f);
    Seconds(0.15);
    // Within the next 0.15 seconds the scrolling has begun and gone further than two steps.
    EXPECT_LT(list->VerticalPosition(), 0.85f);
    Seconds(0.5);
    Lift(arrow);
    Frames(1);
    // Held on, it stops exactly at the end, and lifting the finger adds no step beyond it.
    EXPECT_EQ(list->VerticalPosition(), 0);
    EXPECT_EQ(fades("Above"), 1);
    EXPECT_EQ(fades("Below"), 0);
    // At 400 the page is lower than the view of 500, so there is nothing to scroll to. Hiding and
    // showing the list makes it look again.
    Rectangle("Page")->SetSizeDelta({300, 400});
    list->Owner().SetActive(false);
    list->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(fades("Below"), -1) << "nothing is hidden";
}

TEST_F(HelperTests, ADragBelongsToTheViewThatScrollsThatWay) {
    OpenCanvas(R"(
      Outer:
        RectTransform: {_sizeDelta: 600 600}
        Graphic:
        ScrollView: {_content: Column}
        children:
          Column:
            RectTransform: {_anchorMin: 0.5 1, _anchorMax: 0.5 1, _pivot: 0.5 1, _sizeDelta: 600 2000}
            children:
              Inner:
                RectTransform: {_anchorMin: 0.5 1, _anchorMax: 0.5 1, _pivot: 0.5 1, _sizeDelta: 600 600}
                Graphic:
                NestedScrollRect: {_content: Row, _horizontal: true, _vertical: false}
                children:
                  Row: {RectTransform: {_anchorMin: 0 0.5, _anchorMax: 0 0.5, _pivot: 0 0.5, _sizeDelta: 2000 600}}
)");
    Frames(2);
    const auto outer = Find<Engine::ScrollView>("Outer"), inner = Find<Engine::ScrollView>("Inner");
    // Tells how far each view went along its own axis, then puts both back to the start so that
    // the next drag begins from rest. The row moves left when it scrolls, hence the minus.
    const auto drag = [&](std::vector<Vector2> steps) {
        Vector2 place{500, 500};
        Touch(place);
        for (const Vector2 step : steps) Touch(place = place + step);
        // Read while the finger is still down, so that no movement after the release is counted.
        const Vector2 moved{-inner->ContentOffset().X, outer->ContentOffset().Y};
        Lift(place);
        inner->StopMovement();
        outer->StopMovement();
        inner->SetHorizontalPosition(0);
        outer->SetVerticalPosition(1);
        return moved;
    };
    // The first drag begins sideways and then goes mostly up, the second begins upward and then
    // goes mostly sideways. Only the beginning may decide which view gets it.
    const Vector2 across = drag({{-40, 0}, {-40, 100}}), up = drag({{0, 40}, {-100, 40}});
    EXPECT_GT(across.X, 0);
    EXPECT_NEAR(across.Y, 0, 0.001f) << "it stays with whom it began";
    EXPECT_NEAR(up.X, 0, 0.001f);
    EXPECT_GT(up.Y, 0);
}

TEST_F(HelperTests, APressIsHeardOnce) {
    OpenCanvas("      Door: {template: ui/Button}\n");
    Frames(1);
    const auto door = Find<Engine::Button>();
    struct Listener {
        static void Open() { Engine::Sound::Play(Engine::LoadAsset<Engine::SoundEvent>("sounds/ChestOpen")); }
    };
    // Taking the log also empties it, so what sounded before the tap does not count.
    Engine::Sound::TakeLog();
    const Vector2 place = Rectangle("Door")->WorldBounds().Center();
    Tap(place);
    EXPECT_EQ(Engine::Sound::TakeLog(), std::vector<std::string>{"play sounds/Click"});
    // A screen binds its button anew.
    door->Clicked.Clear();
    door->Clicked.Add(Engine::Bind<&Listener::Open>());
    Tap(place);
    // The listener comes first and the click after it, and each is heard just once.
    EXPECT_EQ(Engine::Sound::TakeLog(), (std::vector<std::string>{"play sounds/ChestOpen", "play sounds/Click"}));
    // A click made by code must sound the same as one by finger.
    Util::ExtensionMethods::InteractableExtensionMethods::Click(door);
    EXPECT_EQ(Engine::Sound::TakeLog(), (std::vector<std::string>{"play sounds/ChestOpen", "play sounds/Click"}));
}

TEST_F(HelperTests, PromptsShowThePadInHand) {
    using namespace ControllerSupport;
    OpenCanvas(R"(
      Key: {template: ui/ButtonKey, ControllerButtonPrompt: {_buttonAction: Select}}
      Keys: {InputModeText: {_touchText: Finger, _xboxText: A, _playstationText: Cross}}
      Finger: {Graphic: }
      A: {Graphic: }
      Cross: {Graphic: }
)");
    Frames(1);
    // Joins the texts that are shown, the picture of the key if it has one enabled, and the name
    // of the button, so one comparison covers all three.
    const auto shown = [] {
        std::string names;
        for (const char* name : {"Finger", "A", "Cross"}) names += Thing(name)->IsActive() ? name : "";
        const auto key = Find<Engine::Image>("Key");
        return names + (key->IsEnabled() ? " " + key->Picture()->Key() : "") + " " +
            ControllerSupportManager::GetButtonName(ButtonAction::Select);
    };
    const auto take = [](InputDeviceType device, GamepadType pad) {
        // The device and the kind of pad are set before the event goes out, so that whoever hears
        // it finds both up to date.
        GameInput::SetCurrentDevice(device);
        GameInput::CurrentGamepadType = pad;
        GameInput::OnDeviceChanged.Invoke(device);
    };
    take(InputDeviceType::Gamepad, GamepadType::PlayStation);
    EXPECT_EQ(shown(), "Cross ui/buttons/psTouchpad Touchpad");
    take(InputDeviceType::Gamepad, GamepadType::Switch);
    // A Switch pad gets the texts and pictures of the Xbox one.
    EXPECT_EQ(shown(), "A ui/buttons/xboxSelect View");
    take(InputDeviceType::KeyboardMouse, GamepadType::Switch);
    // Without a pad the picture goes, but the name still follows the last kind of pad.
    EXPECT_EQ(shown(), "Finger View");
}

// A small screen for the cursor: it offers the choices on each frame and remembers the name of the
// last one picked.
class Menu : public Engine::Component {
public:
    UI::PadCursor Cursor{UI::PadCursor::Row};
    std::vector<Engine::Ref<Engine::Object>> Choices;
    std::string Chosen;

protected:
    void OnFrame() override {
        // Most frames pick nothing, and then the former choice has to stay.
        if (const auto choice = Cursor.Navigate(Choices)) Chosen = choice->Name();
    }

    REFLECTED
};
REFLECT(Menu, Engine::Component)
END

TEST_F(HelperTests, APadStandsOnOneOfTheChoicesThatAreShown) {
    using Engine::PadControl;
    // In a row "lrrd" stays at 0, goes to 1 and 2 and ignores down. In a ring the same way goes
    // from 0 back to 6, then to 0 and 1. With "rxr" choice 1 goes away under him, he stands on 2,
    // and one more step leads to 3.
    const struct {
        // A number gives a grid. With 3 the rows are 0 1 2, 3 4 5 and 6: "rrrd" stops at 2 and
        // goes down to 5. "rrddu" goes from 5 down to 6, the only one in the last row, and up from
        // there to 3.
        int Columns;
        const char* Way;  // x: the choice where he stands goes away
        const char* End;
    } cases[] = {
        {UI::PadCursor::Row, "", "0"},
        {UI::PadCursor::Row, "lrrd", "2"},
        {UI::PadCursor::Row, "rrrrrrr", "6"},
        {UI::PadCursor::Row, "rrrrrrx", "5"},
        {UI::PadCursor::Row, "rxr", "3"},
        {UI::PadCursor::Ring, "l", "6"},
        {UI::PadCursor::Ring, "lrrd", "1"},
        {UI::PadCursor::Column, "ddru", "1"},
        {UI::PadCursor::Column, "dddddr", "6"},
        {UI::PadCursor::Column, "ddddddlr", "6"},
        {3, "rrrd", "5"},
        {3, "rrddu", "3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.Way) + " with " + std::to_string(c.Columns));
        const auto menu = Engine::Object::Create("Menu")->Add<Menu>();
        menu->Cursor = UI::PadCursor(c.Columns);
        // A column whose last two stand side by side.
        for (int i = 0; i < 7; ++i) {
            menu->Choices.push_back(Engine::Object::Create(std::to_string(i)));
            // Choices 0 to 5 lie 100 apart below each other, and 6 lies to the right of 5. That is
            // why right leads from 5 to 6 in a column but does nothing higher up.
            menu->Choices.back()->SetPosition(i < 6 ? Engine::Vector3{0, -i * 100.0f, 0} : Engine::Vector3{100, -500, 0});
        }
        Frames(1);
        // Nothing may be selected before a pad is taken.
        EXPECT_FALSE(menu->Cursor.Selected()) << "he uses his fingers";
        TakeGamepad();
        for (const char* step = c.Way; *step; ++step) {
            if (*step == 'x') menu->Cursor.Selected()->SetActive(false);
            else
                Press(*step == 'r'     ? PadControl::DPadRight
                        : *step == 'l' ? PadControl::DPadLeft
                        : *step == 'u' ? PadControl::DPadUp
                                       : PadControl::DPadDown);
            // Gives the cursor a frame to leave a choice that has just gone away before the next
            // step.
            Frames(1);
        }
        Press(PadControl::A);
        EXPECT_EQ(menu->Chosen, c.End);
        // Back to the keyboard, so that the next case again starts with no pad in hand.
        ControllerSupport::GameInput::SetCurrentDevice(ControllerSupport::InputDeviceType::KeyboardMouse);
        // Otherwise this menu would go on reading the pad during the cases after it.
        menu->Owner().Destroy();
    }
}
