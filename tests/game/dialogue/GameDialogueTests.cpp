/*
 * Checks talks, from the written scripts to their effects in the world. The first tests compare
 * the scripts with the translations and with the written list of commands. The next ones play
 * talks in the village with keys, lines and answers. The last ones build small worlds around a
 * test script, to reach single rules of the runner, its views, the popups and the commands. Talks
 * advance as frames pass, so the helpers act first and then wait, and what is checked afterwards
 * depends on those waits.
 */
#include "engine/animate/Animator.h"
#include "engine/dialogue/DialogueActions.h"
#include "engine/dialogue/DialogueFormula.h"
#include "engine/dialogue/DialogueScripts.h"
#include "engine/dialogue/OptionView.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Gender.h"
#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/CustomLineView.h"
#include "game/dialogue/CustomOptionsListView.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dialogue/YarnBridge.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/ProxyDialogueNpc.h"
#include "game/world/scripting/Cutscene.h"
#include "game/world/scripting/StartDialogueAction.h"
#include "game/world/scripting/YarnEventTriggerManager.h"
#include "tests/game/ui/InterfaceTest.h"

#include <fstream>
#include <ranges>
#include <regex>
#include <sstream>

using Character::Player;
using Core::SaveManager;
using Engine::Localization;

// --- the scripts of the game ---

class DialogueContentTests : public WorldTest {};

TEST_F(DialogueContentTests, EveryLanguageSaysWhatTheScriptsSay) {
    Engine::DialogueScripts scripts(Engine::DialogueActions::Create());
    scripts.LoadAll();
    std::map<std::string, std::size_t> texts;  // how many values each is filled with
    for (const auto& [name, node] : scripts.Nodes())
        for (const auto& step : node.Steps) {
            // Lines and answers go into the same map by text id, each with the number of values
            // the script fills in.
            if (step.What == Engine::DialogueStep::Kind::Line) texts[step.Text.Id] = step.Text.Values.size();
            for (const auto& option : step.Options) texts[option.Text.Id] = option.Text.Values.size();
        }
    // If the scripts failed to load, the loops below would have nothing to check and pass; this
    // prevents it.
    EXPECT_GT(texts.size(), 10u);
    const auto words = Localization::Keys("en", "Dialogue");
    for (const auto& locale : Localization::Locales() | std::views::drop(1)) {
        const auto keys = Localization::Keys(locale.Code, "Dialogue");
        const auto expect = [&](const std::string& key) {
            // The search is binary, so it relies on Keys returning the keys in sorted order.
            EXPECT_TRUE(std::ranges::binary_search(keys, key)) << locale.Code << " lacks " << key;
        };
        for (const auto& [id, count] : texts) {
            expect(id);
            // Stands in for the real values, in the number that the script supplies: a line with
            // two values is filled with "x" and "x". A translation that cannot be filled with
            // these throws in the check below.
            const std::vector<Engine::SmartArgument> values(count, Engine::SmartArgument("x"));
            for (const std::string& language : {std::string("en"), locale.Code})
                EXPECT_NO_THROW(Localization::GetFor(language, "Dialogue", id, values)) << language << ", " << id;
        }
        for (const auto& key : words) expect(key);
        // The other direction: a translated key must belong to a script or to the English words,
        // so texts that no script uses any longer are noticed.
        for (const auto& key : keys) EXPECT_TRUE(texts.contains(key) || std::ranges::binary_search(words, key)) << "no script says " << key;
    }
}

// Writers find there all that a script can do.
TEST_F(DialogueContentTests, TheListOfCommandsIsWhole) {
    std::ostringstream text;
    text << std::ifstream("content/dialogue/README.md").rdbuf();
    const std::string list = text.str();
    const auto actions = Engine::DialogueActions::Create();
    // Guards the loop below, which would pass without a single check if no commands were
    // registered.
    EXPECT_GT(actions.Names().size(), 100u);
    // The name must follow a backtick and be followed by a space, a backtick or a bracket. So
    // "wait" is not taken as listed just because "wait_frames" is.
    for (const std::string& name : actions.Names())
        EXPECT_TRUE(std::regex_search(list, std::regex("`" + name + "[ `(]"))) << name << " is missing in content/dialogue/README.md";
}

