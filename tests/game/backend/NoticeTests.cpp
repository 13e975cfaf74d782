/*
 * Checks the popups that the version check and the friendly challenges open, by comparing the
 * visible text and buttons with what a player should be offered. The fixture builds a small scene
 * with one ConfirmPopup and then creates the client. Shown() turns the popup into a single string,
 * and Say() sets the backend's reply and writes down each request. Tests look at Shown() once
 * inside the call and again after two frames, because the text changes when the reply comes.
 */
#include "engine/object/Application.h"
#include "engine/ui/Button.h"
#include "game/backend/VersionCheckPopup.h"
#include "game/backend/VersionStatus.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/backend/BackendTest.h"

using Backend::VersionCheckPopup;
using Backend::VersionStatus;
using Engine::Application;
using Engine::Cloud;
using Localization::LocalizationHelper;

// Static, because the callback given to SetProcessEnd captures nothing. It keeps its value between
// tests, so the fixture sets it to zero.
static int processEnds;

// What the client and the version check tell the player by themselves.
class NoticeTests : public BackendTest {
protected:
    NoticeTests() {
        OpenScene(R"(
objects:
  Interface:
    GlobalCanvas: {_confirmPopup: Popup}
    Canvas:
    children:
      Popup:
        active: false
        ConfirmPopup: {_confirmButton: Yes, _cancelButton: No, _texts: [Message, Message], _okLocalizedString: Game/OK}
        children:
          Message: {UiText: }
          Yes: {Button: }
          No: {Button: }
)");
        CreateClient();
        Frames(4);
        // The canvas instance comes from the scene, so this has to wait until the scene is open
        // and some frames have run.
        Popup = UI::GlobalCanvas::Instance->ConfirmPopup();
        processEnds = 0;
        Application::SetProcessEnd([] { ++processEnds; });
    }
    // The message and the buttons: "Sending the challenge... [Yes]"
    std::string Shown() const {
        if (!Popup->IsShown()) return "";
        std::string text = Popup->Text();
        // Hidden buttons don't appear here. " [Yes]" alone therefore means that the player can't
        // decline.
        for (const auto& button : Popup->Owner().FindAllBelow<Engine::Button>()) text += " [" + button->Owner().Name() + "]";
        return text;
    }
    static std::string Text(const char* entry) { return LocalizationHelper::GetLocalizedString(entry); }
    void Say(const char* reply) {
        Cloud::Simulated.Answer = [this, reply = Engine::Value::FromJson(reply)](
                                      const std::string& function, const Engine::Value& payload) {
            // The request is noted when it reaches the backend, before the client hears the reply.
            Answers.push_back(function + " " + payload.ToJson());
            return reply;
        };
    }

    Engine::Ref<UI::ConfirmPopup> Popup;
};

TEST_F(NoticeTests, AGameThatIsTooOldLeadsToTheStoreAndEnds) {
    const auto show = [](VersionStatus status) { VersionCheckPopup::Show(Engine::MakeShared<VersionStatus>(std::move(status))); };
    // Without a status, and with one that is supported and up to date, nothing is shown, even if
    // there is a message.
    VersionCheckPopup::Show({});
    show({true, false, "hello"});
    EXPECT_EQ(Shown(), "");

    // An empty message is replaced by the localized text about a new version.
    show({true, true, ""});
    EXPECT_EQ(Shown(),
        "\n<size=125%><b>" + Text("VersionChecker/UpdateAvailable") + "</b></size>\n\n" + Text("VersionChecker/NewVersion") +
            "\n\n [Yes] [No]");
    Popup->Cancel();
    EXPECT_TRUE(Application::OpenedAddresses().empty());
    EXPECT_EQ(Shown(), "");

    show({false, true, "Too <b>old</b>."});
    EXPECT_EQ(Shown(), "\n<size=125%><b>" + Text("VersionChecker/UpdateRequired") + "</b></size>\n\nToo <b>old</b>.\n\n [Yes]");
    // Another question must not push away the notice that the game is too old.
    Popup->QueryInput("Something else?", {}, 150);
    EXPECT_THAT(Shown(), testing::HasSubstr("Too <b>old</b>."));
    // Both answers end the game, since it can't go on in this version. The second flag is false
    // here: an unsupported version is enough.
    for (const bool answer : {true, false}) {
        show({false, false, "Too old."});
        processEnds = 0;
        Popup->FinishInput(answer);
        EXPECT_EQ(processEnds, 1);
    }
    // One opened address for each of the two answers in the loop; the optional update that was
    // cancelled above opened none.
    EXPECT_EQ(Application::OpenedAddresses().size(), 2u);
}

TEST_F(NoticeTests, AChallengeNeverLeavesThePlayerWithoutAButton) {
    const std::string sending = Text("PvpPanel/SendingFriendlyChallenge"), failed = Text("PvpPanel/FailedSendFriendlyChallenge") + " [No]";
    // The end of the payload, which the client adds by itself to the requests that start or accept
    // a challenge.
    const std::string client = R"("clientVersion":")" + Application::Version() + R"(","platform":"android"})";
    Say(R"({"matchId":"m","result":"sent"})");
    Backend->SendFriendlyChallenge("bob");
    // No button yet: until the reply brings the match id, there is nothing that could be revoked.
    EXPECT_EQ(Shown(), sending);
    Frames(2);
    EXPECT_EQ(Shown(), sending + " [Yes]");
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre(R"(challengeFriendlyMatch {"opponentId":"bob",)" + client));
    // With only [Yes] on show, Cancel() withdraws the challenge, using the id "m" from the reply.
    // The new text and the request are there before any frame runs.
    Popup->Cancel();
    EXPECT_EQ(Shown(), Text("PvpPanel/AbortingFriendlyChallenge")) << "whatever the answer";
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre(R"(revokeFriendlyChallenge {"matchID":"m"})"));
    // Lets the answer to the revocation arrive before the loop changes the reply.
    Frames(2);

    // None of these has a usable match id, and each must end in a message that can be closed.
    for (const char* reply : {"{}", R"({"matchId":null})", R"({"success":false})", "[]"}) {
        Say(reply);
        Backend->SendFriendlyChallenge("bob");
        Frames(2);
        EXPECT_EQ(Shown(), failed) << reply;
    }
    // Without a connection the failure comes inside the call, so the checks below need no frames.
    Cloud::Simulated.IsUnreachable = true;
    Backend->AbortFriendlyChallengeRequest("m");
    EXPECT_EQ(Shown(), Text("PvpPanel/FailedAbortFriendlyChallenge") + " [No]");
    Popup->Cancel();
    Backend->RespondToFriendlyChallenge("m", false);
    EXPECT_EQ(Shown(), "") << "who declines doesn't care";
    Backend->RespondToFriendlyChallenge("m", true);
    EXPECT_EQ(Shown(), failed);

    Cloud::Simulated.IsUnreachable = false;
    Say("{}");
    // Throws away the requests noted in the loop, so that only the acceptance is compared.
    TakeAnswers();
    Backend->RespondToFriendlyChallenge("m", true);
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre(R"(respondToFriendlyChallenge {"matchID":"m","response":"accept",)" + client));
}
