/*
 * Tests popups, notices, explanations, announcements and news one by one, mostly in tiny scenes
 * written into the test and twice in a whole world. A test opens its scene, asks something with a
 * callback that writes to Answers, acts by key, pad, touch or direct call, and compares what
 * TakeAnswers returns. Much depends on time: waits are chosen to lie just before or just after the
 * moment at which something should change, so altering one duration can make a test pass or fail
 * for another reason.
 */
#include "engine/draw/Sprite.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/scene/AssetStore.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/presentation/NotificationEntry.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DevNewsPanel.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/NewContentPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/framework/TimedLabel.h"
#include "game/util/NewContentData.h"
#include "game/util/NewContentManager.h"
#include "tests/game/ui/InterfaceTest.h"

using namespace UI;
using Engine::Key, Engine::PadControl;

class PopupTests : public InterfaceTest {
protected:
    // What the callbacks have reported so far, in order. An empty list after a press proves that
    // nobody was answered.
    std::vector<std::string> Answers;
    // Stands as owner in the callbacks handed to the popups, and lives as long as the test.
    Engine::Shared<Engine::SharedObject> Owner = Engine::MakeShared<Engine::SharedObject>();

    // Makes a callback that records question and answer together: Note("small") writes "small yes"
    // or "small no". The question is copied, since the callback runs later.
    Engine::Callback<void(bool)> Note(std::string question) {
        return {Owner, [this, question](bool yes) { Answers.push_back(question + (yes ? " yes" : " no")); }};
    }
    // The components are appended as they are below Popup, so their lines must be indented by
    // eight spaces like "active". The popup starts switched off.
    void OpenPopup(const std::string& components) {
        OpenScene("objects:\n  Canvas:\n    Canvas:\n    children:\n      Popup:\n        active: false\n" + components);
    }
    // Empties the list as well, so the next expectation sees just what came after this one.
    std::vector<std::string> TakeAnswers() { return std::exchange(Answers, {}); }
};

using Texts = std::vector<std::string>;

class ConfirmPopupTests : public PopupTests {
protected:
    ConfirmPopupTests() {
        OpenPopup(R"(
        ConfirmPopup: {_inputPriority: 10, _confirmButton: Yes, _cancelButton: No, _texts: [Message]}
        children:
          Message: {UiText: }
          Yes: {Button: {Clicked: [{target: Popup, call: Confirm}]}}
          No: {Button: }
)");
        Popup = Find<ConfirmPopup>();
    }
    Engine::Ref<ConfirmPopup> Popup;
};

// With 100 on the screen, a question of 0 is turned away and one of 100 takes its place. Neither
// "important" nor the first "small" gets an answer; only "urgent" does.
TEST_F(ConfirmPopupTests, QuestionsOfEqualOrHigherPriorityReplace) {
    Popup->QueryInput("important", Note("important"), 100);
    Popup->QueryInput("small", Note("small"), 0);
    EXPECT_EQ(Find<Engine::UiText>("Message")->Text(), "important");
    const int question = Popup->CurrentQuery();
    Popup->QueryInput("urgent", Note("urgent"), 100);
    EXPECT_NE(Popup->CurrentQuery(), question);
    // A direct call to Confirm counts at once, unlike the pad's presses in
    // OnePressAnswersOneQuestion.
    Popup->Confirm();
    EXPECT_EQ(TakeAnswers(), Texts{"urgent yes"});
    Popup->QueryInput("small", Note("small"), 0);
    // Hiding in this way answers neither yes nor no.
    Popup->ResetAndHide();
    EXPECT_FALSE(Popup->IsShown());
    EXPECT_EQ(TakeAnswers(), Texts{});
}

// The popup must hide and forget its priority before it calls back. Otherwise the second question
// would be refused because of the 100 of the first, or would be hidden together with it.
TEST_F(ConfirmPopupTests, AnAnswerMayAskTheNextQuestion) {
    Popup->QueryInput("first",
        {Owner,
            [this](bool) {
                EXPECT_FALSE(Popup->IsShown());
                Popup->QueryInput("second", Note("second"));
            }},
        100);
    Popup->Cancel();
    EXPECT_TRUE(Popup->IsShown());
    Popup->Confirm();
    EXPECT_EQ(TakeAnswers(), Texts{"second yes"});
}