// --- the world as players get it ---

class VillageTalkTests : public InterfaceTest {
protected:
    VillageTalkTests() {
        Find<ControllerSupport::GameInput>()->Owner().Destroy();  // the world brings its own
        // Gives the destroyed input a frame to disappear before the world brings its own.
        Frames(1);
        EnterWorld();
        Services::Instance->Player->Owner().SetPosition({0, -1.2f, 0});  // on the square, away from everybody
        Seconds(0.5);
        Runner = Services::Instance->DialogueRunner;
        Interface = Services::Instance->UIManager();
    }
    void StandBeside(const char* name) {
        // South-west of the character, at a distance of 0.92 times the root of 2, about 1.3. That
        // is the distance at which talks are held, so no walk comes before the talk.
        Services::Instance->Player->Owner().SetPosition(Thing(name)->Position() + Engine::Vector3{-0.92f, -0.92f});
        Seconds(0.2);
    }
    void GoOn() {
        const auto line = Find<UI::CustomLineView>();
        // Two requests a frame apart, followed by half a second in which the next line or the
        // answers can appear.
        for (int i = 0; i < 2; ++i) {
            line->UserRequestedAdvance();
            Frames(1);
        }
        Seconds(0.5);
    }
    std::string Answers() {
        std::string all;
        // Each id is followed by a space, the last one too, so the expected strings end in a
        // space. No answers give an empty string.
        for (const auto& answer : Engine::FindAll<Engine::OptionView>()) all += answer->TextId() + " ";
        return all;
    }
    void Answer(const std::string& id) {
        for (const auto& answer : Engine::FindAll<Engine::OptionView>())
            if (answer->TextId() == id) answer->Get<Engine::Button>()->Click();
        Seconds(0.5);
    }
    void Leave() {
        // The limit of twenty rounds keeps a talk that will not end from hanging the test.
        for (int i = 0; i < 20 && Runner->IsDialogueRunning(); ++i) {
            Press(Engine::Key::Escape);
            GoOn();
        }
        // A new talk is refused for a moment after the last one, so the next test step would come
        // too early without this wait.
        Seconds(1);
    }
    static bool IsTalking(const char* name) {
        return Find<Character::NPC>(name)->PuppetController()->GetActiveAnimator()->GetBool(Util::AnimatorStrings::IsTalking);
    }
    static std::string Said() { return Find<UI::CustomLineView>()->CurrentLine().TextId; }

    Engine::Ref<GameDialogueRunner> Runner;
    Engine::Ref<UIManager> Interface;
};

