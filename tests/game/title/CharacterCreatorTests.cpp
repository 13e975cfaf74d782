/*
 * Plays through the character creator with clicks, pad, keyboard and finger, and follows the
 * finished character into the intro and on to the world. SetUp opens the scene and finds the view;
 * the tests call its methods or send input and compare the look it reports. For the pad, Place
 * tells where the highlight stands. The name and look that are handed on lie in static members of
 * the view, which is why they can still be read after the question is confirmed.
 */
#include "engine/draw/Sprite.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/object/Random.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/title/CharacterCreatorView.h"
#include "game/title/IntroSceneController.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "tests/game/title/TitleTest.h"

#include <gmock/gmock.h>

using Character::Gender;

class CharacterCreatorTests : public TitleTest {
protected:
    // The scene loads over several frames, so the loop waits for its name, but for 300 frames at
    // most. Two more seconds let it settle before the view is looked up.
    void SetUp() override {
        TitleTest::SetUp();
        OpenMenu();
        Engine::SceneLoader::Load("CreatorScene");
        for (int i = 0; i < 300 && Engine::Scene::Active().Name() != "CreatorScene"; ++i) Frames(1);
        Seconds(2);
        View = Engine::FindAll<UI::CharacterCreatorView>(true).at(0);
    }
    // Where a pad stands: on a colour, or else in a row.
    static std::string Place() {
        // A colour is marked by its size and a row by its tint. The comparison with 1.2f is exact,
        // so a button still growing or shrinking doesn't count.
        for (const auto& button : Engine::FindAll<Engine::Button>(true))
            if (button->Owner().LocalScale().X == 1.2f) return button->Owner().Path();
        for (const auto& image : Engine::FindAll<Engine::Image>())
            if (image->Color() == UI::CharacterCreatorView::RowHighlightColor) return image->Owner().Path();
        return "nowhere";
    }
    // Having no hair is a choice too, so it gets a name of its own and can be compared like a
    // style.
    std::string Hair() const { return View->Look()._frontHair ? View->Look()._frontHair->RuntimeKey() : "none"; }

    Engine::Ref<UI::CharacterCreatorView> View;
};

// Hair and height are kept for each body, while the skin colour is shared. He gets a style and a
// height, she gets others and a new skin colour, and back on his side only that colour may have
// changed.
TEST_F(CharacterCreatorTests, EachBodyKeepsItsFeaturesAndBothTheirColours) {
    View->NextHairStyle();
    const std::string his = Hair();
    View->NextHeight();
    const float height = View->Look()._height;
    View->ToggleBodyType();
    EXPECT_EQ(View->Look()._gender, Gender::Female);
    EXPECT_NE(Hair(), his);
    // Twenty steps are meant to be more than enough; the height has to stop at 200 and not begin
    // again from the bottom.
    for (int i = 0; i < 20; ++i) View->NextHeight();
    EXPECT_EQ(View->Look()._height, 200);
    const auto swatches = Engine::FindAll<Engine::Button>(true);
    const auto dark = std::find_if(
        swatches.begin(), swatches.end(), [](const auto& button) { return button->Owner().Path().ends_with("Skin/Swatches/9"); });
    (*dark)->Click();
    const auto skin = View->Look()._skinColor;
    View->ToggleBodyType();
    EXPECT_EQ(Hair(), his);
    EXPECT_EQ(View->Look()._height, height);
    EXPECT_EQ(View->Look()._skinColor, skin);
}

TEST_F(CharacterCreatorTests, NoneIsAStepOnlyForWhatOneMayLack) {
    const std::string nose = View->Look()._frontNose->RuntimeKey();
    int steps = 0;
    // Steps on until the first nose comes round again. An empty nose ends the loop too, and then
    // fails the check below; the count stops it after 50 steps.
    do View->NextNose();
    while (View->Look()._frontNose && View->Look()._frontNose->RuntimeKey() != nose && ++steps < 50);
    EXPECT_TRUE(View->Look()._frontNose) << "everybody has one";
    EXPECT_FALSE(View->Look()._frontScar);
    // One step back from none gives a scar, and one step forward from there gives none again, so
    // none lies in the ring between the last and the first.
    View->PreviousScars();
    EXPECT_TRUE(View->Look()._frontScar);
    View->NextScars();
    EXPECT_FALSE(View->Look()._frontScar);
}