TEST_F(ConfirmPopupTests, OnePressAnswersOneQuestion) {
    TakeGamepad();
    Popup->QueryInput("first", {Owner, [this](bool) { Popup->QueryInput("second", Note("second")); }});
    // A pad's press counts only when the question has stood for a while; half a second is enough.
    Seconds(0.5);
    // The first press answers "first", and its callback asks "second". The other two come too soon
    // for the new question and are lost, so nothing is noted.
    for (int i = 0; i < 3; ++i) Press(PadControl::A);
    Seconds(0.5);
    // Replacing a question starts the waiting time anew: the press right after it does nothing,
    // though the popup has been open for half a second.
    Popup->QueryInput("third", Note("third"));  // in the second one's place
    Press(PadControl::A);
    EXPECT_EQ(TakeAnswers(), Texts{});
    Seconds(0.5);
    Press(PadControl::A);
    EXPECT_EQ(TakeAnswers(), Texts{"third yes"});
}

TEST_F(ConfirmPopupTests, ANoThatGivesSomethingAwayWaitsForAReaderToo) {
    Popup->QueryInput("Do you go on from there?", Note("there"));
    // Escape after one second falls within the 1.5 and is ignored; after two it counts. The wait
    // belongs to this question alone, since the next one takes Escape at once.
    Popup->AwaitReader(1.5f);
    Seconds(1);
    Press(Key::Escape);
    EXPECT_EQ(TakeAnswers(), Texts{});
    Seconds(1);
    Press(Key::Escape);
    EXPECT_EQ(TakeAnswers(), Texts{"there no"});
    Popup->QueryInput("another", Note("another"));
    Press(Key::Escape);
    EXPECT_EQ(TakeAnswers(), Texts{"another no"});
}

TEST_F(ConfirmPopupTests, KeysAndPadsAnswer) {
    // Each case names the texts of both buttons, whether a pad is in hand, what is pressed, which
    // answers follow and whether the popup is still shown afterwards.
    struct Case {
        const char *Name, *Confirm, *Cancel;
        bool HasGamepad;
        std::function<void()> Do;
        Texts Answers;
        bool StaysOpen;
    };
    // An empty or blank text leaves its button out. If only the cancel button is left, the pad's A
    // presses it and the answer is no. The cases with a pad stand last, because nothing in the
    // loop puts the pad away again.
    const Case cases[] = {
        {"submit is a pad's", "Yes", "No", false, [&] { Press(Key::Return); }, {}, true},
        {"a key agrees", "Yes", "No", false, [&] { Press(Key::Digit1); }, {"? yes"}, false},
        {"escape cancels", "Yes", "No", false, [&] { Press(Key::Escape); }, {"? no"}, false},
        {"no cancel button, no cancelling", "Yes", "", false, [&] { Press(Key::Escape); }, {}, true},
        {"the pad begins on yes", "Yes", "No", true, [&] { Press(PadControl::A); }, {"? yes"}, false},
        {"right, then submit", "Yes", "No", true,
            [&] {
                Press(PadControl::DPadRight);
                Press(PadControl::A);
            },
            {"? no"}, false},
        {"one OK button as cancel", "", "OK", true, [&] { Press(PadControl::A); }, {"? no"}, false},
        {"no buttons at all", " ", "", true,
            [&] {
                Press(PadControl::A);
                Press(PadControl::B);
            },
            {}, true},
    };
    for (const Case& c : cases) {
        if (c.HasGamepad) TakeGamepad();
        Popup->QueryInput("?", Note("?"), c.Confirm, c.Cancel);
        // Without this pause the pad's presses would come too early to count.
        Seconds(0.5);
        c.Do();
        EXPECT_EQ(TakeAnswers(), c.Answers) << c.Name;
        EXPECT_EQ(Popup->IsShown(), c.StaysOpen) << c.Name;
        // Some cases leave their question standing, and it must not reach into the next one.
        Popup->ResetAndHide();
        Frames(1);
    }
    // A notice that nobody waits for.
    Popup->QueryInput("?", {}, "OK", "");
    Frames(2);
    // There is no cancel button here either, but with no callback waiting Escape may close the
    // popup.
    Press(Key::Escape);
    EXPECT_FALSE(Popup->IsShown());
}

