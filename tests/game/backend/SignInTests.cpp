/*
 * Drives the backend client against a simulated cloud and checks who counts as signed in after a
 * start, a refusal, a logout and a pause. Sign-ins are answered as frames pass, so the tests make
 * a call, step some frames and then compare the state and the user ID. Callbacks add their words
 * to one shared list, and taking it empties it, so an expectation covers what came since the last
 * taking. Switches on the simulated cloud must be set before the calls they are to affect.
 */
#include "engine/object/Application.h"
#include "game/core/HelperMethods.h"
#include "tests/game/backend/BackendTest.h"

using Engine::Cloud;

class SignInTests : public BackendTest {
protected:
    // "ready ok" while somebody is signed in.
    std::string State() const {
        // The three flags are read independently, so a bare "ready" means a started client with
        // nobody signed in and no attempt under way.
        return std::string(Backend->Initialized() ? "ready" : "starting") + (Backend->AuthOK() ? " ok" : "") +
            (Backend->IsSigningIn() ? " signing in" : "");
    }
    // A refusal arrives through the success callback too, as false.
    Client::OnSuccess<bool> SignedIn() {
        return {_owner, [this](bool succeeded) { Answers.push_back(succeeded ? "signed in" : "refused"); }};
    }
};

TEST_F(SignInTests, TheFirstStartMakesAGuestWhoStays) {
    const std::string guest = Backend->UserID();
    EXPECT_FALSE(guest.empty());
    EXPECT_EQ(ReportedUser(), guest);
    EXPECT_FALSE(Backend->IsSignedInWithAccount());
    Restart();
    EXPECT_EQ(State(), "starting");
    Frames(4);
    EXPECT_EQ(Backend->UserID(), guest);
    EXPECT_EQ(State(), "ready ok");
}

TEST_F(SignInTests, TheClientIsReadyWhileItStillSignsIn) {
    // With no saved session to return to, the restarted client has to sign in anew and passes
    // through the middle state.
    std::filesystem::remove(DataFolder / "session.json");
    Restart();
    std::vector<std::string> states{State()};
    for (int i = 0; i < 6; ++i) {
        Frames(1);
        // Only changes are recorded, so it doesn't matter how many of the six frames a state
        // lasts.
        if (State() != states.back()) states.push_back(State());
    }
    EXPECT_THAT(states, testing::ElementsAre("starting", "ready signing in", "ready ok"));
}

TEST_F(SignInTests, WithoutItsServicesTheClientStaysSilent) {
    Restart();
    Cloud::Simulated.HasDependencies = false;
    CreateClient();
    Frames(10);
    EXPECT_EQ(State(), "starting");
    // Logout takes no callback, so the two answers below belong to the two requests after it.
    Backend->Logout();
    Backend->FetchPlayerOnlineName({}, Failed());
    Backend->GetServerTime({}, Failed());
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("Hard: Firebase not initialized yet.", "Hard: Firebase not initialized yet."));
}

TEST_F(SignInTests, AFailedSignInKeepsWhoWasThere) {
    const std::string guest = Backend->UserID();
    // Nobody has linked this address yet, so the sign-in is refused.
    Backend->SignInWithEmailAndPassword("ann@example.org", "123456", SignedIn());
    EXPECT_TRUE(Backend->IsSigningIn());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("refused"));
    EXPECT_EQ(Backend->UserID(), guest);
    EXPECT_EQ(State(), "ready ok");

    // Linking keeps the guest's ID, which is why signing in with this address later brings the
    // same ID back.
    Backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    Frames(2);
    EXPECT_TRUE(Backend->IsSignedInWithAccount());
    Backend->SignInAnonymously(Done());
    Frames(2);
    EXPECT_NE(Backend->UserID(), guest) << "a new guest is how accounts sign out";
    Backend->SignInWithEmailAndPassword("ann@example.org", "123456", SignedIn());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("done", "signed in"));
    EXPECT_EQ(Backend->UserID(), guest);
    EXPECT_EQ(ReportedUser(), guest);
}

TEST_F(SignInTests, SignedOutTheDeviceStandsForThePlayer) {
    const std::string device = Util::HelperMethods::GetDeviceId();
    Backend->Logout();
    EXPECT_EQ(State(), "ready");
    EXPECT_EQ(ReportedUser(), device);
    EXPECT_EQ(Client::GetUserIdOrDeviceId(), device);
    Backend->FetchPlayerOnlineName({}, Failed());
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("Hard: Authentication failed."));

    Cloud::Simulated.FailsHard = true;
    Backend->SignInAnonymously(Done());
    Frames(2);
    EXPECT_EQ(State(), "ready");
    // "done" tells that the attempt is over, not that it succeeded.
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("done"));
}

TEST_F(SignInTests, ResumingFindsALostIdentityAgain) {
    const std::string player = Backend->UserID();
    Backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    Frames(2);
    const auto resume = [&] {
        Engine::Application::SetPaused(true);
        Engine::Application::SetPaused(false);
        Frames(4);
    };
    Cloud::Simulated.FailsHard = true;
    // This failed sign-in is what loses the identity, unlike a refused password, which keeps it.
    Backend->SignInAnonymously({});
    Frames(2);
    EXPECT_EQ(State(), "ready");
    resume();
    EXPECT_EQ(State(), "ready") << "a failed renewal changes nothing";
    Cloud::Simulated.FailsHard = false;
    resume();
    EXPECT_EQ(State(), "ready ok");
    EXPECT_EQ(Backend->UserID(), player);

    Backend->RefreshTokenIfNeeded(Done());
    // No frame passes between the two calls, so the renewal's answer finds the client already
    // signed out.
    Backend->Logout();
    Frames(4);
    EXPECT_EQ(State(), "ready") << "an answer that comes late signs nobody in again";
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("done"));
}

TEST_F(SignInTests, AfterTheReturnToTheTitleRequestsStillWork) {
    // Keeps hold of the earlier client, which must still answer after another has become the
    // instance.
    const auto first = Backend;
    CreateClient();
    EXPECT_EQ(Client::Instance.Get(), Backend.Get());
    EXPECT_TRUE(first);
    first->UnsubscribeFromEverything();
    first->FetchPlayerOnlineName(
        {_owner, [this](const std::string& name) { Answers.push_back(name.empty() ? "none" : "a name"); }}, Failed());
    Frames(2);
    EXPECT_THAT(TakeAnswers(), testing::ElementsAre("a name"));
}