TEST_F(CharacterCreatorTests, LocksKeepEverythingFromTheDice) {
    // A fixed seed gives the same rolls in every run, so a failure can be repeated.
    Engine::Random::Seed(5);
    View->RandomizeAppearance();
    for (const auto& lock : Engine::FindAll<Engine::Toggle>(true))
        if (lock->Name() == "Lock") lock->SetIsOn(true);
    // A copy, so that later rolls can't change what they are compared with.
    const auto before = View->Look();
    // One roll might hit the same values by luck; ten in a row hardly will.
    for (int i = 0; i < 10; ++i) View->RandomizeAppearance();
    EXPECT_EQ(View->Look()._gender, before._gender);
    EXPECT_EQ(View->Look()._height, before._height);
    EXPECT_EQ(View->Look()._skinColor, before._skinColor);
    EXPECT_EQ(View->Look()._frontHair, before._frontHair);
    EXPECT_EQ(View->Look()._frontScar, before._frontScar);
}

TEST_F(CharacterCreatorTests, APadReachesEveryRowAndColour) {
    using enum Engine::PadControl;
    // Each entry goes on from where the one before ended, so an entry can't be moved or left out
    // without changing those after it. The colours stand in lines of five: down from 1 leads to 6,
    // four to the right to 10, and one more to 6 of the iris, the start of the same line in the
    // next palette. Up from 7 leads to 2, and from there back to the rows.
    const struct {
        Engine::PadControl Button;
        int Times;
        const char* Place;
    } way[] = {
        {DPadUp, 1, "Rows/Body Type"},
        {DPadDown, 6, "Rows/Scars"},
        {DPadDown, 1, "Skin/Swatches/1"},
        {DPadDown, 1, "Skin/Swatches/6"},
        {DPadDown, 1, "Skin/Swatches/6"},  // nothing is below
        {DPadRight, 4, "Skin/Swatches/10"},
        {DPadRight, 1, "Iris/Swatches/6"},  // the line stays
        {DPadLeft, 1, "Skin/Swatches/10"},
        {DPadRight, 2, "Iris/Swatches/7"},
        {DPadUp, 1, "Iris/Swatches/2"},
        {DPadUp, 1, "Rows/Scars"},
        {RightShoulder, 1, "Rows/Hair Style"},
        {DPadDown, 3, "Hair Color/Swatches/1"},
        {RightShoulder, 2, "Name/Field"},
        {DPadDown, 1, "Name/House"},
        {LeftShoulder, 2, "Rows/Body Type"},
    };
    for (const auto& [button, times, place] : way) {
        for (int i = 0; i < times; ++i) Press(button);
        EXPECT_THAT(Place(), testing::HasSubstr(place));
    }
    // From Body Type six steps down lead to the scars and the seventh to the first skin colour.
    // Two to the right make it the third, and the step after the first pick the fourth.
    for (int i = 0; i < 7; ++i) Press(DPadDown);
    for (int i = 0; i < 2; ++i) Press(DPadRight);
    const auto pick = [&] {
        Press(A);
        return View->Look()._skinColor;
    };
    const auto skin = pick();
    Press(DPadRight);
    EXPECT_NE(pick(), skin);
}

TEST_F(CharacterCreatorTests, OnlyAProperNameGoesOnAndOnlyOnce) {
    const auto field = Engine::FindAll<Engine::TextField>(true).at(0);
    // Nothing at all, too short, and with a character that isn't allowed. Each try may bring up a
    // question, which is put away so that it can't stand in the way of the next.
    for (const char* name : {"", "Jo", "Jo\"hn"}) {
        field->SetText(name);
        View->TryStartGame();
        Question().Cancel();
        EXPECT_FALSE(UI::CharacterCreatorView::CharacterAppearanceData) << name;
    }
    field->SetText("Wilhelmina");
    View->TryStartGame();
    Question().Confirm();
    // Once confirmed, a second start must not ask again, and neither may the close button.
    View->TryStartGame();
    EXPECT_FALSE(Question().IsShown());
    View->CloseButtonPressed();
    EXPECT_FALSE(Question().IsShown()) << "too late to turn back";
    EXPECT_EQ(UI::CharacterCreatorView::CharacterName, "Wilhelmina");
    ASSERT_TRUE(UI::CharacterCreatorView::CharacterAppearanceData);
    EXPECT_FALSE(UI::CharacterCreatorView::CharacterAppearanceData->_equipmentItemVisuals) << "the clothes belong to the picture";
    for (int i = 0; i < 500 && Engine::Scene::Active().Name() != "IntroScene"; ++i) Frames(1);
    ASSERT_EQ(Engine::Scene::Active().Name(), "IntroScene");

    // He is told a story, which he may skip once he knows how.
    Seconds(1);
    const auto tale = Engine::FindAll<UI::IntroSceneController>().at(0);
    // The first skip comes before the sign is shown and the second 0.3 seconds after; neither may
    // count. Six seconds would be time enough to see the scene change if one did. After 0.7
    // seconds the sign is fully there, and the skip works.
    tale->SkipIntro();
    tale->ShowSkipIntro();
    Seconds(0.3);
    tale->SkipIntro();
    Seconds(6);
    EXPECT_EQ(Engine::Scene::Active().Name(), "IntroScene") << "the sign wasn't fully there";
    tale->ShowSkipIntro();
    Seconds(0.7);
    tale->SkipIntro();
    for (int i = 0; i < 600 && Engine::Scene::Active().Name() != "WorldScene"; ++i) Frames(1);
    EXPECT_EQ(Engine::Scene::Active().Name(), "WorldScene");
}