TEST_F(PopupTests, TheInputPopupAsksForALine) {
    OpenPopup(R"(
        InputPopup: {_inputPriority: 10, _confirmButton: Yes, _cancelButton: No, _text: Message, _inputField: Field, _placeholderText: Hint}
        children:
          Message: {UiText: }
          Field: {TextField: }
          Hint: {UiText: }
          Yes: {Button: }
          No: {Button: }
)");
    const auto popup = Find<InputPopup>();
    const auto field = Find<Engine::TextField>();
    // The name is copied into the callback, so each answer tells which asking it belongs to. The
    // rules are letters and digits, at most five, with a blank description.
    const auto ask = [&](std::string name) {
        popup->QueryInput({Owner,
                              [this, name](InputPopupResponse response) {
                                  Answers.push_back(name + (response.wasSubmitted ? " '" + response.text + "'" : " cancelled"));
                              }},
            Engine::CharacterValidation::Alphanumeric, 5, "", " ");
        Frames(2);
    };
    ask("name");
    EXPECT_FALSE(Thing("Message")->IsActive()) << "blank descriptions take no room";
    field->StartTyping();
    // The hyphen is refused and the sixth letter finds no room: "Mi-lena" becomes "Milena" and
    // then "Milen".
    field->Type("Mi-lena");
    EXPECT_EQ(field->Text(), "Milen");
    popup->Submit();
    // Asking again starts with an empty field, so submitting at once gives '' and not the earlier
    // name.
    ask("empty");
    popup->Submit();
    EXPECT_EQ(TakeAnswers(), (Texts{"name 'Milen'", "empty ''"}));

    // On a pad: field above, two buttons below. Submit on the field starts typing.
    TakeGamepad();
    ask("pad");
    Press(PadControl::A);
    EXPECT_TRUE(field->IsTyping());
    // Typing has to end before the pad can move on from the field to the buttons.
    field->StopTyping();
    Press(PadControl::DPadDown);
    Seconds(0.2);
    // Down leads from the field to the buttons and right leads to No, so A cancels.
    Press(PadControl::DPadRight);
    Press(PadControl::A);
    EXPECT_EQ(TakeAnswers(), Texts{"pad cancelled"});

    // A cancel is meant for one question only.
    popup->QueryInput({Owner, [&](InputPopupResponse) { ask("second"); }}, Engine::CharacterValidation::None);
    Frames(2);
    Press(PadControl::B);
    EXPECT_EQ(TakeAnswers(), Texts{});
    EXPECT_TRUE(popup->Owner().IsActive());
}

TEST_F(PopupTests, TheSliderPopupAsksForANumber) {
    OpenPopup(R"(
        SliderPopup: {_inputPriority: 10, _confirmButton: Yes, _cancelButton: No, _text: Message, _slider: Slider, _minValueText: Least, _maxValueText: Most, _currentValueText: Now}
        children:
          Message: {UiText: }
          Slider:
            Slider:
              Changed: [{target: Popup, call: OnSliderValueChanged}]
          Least: {UiText: }
          Most: {UiText: }
          Now: {UiText: }
          Yes: {Button: }
          No: {Button: }
)");
    const auto popup = Find<SliderPopup>();
    const auto ask = [&](float from, float to, float start, bool whole) {
        popup->QueryInput({Owner,
                              [this](SliderPopupResponse response) {
                                  Answers.push_back((response.wasSubmitted ? "" : "cancelled ") + Engine::ToText(response.value));
                              }},
            from, to, start, whole, "Take", "Leave", "How many?");
        Frames(2);
    };
    // The slider starts at its upper end, so Right changes nothing and Left goes one whole step
    // down, from 9 to 8.
    ask(1, 9, 9, true);
    EXPECT_EQ(Find<Engine::UiText>("Most")->Text(), "9");
    Press(Key::Right);
    Press(Key::Left);
    EXPECT_EQ(Find<Engine::UiText>("Now")->Text(), "8");
    Press(Key::Return);
    // Without whole numbers a step from 1 leads to 1.2, a tenth of the range from 0 to 2.
    ask(0, 2, 1, false);
    Press(Key::Right);
    Press(Key::Return);
    ask(0, 2, 1, false);
    // A cancelled answer carries 0 and not the 1 at which the slider stood.
    Press(Key::Escape);
    EXPECT_EQ(TakeAnswers(), (Texts{"8", "1.2", "cancelled 0"}));
}

