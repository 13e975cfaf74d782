/*
 * Plays one short talk through a real scene and checks what the player would see of it: fades,
 * letters coming in, answers filling their places. The constructor adds the script, opens the
 * canvas, finds the runner and both views by type and starts node A, so a test begins with the
 * line just about to appear. From there a test alternates between wishes of the player and time
 * going by, since fades and letters need frames to move.
 */
#include "engine/dialogue/DialogueRunner.h"
#include "engine/dialogue/LineView.h"
#include "engine/dialogue/OptionsListView.h"
#include "engine/dialogue/OptionView.h"
#include "engine/object/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// The views that the engine brings, on a runner.
class DialogueViewTests : public GameTest {
protected:
    DialogueViewTests() {
        AddContent("talks/Test.dialogue", R"(
node: A
Milena: Well <b>met</b>.  #a
-> One  #1
-> Two  <<if false>>  #2
-> Three  #3
    So be it.  #c
)");
        OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Talks: {DialogueRunner: {_views: [Line, Answers], _scriptFolder: talks}}
      Line:
        CanvasGroup:
        LineView: {_canvasGroup: Line, _speakerText: Line/Speaker, _lineText: Line/Text, _lettersPerSecond: 10, _fadeTime: 0.1}
        children: {Speaker: {UiText: }, Text: {UiText: }}
      Answers:
        CanvasGroup:
        OptionsListView: {_canvasGroup: Answers, _lastLineText: Answers/Last, _fadeTime: 0.1}
        children:
          Last: {UiText: }
          First: {Button: , OptionView: {_text: First}, UiText: }
          Second: {Button: , OptionView: {_text: Second}, UiText: }
          Third: {Button: , OptionView: {_text: Third}, UiText: }
)");
        Frames(1);
        Runner = FindFirst<DialogueRunner>();
        Line = FindFirst<LineView>();
        Answers = FindFirst<OptionsListView>();
        Runner->StartDialogue("A");
    }
    static float Alpha(const Ref<DialogueView>& view) { return view->Get<CanvasGroup>()->Alpha(); }
    static Ref<UiText> Text(const Ref<DialogueView>& view, const char* name) { return view->Owner().ChildByName(name)->Get<UiText>(); }

    Ref<DialogueRunner> Runner;
    Ref<LineView> Line;
    Ref<OptionsListView> Answers;
};

TEST_F(DialogueViewTests, TheFirstWishCompletesTheLineTheNextEndsIt) {
    EXPECT_EQ(Alpha(Line), 0);
    // At ten letters a second, half a second brings about five. The tolerance of one leaves room
    // for the fade and for whole frames.
    Seconds(0.5);
    EXPECT_EQ(Alpha(Line), 1);
    EXPECT_EQ(Text(Line, "Speaker")->Text(), "Milena");
    EXPECT_NEAR(Text(Line, "Text")->ShownLetters(), 5, 1);
    Line->UserRequestedAdvance();
    EXPECT_GE(Text(Line, "Text")->ShownLetters(), Text(Line, "Text")->LetterCount());
    Seconds(1);
    EXPECT_EQ(Alpha(Line), 1) << "waits for the player";
    Line->UserRequestedAdvance();
    // This wish comes while the line is already ending and must neither skip the answers nor hold
    // them up. The 0.3 seconds that follow have room for two fades of 0.1 each.
    Line->UserRequestedAdvance();
    Seconds(0.3);
    EXPECT_EQ(Alpha(Line), 0);
    EXPECT_EQ(Alpha(Answers), 1);
}

TEST_F(DialogueViewTests, AvailableAnswersFillThePlacesInOrder) {
    EXPECT_FALSE(Answers->Get<CanvasGroup>()->BlocksHits()) << "what nobody sees takes no taps";
    for (int i = 0; i < 2; ++i) {
        Frames(2);
        Line->UserRequestedAdvance();
    }
    Seconds(0.3);
    const auto place = [&](const char* name) { return Answers->Owner().ChildByName(name); };
    EXPECT_EQ(Text(Answers, "Last")->Text(), "Well <b>met</b>.");
    EXPECT_EQ(Text(Answers, "First")->Text(), "One");
    // Two fails its condition and takes no place, so Three moves up into Second and the third
    // place is switched off. Its id stays 3, from the tag in the script, whatever place it stands
    // in.
    EXPECT_EQ(Text(Answers, "Second")->Text(), "Three");
    EXPECT_FALSE(place("Third")->IsActive());
    EXPECT_EQ(place("Second")->Get<OptionView>()->TextId(), "3");
    EXPECT_TRUE(place("Second")->Get<OptionView>()->IsInteractable());
    place("Second")->Get<Button>()->Click();
    Seconds(0.3);
    EXPECT_EQ(Text(Line, "Text")->Text(), "So be it.");
    EXPECT_EQ(Alpha(Answers), 0);
    EXPECT_FALSE(place("Second")->Get<OptionView>()->IsInteractable());
}