// Plays the part of the game's own listener for the keyboard, which ends typing by itself. Nobody
// may be typing, so the field can be missing.
static void CancelTyping(Engine::InputAction&) {
    if (const auto field = Engine::TextField::Typing()) field->Press(Engine::TypingKey::Cancel);
}

TEST_F(CharacterCreatorTests, TheWayBackLeadsOutOfTheNameFirst) {
    using enum Engine::PadControl;
    const auto field = Engine::FindAll<Engine::TextField>(true).at(0);
    for (int i = 0; i < 2; ++i) Press(RightShoulder);
    Press(A);
    ASSERT_TRUE(field->IsTyping());
    // While a name is being typed, B only ends the typing. The question about leaving must wait
    // for another press.
    Press(B);
    EXPECT_FALSE(field->IsTyping());
    EXPECT_FALSE(Question().IsShown());
    Press(A);
    Press(DPadDown);
    EXPECT_FALSE(field->IsTyping()) << "he is elsewhere";
    Press(DPadUp);

    // On a keyboard the field itself hears the key, too.
    Press(A);
    ASSERT_TRUE(field->IsTyping());
    // Now one Escape is heard twice, by this listener and by the view. The view must not take it
    // for a wish to leave just because typing has already ended. The listener is removed right
    // after, as the event is static and would keep it beyond this test.
    Engine::Input::ActionPerformed.Add(Engine::Bind<&CancelTyping>());
    Press(Engine::Key::Escape);
    Engine::Input::ActionPerformed.Remove(Engine::Bind<&CancelTyping>());
    EXPECT_FALSE(field->IsTyping());
    EXPECT_FALSE(Question().IsShown());
    Press(Engine::Key::Escape);
    EXPECT_TRUE(Question().IsShown());
}

TEST_F(CharacterCreatorTests, NothingStaysLitForAFinger) {
    Press(Engine::PadControl::DPadDown);
    // The shoulder isn't let go before the tap, so the highlight has to vanish even with a pad
    // control in use.
    Hold(Engine::PadControl::RightShoulder);
    Frames(1);
    EXPECT_THAT(Place(), testing::HasSubstr("Rows/Hair Style"));
    Tap({5, 5});
    EXPECT_EQ(Place(), "nowhere");
}

TEST_F(CharacterCreatorTests, OnATabletTheSheetCoversNeitherFigureNorButtons) {
    const auto man = Engine::FindAll<Character::HumanoidPuppetController>(true).at(0);
    const auto buttons = Engine::FindAll<Engine::Button>(true);
    const auto turn = std::ranges::find(buttons, "Turn Right", [](const auto& button) { return button->Owner().Name(); });
    // With a height of 1080 these widths are screens of 4:3, 16:10 and 16:9.
    for (const int width : {1440, 1728, 1920}) {
        Engine::Screen::Simulate(Engine::Screen::Device{1080, width, {}, Engine::DeviceOrientation::LandscapeLeft});
        Frames(3);
        // Read anew for each width, because the tap before has already turned him. If the sheet
        // lay over the button, the tap wouldn't reach it and he would look the same way as before.
        const auto before = man->GetLookDirection();
        Tap((*turn)->Owner());
        EXPECT_NE(man->GetLookDirection(), before) << width;
    }
    // The simulated screen is static as well, so it is reset for the tests that follow.
    Engine::Screen::Simulate({});
}