TEST_F(PopupTests, OneOfSeveralCardsIsChosen) {
    AddContent("templates/Card.yaml",
        "MultiOptionPopupEntry: {_title: Title, _body: Body}\nRectTransform:\nchildren:\n  Title: {UiText: }\n  Body: {UiText: }\n");
    OpenPopup(R"(
        MultiOptionPopup: {_inputPriority: 10, _header: Header, _text: Message, _entryTemplate: templates/Card, _entriesParent: Cards}
        children:
          Header: {UiText: }
          Message: {UiText: }
          Cards: {RectTransform: }
)");
    const auto popup = Find<MultiOptionPopup>();
    const auto ask = [&] {
        popup->QueryInput("A gift", "Choose", {{"Sword", ""}, {"Bow", ""}, {"Staff", ""}},
            {Owner, [this](int index) { Answers.push_back(std::to_string(index)); }});
        Frames(3);
    };
    // Without options there would be nothing to choose, so the popup stays closed and the callback
    // is not called.
    popup->QueryInput("Nothing", "", {}, {Owner, [this](int) { Answers.push_back("never"); }});
    EXPECT_FALSE(popup->Owner().IsActive());
    ask();
    ask();  // replaces the cards of the first
    EXPECT_EQ(Thing("Cards")->ChildCount(), 3);
    TakeGamepad();
    // Left from the first card goes round to the last. Indices count from zero, so that is "2".
    Press(PadControl::DPadLeft);
    Press(PadControl::A);
    ask();
    // The second card is clicked directly and answers "1". The asking that was replaced above
    // never answers.
    Engine::FindAll<MultiOptionPopupEntry>()[1]->OnClick();
    EXPECT_EQ(TakeAnswers(), (Texts{"2", "1"}));
    EXPECT_FALSE(popup->Owner().IsActive());
}

TEST_F(PopupTests, NoticesComeOneByOne) {
    // Both types share one object, so notices of either kind have to wait for each other.
    OpenScene(R"(
objects:
  Notices:
    NotificationsManager: {_notificationEntries: [{type: Normal, notificationEntry: Canvas/Notice}, {type: Rewards, notificationEntry: Canvas/Notice}]}
  Canvas:
    Canvas:
    children:
      Notice:
        active: false
        CanvasGroup:
        NotificationEntry: {titleText: Title, canvasGroup: Notice}
        children: {Title: {UiText: }}
)");
    const auto notices = Find<NotificationsManager>();
    // An empty text means that no notice is up.
    const auto shown = [&]() -> std::string { return Thing("Notice")->IsActive() ? Find<Engine::UiText>("Title")->Text() : ""; };
    const auto post = [&](const char* text, NotificationType type = NotificationType::Normal, bool spamProtection = true) {
        notices->AddNotification(text, type, spamProtection, {Owner, [this, text = std::string(text)] { Answers.push_back(text); }});
    };
    post("gold");
    // The same text in the same type is dropped as a repetition, while the next one has another
    // type and is kept. The callbacks run when a notice appears, so just one "gold" is noted right
    // after posting.
    post("gold");
    post("gold", NotificationType::Rewards);
    // The expectation comes before the call that raises the error. No entry in the scene serves
    // that type.
    ExpectError("notificationType");
    post("nobody shows this", NotificationType::DiscoveredArea, true);
    post("wood");
    EXPECT_EQ(TakeAnswers(), Texts{"gold"});
    // A notice stays for a little more than 3.7 seconds and less than 3.9. The second "gold"
    // therefore appears by 3.9, and "wood" is up at 7.7; had the repetition been queued, "gold"
    // would still be there.
    Seconds(3.7);
    EXPECT_EQ(shown(), "gold");
    Seconds(0.2);
    EXPECT_EQ(TakeAnswers(), Texts{"gold"});
    Seconds(3.8);
    EXPECT_EQ(shown(), "wood") << "a bad one is left out";
    Seconds(4);
    EXPECT_EQ(shown(), "");
    post("gold");
    EXPECT_EQ(shown(), "gold");
    post("wood");
    Seconds(1);
    // After one second "gold" would normally have almost three more. The beginning fight cuts it
    // short, and half a second later "wood" is up.
    Core::Signals::Signals::Get<Core::Signals::OnBattleInit>().Dispatch({});
    Seconds(0.5);
    EXPECT_EQ(shown(), "wood") << "a fight needs the room";
}