TEST_F(VillageTalkTests, WhoStandsNearCanBeTalkedToAndRemembers) {
    const auto button = Interface->InteractButton;
    // Taken before the talk, to compare with the closer view during it and the restored one after
    // it.
    const float size = CameraStuff::CameraController::Instance->GetOrthographicSize();
    EXPECT_FALSE(button->IsActive());
    StandBeside("Agnes");
    EXPECT_TRUE(button->IsActive());
    EXPECT_EQ(Interface->InteractButtonText->Text(), "Talk");
    Press(Engine::Key::F);
    Seconds(0.2);
    EXPECT_TRUE(Runner->IsDialogueRunning());
    // A running talk blocks saving from its start, before the first line is checked.
    EXPECT_FALSE(SaveManager::Instance->CanSave());
    Seconds(1.2);
    EXPECT_EQ(Said(), "agnes-frog");
    EXPECT_TRUE(ControllerSupport::GameInput::IsCurrentPriorityController(
        Engine::RefCast<ControllerSupport::IGameInputPriorityController>(Runner)));
    EXPECT_LT(CameraStuff::CameraController::Instance->GetOrthographicSize(), size) << "the camera comes closer";
    EXPECT_TRUE(IsTalking("Agnes"));
    GoOn();
    GoOn();
    EXPECT_EQ(Answers(), "agnes-ask-wares agnes-ask-woods agnes-ask-new agnes-leave ");
    Answer("agnes-ask-new");
    GoOn();
    GoOn();
    Answer("agnes-yes");
    GoOn();
    Answer("agnes-ask-coin");
    // Read before the line is passed, because the coin is given only when the talk goes on.
    const int gold = YarnBridge::GetPlayerGold();
    GoOn();
    EXPECT_EQ(YarnBridge::GetPlayerGold(), gold + 1);
    GoOn();
    // The list depends on what was said: agnes-ask-new was taken and agnes-ask-best now stands in
    // its place.
    EXPECT_EQ(Answers(), "agnes-ask-wares agnes-ask-woods agnes-ask-best agnes-leave ");
    Press(Engine::Key::Escape);
    Seconds(0.5);
    EXPECT_EQ(Said(), "agnes-bye") << "Cancel leaves";
    GoOn();
    EXPECT_FALSE(Runner->IsDialogueRunning());
    EXPECT_FALSE(IsTalking("Agnes"));
    // The camera needs time for its way back, so the size is compared only after this.
    Seconds(1.5);
    EXPECT_NEAR(CameraStuff::CameraController::Instance->GetOrthographicSize(), size, 0.01f);
    EXPECT_TRUE(SaveManager::Instance->HasVisitedNode("Agnes"));

    // The same key now opens with another line than the first time, because the node has been
    // visited.
    Press(Engine::Key::F);
    Seconds(0.5);
    EXPECT_EQ(Said(), "agnes-candle");
    Localization::Select("de");
    // The line on the screen is replaced without starting the talk again; the frames let the view
    // take up the new language.
    Frames(2);
    EXPECT_EQ(Find<UI::CustomLineView>()->Owner().ChildByName("Safe/Frame/Text")->Get<Engine::UiText>()->Text(),
        Localization::GetFor("de", "Dialogue", "agnes-candle"))
        << "the line follows the language";
}

TEST_F(VillageTalkTests, ACoinBuysACandleAndEarnsARing) {
    constexpr int CopperBand = 64;
    StandBeside("Bertram");
    // Without a coin first: this round must leave the question open, so that the second can ask it
    // again and pay.
    for (const bool hasCoin : {false, true}) {
        // AddGold takes a difference, so this sets an exact amount: with 3 coins and none wanted
        // it adds -3.
        YarnBridge::AddGold((hasCoin ? 1 : 0) - YarnBridge::GetPlayerGold());
        Press(Engine::Key::F);
        Seconds(0.5);
        GoOn();
        Answer("bertram-ask-grave");
        GoOn();
        GoOn();
        EXPECT_EQ(Answers(), hasCoin ? "bertram-give bertram-sorry " : "bertram-sorry ");
        Answer(hasCoin ? "bertram-give" : "bertram-sorry");
        GoOn();
        // Giving the coin leads to one more line than saying sorry does.
        if (hasCoin) GoOn();
        EXPECT_EQ(YarnBridge::HasItem(CopperBand), hasCoin);
        // Nothing is left in either round: in the first there was no coin, in the second it was
        // spent.
        EXPECT_EQ(YarnBridge::GetPlayerGold(), 0);
        // Once the coin is given, the question about the grave makes way for the quest; after a
        // refusal it is still there.
        EXPECT_EQ(
            Answers(), hasCoin ? "bertram-ask-who bertram-quest-90 bertram-leave " : "bertram-ask-who bertram-ask-grave bertram-leave ");
        Answer("bertram-leave");
        GoOn();
        Seconds(1);
    }
    YarnBridge::RemoveItem(CopperBand);
    EXPECT_FALSE(YarnBridge::HasItem(CopperBand));
}

TEST_F(VillageTalkTests, APressTooManyBeginsNothingNew) {
    StandBeside("Bertram");
    Press(Engine::Key::F);
    Seconds(0.5);
    // Pressing both keys in turn makes sure that F comes right behind the Escape that ends the
    // talk.
    while (Runner->IsDialogueRunning()) {
        Press(Engine::Key::Escape);
        Press(Engine::Key::F);
    }
    // For about 0.6 seconds after the end neither the key nor the button may begin a talk. After
    // another half second the key works again, so the pause is short and the presses during it do
    // not prolong it for good.
    for (int i = 0; i < 3; ++i) {
        Press(Engine::Key::F);
        Seconds(0.2);
        Interface->InteractPressed();
        EXPECT_FALSE(Runner->IsDialogueRunning());
    }
    Seconds(0.5);
    Press(Engine::Key::F);
    Seconds(0.2);
    EXPECT_TRUE(Runner->IsDialogueRunning());
}