TEST_F(PopupTests, AnExplanationStaysUntilItIsReadOrSentAway) {
    OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Hint:
        active: false
        RectTransform: {_sizeDelta: 400 200}
        CanvasGroup: {_alpha: 0}
        TimedLabel: {_inputPriority: 5, _label: Text, _canvasGroup: Hint, _fadeInTime: 0.2, _stayTime: 1, _fadeOutTime: 0.2}
        children: {Text: {UiText: }}
      Above: {active: false, InputBlockingUi: {_hasInputPriority: true, _inputPriority: 10}}
)");
    const auto hint = Find<TimedLabel>();
    const auto isShown = [&](double after) {
        Seconds(after);
        return hint->Owner().IsActive();
    };
    // The second number is how long the text must at least be seen. The two sentences stay far
    // beyond the _stayTime of 1, and the Japanese one gets as long as the English one with far
    // fewer characters.
    const std::pair<const char*, double> texts[] = {
        {"Rage", 1}, {"<b>Poison</b>: it hurts again with each turn", 3}, {"毒：毎ターン体力が減ってゆく。", 3}};
    for (const auto& [text, secondsToRead] : texts) {
        SCOPED_TRACE(text);
        hint->ShowLabel(text);
        // For "Rage" the scene's times add up to 0.2 + 1 + 0.2 = 1.4 seconds, so it is there after
        // 1.1 and gone after 1.7.
        EXPECT_TRUE(isShown(secondsToRead + 0.1));
        EXPECT_FALSE(isShown(0.6)) << "it goes by itself";
    }
    auto& screen = static_cast<Engine::Touchscreen&>(Engine::Input::Connect(std::make_unique<Engine::Touchscreen>()));
    screen.PutDown(0, {500, 500});
    hint->ShowLabel("Rage");
    // Five seconds are far more than the 1.4 that the label would stay without the finger.
    EXPECT_TRUE(isShown(5)) << "his finger rests on what it explains";
    screen.Lift(0, {500, 500});
    EXPECT_FALSE(isShown(0.3));

    hint->ShowLabel("Rage");
    Frames(1);
    // This tap hits the label itself and leaves it open. The waits up to the next tap are 0.4 and
    // 0.3 seconds, short enough that the label does not yet go by itself and only the tap can
    // close it.
    Tap({500, 500});
    EXPECT_TRUE(isShown(0.4));
    // Its priority of 10 beats the label's 5, so it takes the Escape.
    Thing("Above")->SetActive(true);
    Frames(1);
    Press(Key::Escape);
    EXPECT_TRUE(isShown(0.3)) << "that press is for what lies above";
    Tap({500, 900});
    EXPECT_FALSE(isShown(0.3)) << "a tap beside it is heard in any case";
    Thing("Above")->SetActive(false);

    const std::function<void()> presses[] = {[&] { Press(Key::Escape); }, [&] { Press(Key::J); }, [&] { Press(PadControl::A); }};
    for (const auto& press : presses) {
        hint->ShowLabel("Rage");
        Frames(1);
        EXPECT_TRUE(hint->HasInput());
        press();
        // Input is given up at the press, while the label still needs its 0.2 seconds to fade out.
        EXPECT_FALSE(hint->HasInput()) << "the next press is for what lies below";
        EXPECT_FALSE(isShown(0.3));
    }
}

TEST_F(PopupTests, OnlyTheLastAnnouncementIsShown) {
    OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children: {Popup: {template: templates/NewContentPopup}}
  News:
    NewContentManager:
      _newContentData:
        - {_condition: {type: OrCondition}, _contentType: Event, _title: Game/OK, _body: Game/Close, _featureAssetReference: loading/chapel}
        - {_condition: {type: OrCondition}, _title: Game/Close, _body: Game/OK, _featureAssetReference: loading/road}
        - {_condition: {type: OrCondition}, _title: Game/Close, _body: Game/OK, _featureAssetReference: loading/nothing}
)");
    const auto popup = Find<NewContentPopup>();
    const auto& news = Find<::Util::NewContentManager>()->Entries();
    const auto picture = [] { return Thing("Picture")->Get<Engine::Image>()->Picture().Pointer(); };
    // The picture is loaded after Open returns. Closing in between must also stop the late
    // opening, or the popup would appear when the picture arrives.
    popup->Open(news[0]);
    popup->Close();
    Seconds(0.5);
    EXPECT_FALSE(popup->Owner().IsActive() || popup->IsOpenOrOpening() || NewContentPopup::IsAnyOpen())
        << "closed while its picture was on its way";

    // The first request is overtaken by the second, so the chapel has to be shown even if the
    // road's picture arrives later.
    popup->Open(news[1]);
    popup->Open(news[0]);
    EXPECT_TRUE(popup->IsOpenOrOpening());
    Seconds(0.5);
    EXPECT_TRUE(popup->Owner().IsActive() && NewContentPopup::IsAnyOpen());
    EXPECT_EQ(picture(), Engine::LoadAsset<Engine::Sprite>("loading/chapel").Pointer());
    EXPECT_TRUE(Thing("Event")->IsActive());
    EXPECT_FALSE(Thing("New")->IsActive());
    Press(Key::Escape);
    EXPECT_TRUE(popup->Owner().IsActive()) << "its button closes it";
    TakeGamepad();
    Press(PadControl::B);
    EXPECT_FALSE(popup->IsOpenOrOpening());

    // There is no such picture, yet the announcement opens with its title and text.
    popup->Open(news[2]);
    Seconds(0.5);
    EXPECT_TRUE(popup->Owner().IsActive()) << "the words count";
    ControllerSupport::GameInput::Instance->EnableGameplay();
    Press(Key::F);
    EXPECT_FALSE(popup->IsOpenOrOpening()) << "the key for the large button";
}

TEST_F(PopupTests, AnnouncementsComeOneByOneInAQuietMoment) {
    // Each announcement is due while its variable is true, and opening it sets the variable back
    // to false. That is what keeps it from coming again.
    const auto entry = [](const std::string& reason, const std::string& title) {
        return "        - {_condition: {type: YarnBoolCondition, _variableName: " + reason + ", _condition: true}, _title: " + title +
            ", _body: Game/OK, _featureAssetReference: loading/road, _customActionsOnOpen: [{type: AddRewardAction, reward: {rewardType: "
            "YarnBool, _yarnVariable: " +
            reason + ", _yarnBoolValue: false}}]}\n";
    };
    StartWorldWithInterface(
        "  News:\n    NewContentManager:\n      _newContentData:\n" + entry("$one", "Game/Yes") + entry("$two", "Game/No"));
    SettleWorld();
    const auto popup = UIManager::Current()->GenericNewContentPopup;
    // A variable that was never stored counts as not due.
    const auto due = [](const char* reason) {
        bool value = false;
        return Core::SaveManager::Instance->TryGetValue(reason, value) && value;
    };
    const auto raise = [](const char* reason) { Core::SaveManager::Instance->SetValue(reason, true); };
    ::Util::InputBlocking::Scope busy;
    busy.Block();
    // "$one" is raised twice while input is blocked, but it remains a single true value and is
    // announced once.
    for (const char* reason : {"$one", "$two", "$one"}) raise(reason);
    Seconds(0.5);
    EXPECT_FALSE(popup->IsOpenOrOpening());
    busy.Release();
    for (int i = 0; i < 2; ++i) {
        Seconds(0.5);
        EXPECT_TRUE(popup->Owner().IsActive());
        // One is still due while the first is open and none while the second is: 1 - 0 = 1, then 1
        // - 1 = 0. The order of the two is left open.
        EXPECT_EQ(due("$one") + due("$two"), 1 - i);
        popup->Close();
    }
    Seconds(0.5);
    EXPECT_FALSE(popup->IsOpenOrOpening()) << "each once";

    busy.Block();
    raise("$one");
    // The manager goes while its announcement waits for a quiet moment. Releasing the block must
    // then open nothing, and "$one" stays true because its reward was never given.
    Find<::Util::NewContentManager>()->Owner().Destroy();
    Frames(2);
    busy.Release();
    Seconds(0.5);
    EXPECT_FALSE(popup->IsOpenOrOpening() || !due("$one"));
}