TEST_F(VillageTalkTests, WhoStandsTooCloseOrBehindWalksBeforeThemAndSeesTheirFace) {
    StandBeside("Agnes");
    const auto agnes = Find<Character::NPC>("Agnes");
    const auto& player = Services::Instance->Player->Owner();
    // The first place is about 0.7 away and thus too close. The second is about 1.27 away, which
    // is nearly far enough, but lies to the north, behind her. Both need a walk.
    for (const Engine::Vector3 from : {Engine::Vector3{0.5f, -0.5f}, Engine::Vector3{-0.9f, 0.9f}}) {
        Services::Instance->Player->Owner().SetPosition(agnes->Owner().Position() + from);
        Seconds(0.2);
        Press(Engine::Key::F);
        EXPECT_TRUE(World::Cutscenes::Cutscene::AnyCutsceneRunning());
        // The walk comes first and the talk only when it has ended; the two never count as running
        // together here.
        EXPECT_FALSE(Runner->IsDialogueRunning());
        Seconds(3);
        EXPECT_NEAR(Engine::Vector2::Distance(player.Position(), agnes->Owner().Position()), 1.3f, 0.1f);
        EXPECT_TRUE(Runner->IsDialogueRunning());
        EXPECT_FALSE(World::Cutscenes::Cutscene::AnyCutsceneRunning());
        // Compares only the north-south part, as she may look south-east or south-west depending
        // on where the player ended.
        EXPECT_EQ(
            Character::LookDirectionExtensionMethods::GetNorthSouthComponent(agnes->GetLookDirection()), Character::LookDirection::South);
        // Ends the talk, since an open one would take the F of the next round.
        Leave();
    }
}

TEST_F(VillageTalkTests, WhoHurriesOnGivesNoAnswerThatHeHasNotRead) {
    StandBeside("Agnes");
    Press(Engine::Key::F);
    Seconds(1.5);
    const auto answers = Find<UI::CustomOptionsListView>()->Get<Engine::CanvasGroup>();
    // Hurries through the lines until the answers take input. The limit ends the loop if they
    // never come, and the assertion after it then fails.
    for (int i = 0; i < 500 && !answers->BlocksHits(); ++i) Press(Engine::Key::Return);
    ASSERT_TRUE(answers->BlocksHits());
    // These presses come so soon after the answers appeared that they still belong to the lines
    // before. None of them may choose; a single one after 0.2 seconds does.
    for (int i = 0; i < 10; ++i) Press(Engine::Key::Return);
    EXPECT_TRUE(answers->BlocksHits());
    Seconds(0.2);
    Press(Engine::Key::Return);
    EXPECT_FALSE(answers->BlocksHits()) << "now he means it";
}

TEST_F(VillageTalkTests, WhoWritesInTheChatKeepsHisFieldWhileAnswersWait) {
    StandBeside("Bertram");
    Press(Engine::Key::F);
    Seconds(0.5);
    GoOn();
    const std::string answers = Answers();
    // Without answers waiting there would be nothing that could take the key away from the field.
    ASSERT_FALSE(answers.empty());
    Interface->ChatView->Open();
    const auto field = Engine::Object::Create("Field", &Interface->ChatView->Owner())->Add<Engine::TextField>();
    Frames(1);
    field->StartTyping();
    // Return would choose an answer if the answers still listened. Both the typing and the list of
    // answers must stay as they were.
    Press(Engine::Key::Return);
    EXPECT_TRUE(field->IsTyping());
    EXPECT_EQ(Answers(), answers);
}