TEST_F(PopupTests, NoticesStayUntilTheyCouldBeRead) {
    StartWorldWithInterface();
    SettleWorld();
    Seconds(5);  // until the place has been named
    const auto post = [this](const std::string& text) {
        Services::Instance->NotificationsManager->AddNotification(
            text, NotificationType::Rewards, true, {Owner, [this, text] { Answers.push_back(text); }});
    };
    const auto page = UIManager::Current()->GenericNewContentPopup;
    const auto shown = Services::Instance->NotificationsManager->Owner().ChildByName("Plain");
    post("90 Gold");
    Seconds(1);
    page->Owner().SetActive(true);
    post("60 XP");
    // Much longer than a notice normally stays, and still the first is up and the second has not
    // begun.
    Seconds(10);
    EXPECT_TRUE(shown->IsActive()) << "behind the page";
    EXPECT_EQ(TakeAnswers(), Texts{"90 Gold"});
    page->Close();
    // The time behind the page does not count. One second before it and 2.5 after it make 3.5, too
    // few for the next notice; with another half second it is 4, and "60 XP" appears.
    Seconds(2.5);
    EXPECT_EQ(TakeAnswers(), Texts{});
    Seconds(0.5);
    EXPECT_EQ(TakeAnswers(), Texts{"60 XP"});
}

TEST_F(PopupTests, NewsStandTheNewestFirst) {
    OpenScene("objects:\n  Canvas:\n    Canvas:\n    children: {News: {template: templates/NewsPage}}\n");
    const auto panel = Find<DevNewsPanel>();
    panel->Owner().SetActive(true);
    Frames(2);
    EXPECT_TRUE(Thing("Instead")->IsActive()) << "nobody has answered yet";

    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Backend"));
    Seconds(1);
    // The news come with this answer of the backend, so the panel is refreshed after it has had a
    // second to arrive.
    Backend::FirebaseWrapper::Instance->GetClientBootstrapData({}, {});
    Seconds(1);
    panel->RefreshDevNews();
    Frames(2);
    EXPECT_FALSE(Thing("Instead")->IsActive());
    // Writes the list as one line: the toggle's sign, the title and " open" where the body is
    // shown, with a semicolon after each entry.
    const auto listed = [&] {
        std::string all;
        for (const auto& entry : Thing("Content")->Children())
            all += entry->ChildByName("Head/Toggle")->Get<Engine::UiText>()->Text() +
                entry->ChildByName("Head/Title")->Get<Engine::UiText>()->Text() + (entry->ChildByName("Body")->IsActive() ? " open;" : ";");
        return all;
    };
    EXPECT_EQ(listed(), "[-]Your heroes are safe with us open;[+]A season of duels;[+]The gates are open;");
    TakeGamepad();
    // The pad begins on the newest entry, which stands open, and A folds it up. Down and A then
    // unfold the second, and the third stays as it was.
    Press(PadControl::A);
    Press(PadControl::DPadDown);
    Press(PadControl::A);
    EXPECT_EQ(listed(), "[+]Your heroes are safe with us;[-]A season of duels open;[+]The gates are open;");
}