TEST_F(VillageTalkTests, WhoeverSpeaksToHimIsHeardThoughHeOpensAPage) {
    StandBeside("Bertram");
    // Once the page is open before the talk starts, once the key for it comes during the talk.
    // Either way no page may cover the talk.
    for (const bool isPageFirst : {true, false}) {
        SCOPED_TRACE(isPageFirst);
        if (isPageFirst) Press(Engine::Key::J);
        EXPECT_EQ(Interface->HasOpenView(), isPageFirst);
        Runner->StartDialogue("Bertram");
        if (!isPageFirst) Press(Engine::Key::J);
        EXPECT_FALSE(Interface->HasOpenView());
        Seconds(1);
        const std::string said = Said();
        for (int i = 0; i < 2; ++i) Press(Engine::Key::Return);
        Seconds(0.5);
        // What follows the line may be another line or the answers, so either one counts as
        // progress.
        EXPECT_TRUE(Said() != said || !Answers().empty()) << "its keys work";
        Leave();
    }
}

TEST_F(VillageTalkTests, TheWorldMayCloseInTheMiddleOfATalk) {
    StandBeside("Bertram");
    Press(Engine::Key::F);
    Seconds(0.5);
    ASSERT_EQ(Said(), "bertram-hello");
    OpenScene("objects:\n  Nothing:\n");
    Frames(5);
    // The question is static and can be asked although the world with its runner is gone. It must
    // not go on answering yes, or the next scene would be treated as if someone were talking.
    EXPECT_FALSE(GameDialogueRunner::IsDialogueScheduledOrRunning());
}

// --- the runner and its views ---

class GameDialogueTests : public InterfaceTest {
protected:
    void Open(std::string_view script) {
        AddContent("dialogue/Test.dialogue", script);
        StartWorld(1, R"(
  People: {NPCManager: }
  Talks: {GameDialogueRunner: {_views: [Canvas/Line, Canvas/Answers]}}
  Canvas:
    Canvas:
    children:
      Line: {CanvasGroup: , CustomLineView: {_canvasGroup: Canvas/Line, _lineText: Canvas/Line/Text}, children: {Text: {UiText: }}}
      Answers:
        CanvasGroup:
        CustomOptionsListView: {_canvasGroup: Canvas/Answers, _lastLineText: Canvas/Answers/Last}
        children: {Last: {UiText: }, Answer: {Button: , OptionView: {_text: Canvas/Answers/Answer}, UiText: }}
  Near: {position: 3 0, Body: {_kind: Kinematic}, NPC: {_name: Voice, _shouldTurnToPlayer: true}}
  Far: {position: 9 0, NPC: {_name: Voice, _puppetController: Far/Figure}, children: {Figure: {template: characters/Person}}}
  Sign: {position: 0 5, ProxyDialogueNpc: {_name: Voice}}
)");
        Runner = Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
        SettleWorld();
        Services::Instance->Player->Owner().SetPosition({0, 0});
    }
    Engine::Ref<GameDialogueRunner> Runner;
};

TEST_F(GameDialogueTests, TheNearestOfANameSpeaks) {
    Open("node: A\nVoice: One.  #t1\nTwo.  #t2\n");
    const struct {
        Engine::Vector3 Player;
        const char* Npc;
    } cases[] = {{{0, 0}, "Near"}, {{8, 0}, "Far"}, {{0, 4}, nullptr}};
    for (const auto& [place, npc] : cases) {
        Services::Instance->Player->Owner().SetPosition(place);
        // Starts from a known speaker, so that a null result shows the old one was really
        // replaced.
        Runner->LastSpeakingNpc = Find<Character::NPC>("Far");
        Runner->StartDialogue("A");
        Frames(2);
        EXPECT_EQ(Runner->LastSpeakingNpc, npc ? Find<Character::NPC>(npc) : nullptr) << place.X;
        // The lines are never passed, so the talk would stay open; switching the runner off and on
        // ends it for the next case.
        Runner->SetEnabled(false);
        Runner->SetEnabled(true);
    }
    // With these four switches off, nothing needs the speaker. The player still stands next to
    // Sign, where a search would give null, so Far staying in place shows that none was made.
    Runner->PlayerFaceNpc = Runner->NpcFacePlayer = Runner->UseTalkAnimationForSpeakers = Runner->DefaultCameraFocusToNpc = false;
    Runner->LastSpeakingNpc = Find<Character::NPC>("Far");
    Runner->StartDialogue("A");
    Frames(2);
    EXPECT_EQ(Runner->LastSpeakingNpc, Find<Character::NPC>("Far")) << "nobody cares who speaks";
}

TEST_F(GameDialogueTests, TooManyAnswersOrNoneEndTheTalk) {
    Open(R"(
node: Many
-> 1 <<if true>> #a1
-> 2 <<if true>> #a2
-> 3 <<if true>> #a3
-> 4 <<if true>> #a4
-> 5 <<if true>> #a5
-> 6 <<if false>> #a6
node: None
-> 1 <<if false>> #b1
)");
    // The message counts the sixth answer too, although its condition is false; the five that are
    // left are still more than four. The error is announced before the talk that causes it.
    ExpectError("Dialogue Options had 6 entries,  more than the max allowed entries of 4.");
    Runner->StartDialogue("Many");
    Frames(3);
    // Here the single answer exists but its condition is false, which is reported differently from
    // too many.
    ExpectError("Dialogue Options had no available entries.");
    Runner->StartDialogue("None");
    Frames(3);
    EXPECT_FALSE(Runner->IsDialogueRunning());
}

TEST_F(GameDialogueTests, AnotherLanguageBringsNoLineOfAnEarlierTalk) {
    Open("node: A\nOne.  #t1\nnode: B\n-> Yes  #y\n");
    Runner->StartDialogue("A");
    for (int i = 0; i < 3; ++i) {
        Seconds(0.5);
        // Asks the views directly, as a player would by key, until the one line of A is over.
        for (const auto& view : Runner->Views()) view->UserRequestedAdvance();
    }
    Seconds(0.5);
    ASSERT_FALSE(Runner->IsDialogueRunning());
    Runner->StartDialogue("B");
    Seconds(1);
    const auto last = Thing("Last")->Get<Engine::UiText>();
    // B begins with an answer and has no line of its own, so the field for the last line must be
    // empty and not show "One." from A.
    EXPECT_EQ(last->Text(), "");
    // A change of language makes the views fetch their texts anew; this must not bring back the
    // line of the talk before.
    Localization::Select("de");
    Seconds(1);
    EXPECT_EQ(last->Text(), "");
    Localization::Select("en");
}

TEST_F(GameDialogueTests, AScheduledTalkCountsFromTheFirstMoment) {
    Open("node: A\n<<center_camera>>\n<<wait_frames 10>>\n");
    const auto action = Engine::MakeShared<World::Actions::StartDialogueAction>("A", nullptr, false, false);
    const auto isBusy = [] { return GameDialogueRunner::IsDialogueScheduledOrRunning(); };
    action->Invoke();
    EXPECT_TRUE(isBusy() && !Runner->IsDialogueScheduled) << "without delay it just begins";
    EXPECT_TRUE(Runner->ForceUseDialogueCameraZoom);
    Frames(2);
    EXPECT_TRUE(Runner->CenterCameraOnSpeaker);
    // More frames than the ten the script waits for, so the talk has ended by now.
    Frames(15);
    EXPECT_FALSE(isBusy() || Runner->CenterCameraOnSpeaker || Runner->ForceUseDialogueCameraZoom) << "what a talk changed is as before";
    EXPECT_GT(Services::Instance->LastDialogueEndOrBattleEndTime, 0);
}

class AskingTalkTests : public InterfaceTest {
protected:
    void Open(const std::string& script) {
        AddContent("dialogue/Test.dialogue", script);
        StartWorldWithInterface("  People: {NPCManager: }\n  Talks: {GameDialogueRunner: }\n  Bob: {position: 3 0, NPC: {_name: Bob}}\n");
        Runner = Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
        SettleWorld();
    }
    template <class T>
    static T ValueOf(const char* variable) {
        // Starts from the default value, so a variable that is missing reports a failure and still
        // returns something defined.
        T value{};
        EXPECT_TRUE(SaveManager::Instance->TryGetValue(variable, value)) << variable;
        return value;
    }

    Engine::Ref<GameDialogueRunner> Runner;
};

// Whatever else wants to be answered first, the story goes on with the player's own answer.
TEST_F(AskingTalkTests, AQuestionWaitsUntilItWasAnswered) {
    Open(R"(
node: Ask
<<declare $yes = false>>
<<declare $card = 0>>
<<confirmation_popup Game/Confirm $yes>>
<<multi_option_popup Game/Confirm Game/Confirm $card Game/Yes Game/Yes Game/No Game/No>>
)");
    const auto question = UIManager::Current()->ConfirmPopup;
    // Another question is already open when the script asks its own. The script must wait for this
    // one to close and then show "Confirm".
    question->QueryInput("The server is full.", {}, "", "OK", UI::ConfirmButtonStyle::Green, 100);
    Runner->StartDialogue("Ask");
    Frames(5);
    EXPECT_EQ(question->Text(), "The server is full.");
    question->Cancel();
    Frames(5);
    ASSERT_EQ(question->Text(), "Confirm");
    // Now the other question pushes the script's one aside. Cancelling it must not count as the
    // answer to the script, whose question has to come back.
    question->QueryInput("Another one?", {}, "Yes", "No");  // takes its place
    question->Cancel();
    Frames(5);
    ASSERT_TRUE(question->IsShown());
    question->Confirm();
    Frames(5);
    // The variable was declared false and two foreign questions were cancelled, so true can come
    // only from the confirmation.
    EXPECT_TRUE(ValueOf<bool>("$yes"));

    const auto cards = UIManager::Current()->MultiOptionPopup;
    const auto choose = [&](std::size_t card) { cards->Owner().FindAllBelow<UI::MultiOptionPopupEntry>().at(card)->OnClick(); };
    cards->QueryInput("Another one?", "", {{"Left", ""}}, [](int) {});
    Frames(1);
    // Choosing a card of the other popup answers that popup alone; the script keeps waiting for
    // its own.
    choose(0);
    Frames(5);
    ASSERT_TRUE(Runner->IsDialogueRunning());
    Press(Engine::Key::Digit2);
    Frames(5);
    EXPECT_FALSE(Runner->IsDialogueRunning());
    // The second card has the index 1. The variable was declared 0, and the card chosen in the
    // other popup was 0 as well, so a mix-up would show. Script numbers are read as float.
    EXPECT_EQ(ValueOf<float>("$card"), 1);
}

TEST_F(AskingTalkTests, WhoGoesWhileHeSpeaksLeavesTheTalkToTheOthers) {
    Open("node: A\nBob: One.  #t1\nBob: Two.  #t2\n<<set_look_direction Bob North>>\n");
    Runner->LastSpeakingNpc = Find<Character::NPC>("Bob");
    Runner->StartDialogue("A");
    Frames(3);
    // Asking for the talk again while it runs must not leave a second one behind or disturb the
    // first.
    Runner->StartDialogue("A");  // asked twice
    // Bob goes in the middle of his own line. One more line of his and a command that turns him
    // are still to come, and the talk has to reach its end without him.
    Thing("Bob")->Destroy();
    Frames(3);
    for (int i = 0; i < 6 && Runner->IsDialogueRunning(); ++i) {
        for (const auto& view : Runner->Views()) view->UserRequestedAdvance();
        Frames(3);
    }
    // A talk stuck on the missing speaker would show here, and in the next check as a game that
    // cannot be saved.
    EXPECT_FALSE(GameDialogueRunner::IsDialogueScheduledOrRunning());
    EXPECT_TRUE(SaveManager::Instance->CanSave());
}

// --- what scripts may call ---

TEST_F(GameDialogueTests, FunctionsAnswerScripts) {
    Open("node: A\n");
    const auto player = Services::Instance->Player;
    player->Gender = Character::Gender::Female;
    YarnBridge::AddGold(50 - YarnBridge::GetPlayerGold());
    (*SaveManager::Instance->SaveDataDTO->defeatedEnemies)[static_cast<Character::NpcID>(3)] = 7;
    // The formulas below look up their functions in this set, the same kind that the scripts are
    // loaded with.
    const auto actions = Engine::DialogueActions::Create();
    // Results are compared as text, so numbers, truth values and names fit in one table. With 50
    // gold a price of 50 is affordable and 51 is not. Enemy 3 was defeated 7 times and is found by
    // number and by name, so the sum is 7 + 7 = 14. Names nobody knows give 0 instead of an error,
    // and "ho ly" still leads to Holy.
    const struct {
        const char* Formula;
        const char* Result;
    } cases[] = {
        {"get_player_gold()", "50"},
        {"can_afford(50)", "True"},
        {"can_afford(51)", "False"},
        {"get_player_gender()", "Female"},
        {"gendered_his_her()", "her"},
        {"gendered_Lad_Lass()", "Lass"},
        {"gendered_mullo_muli()", "Muli"},
        {"get_platform()", "Mobile"},
        {"get_character_stat(\"PlayerCharacter\", \"primarycurrency\")", "50"},
        {"get_character_stat(\"Nobody\", \"Health\")", "0"},
        {"get_character_stat(\"PlayerCharacter\", \"Charm\")", "0"},
        {"defeated_enemies(\"3\") + defeated_enemies(\"goblin\")", "14"},
        {"defeated_enemies(\"Unicorn\")", "0"},
        {"get_localized_damage_type(\"ho ly\")", "Holy"},
        {"get_localized_damage_type(\"Fire\")", "Fire"},
        {"has_visited_node(\"A\")", "False"},
        {"get_times_entered_dungeon()", "0"},
        {"is_following_player(\"Far\")", "False"},
    };
    // The formulas use no variables, so the lookup handed to Compute returns an empty value.
    for (const auto& [formula, result] : cases)
        EXPECT_EQ(
            Engine::DialogueFormula(formula, actions).Compute([](const std::string&) { return Engine::DialogueValue(); }).ToText(), result)
            << formula;
    player->Gender = Character::Gender::Both;
    // There are forms for two genders; for a value beyond them the function throws rather than
    // picking one.
    EXPECT_THROW(YarnBridge::Gendered("lad", "lass"), Engine::OutOfRangeError);
}

static int calls = 0;
// A free function, so the listener needs no object, and the count has to live outside the test.
static void Count() { ++calls; }

TEST_F(GameDialogueTests, CommandsChangeTheWorld) {
    Open(R"(
node: A
<<set_look_direction Near north>>
<<set_look_direction Far NorthWest>>
<<set_character_health Near 4>>
<<set_should_turn_to_player Near false>>
<<set_character_stat PlayerCharacter focus 3>>
<<trigger_event Bell>>
<<trigger_event Silence>>
<<start_cutscene Bell>>
<<move_object_to Far Sign>>
<<start_following_player Near>>
<<wait_frames 0>>
<<add_xp 7>>
)");
    // Taken before the script runs, since the experience is checked as a difference.
    const int experience = Player::Current()->XP();
    // The count is static and keeps its value between runs within one process.
    calls = 0;
    Util::YarnEventTriggerManager::AddListener("Bell", Engine::Bind<&Count>());
    const auto near = Find<Character::NPC>("Near"), far = Find<Character::NPC>("Far");
    // The script writes "north" for Near in small letters, which is not accepted, so this
    // direction has to survive the talk.
    const auto before = near->GetLookDirection();
    Runner->StartDialogue("A");
    // Enough for the whole script: waiting for 0 frames must not hold it up, and add_xp stands
    // behind that wait to show that the script went on.
    Frames(2);
    EXPECT_FALSE(Runner->IsDialogueRunning());
    EXPECT_EQ(near->GetLookDirection(), before) << "directions are written exactly";
    EXPECT_EQ(far->GetLookDirection(), Character::LookDirection::NorthWest);
    EXPECT_EQ(near->Health(), 4);
    EXPECT_FALSE(near->_shouldTurnToPlayer);
    EXPECT_TRUE(near->IsFollowingPlayer);
    EXPECT_EQ(Player::Current()->GetCharacterStat(Character::CharacterStat::Focus), 3);
    EXPECT_EQ(Player::Current()->XP(), experience + 7);
    // Bell rang once through trigger_event and once through start_cutscene, though no scene bears
    // that name here. Silence has no listener and passes without an error.
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(far->Owner().Position(), Thing("Sign")->Position());
    // A new binding of the same function is enough to remove the listener; the event after it must
    // leave the count at 2.
    Util::YarnEventTriggerManager::RemoveListener("Bell", Engine::Bind<&Count>());
    Util::YarnEventTriggerManager::Invoke("Bell");
    EXPECT_EQ(calls, 2);
}
