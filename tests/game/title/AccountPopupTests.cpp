/*
 * Drives the account popup over the title screen against a simulated cloud, from a guest's first
 * account to signing in again. Tests open the popup with OpenPopup, act through its own methods or
 * keys, and then read back what a player would see: the status text, the buttons shown and the
 * message in the question popup. Requests need some frames to be answered, so the helpers let
 * these pass before anything is checked.
 */
#include "engine/cloud/Cloud.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/title/FirebaseAuthenticationPopup.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "tests/game/title/TitleTest.h"

#include <gmock/gmock.h>

using Engine::Cloud;

class AccountPopupTests : public TitleTest {
protected:
    // The game has to boot and reach the title first, as the popup is taken from the global
    // canvas.
    void OpenPopup() {
        Boot();
        WaitForTitle();
        Popup().Open();
        Frames(2);
    }
    static UI::FirebaseAuthenticationPopup& Popup() { return *UI::GlobalCanvas::Instance->FirebaseAuthenticationPopup(); }
    // Paths start below the page inside the frame. The result is dereferenced at once, so a
    // renamed object breaks the tests here.
    static Engine::Object& Part(const std::string& path) { return *Popup().Owner().ChildByName("Frame/Page/" + path); }
    static Engine::TextField& Email() { return *Part("Form/Email").Get<Engine::TextField>(); }
    static Engine::TextField& Password() { return *Part("Form/Password").Get<Engine::TextField>(); }
    static std::string Status() { return Part("Status/Text").Get<Engine::UiText>()->Text(); }
    // Joins the active buttons in the order of this list, not of the screen, with a dot after
    // each. "Sign Out." means that this one alone is shown, and an empty text that none is.
    static std::string Buttons() {
        std::string shown;
        for (const char* button : {"Connect", "Authenticate", "Forgot Password", "Sign Out"})
            if (Part(std::string("Status/Buttons/") + button).IsActive()) shown += std::string(button) + ".";
        return shown;
    }
    // Opens the form only if it isn't there already, so a second try after a refusal goes on in
    // the same form. The loading window must be gone after 20 frames, whether the answer was good
    // or bad.
    void Submit(const char* email, const char* password) {
        if (!Part("Form").IsActiveInHierarchy()) Popup().Authenticate();
        Email().SetText(email);
        Password().SetText(password);
        Popup().SubmitEmailAndPasswordLink();
        Frames(20);
        EXPECT_FALSE(IsLoadingWindowShown());
    }
    // The shown message, put away.
    static std::string TakeMessage() {
        // An empty result means that no message was shown. A message is cancelled once read, so
        // the next call can't find the old one again.
        const std::string text = Question().IsShown() ? Question().Text() : "";
        if (!text.empty()) Question().Cancel();
        return text;
    }
};

// Follows one player all the way: guest, account, signed out, signed in again. The user ID tells
// whether it is still the same one.
TEST_F(AccountPopupTests, AGuestGetsAnAccountAndComesBackToItElsewhere) {
    PutCharacter(1, "Ann", 5);
    OpenPopup();
    EXPECT_THAT(Status(), testing::HasSubstr("guest"));
    EXPECT_EQ(Buttons(), "Authenticate.Forgot Password.");
    const std::string guest = Backend::FirebaseWrapper::Instance->UserID();

    // Both entries are wrong here, and only the address may be complained about.
    Submit("ann", "123");
    EXPECT_THAT(TakeMessage(), testing::HasSubstr("e-mail")) << "the address comes first";
    // Five characters are one too few; the six of the next try are enough.
    Submit("ann@example.org", "12345");
    EXPECT_THAT(TakeMessage(), testing::HasSubstr("short"));
    Submit("ann@example.org", "123456");
    EXPECT_EQ(TakeMessage(), "");
    EXPECT_FALSE(Popup().Owner().IsActive()) << "it closes by itself";
    EXPECT_EQ(Backend::FirebaseWrapper::Instance->UserID(), guest) << "the same player";
    EXPECT_EQ(Backups(), "Ann");
    EXPECT_EQ(Password().Text(), "");

    Popup().Open();
    Frames(1);
    EXPECT_EQ(Buttons(), "Sign Out.");
    EXPECT_THAT(Status(), testing::HasSubstr("ann@example.org"));
    // Signing out asks first, and only the confirmed question carries it out. Afterwards there is
    // a new guest with another ID.
    Popup().SignOut();
    Question().Confirm();
    Frames(10);
    EXPECT_FALSE(IsLoadingWindowShown());
    EXPECT_EQ(Buttons(), "Authenticate.Forgot Password.");
    EXPECT_NE(Backend::FirebaseWrapper::Instance->UserID(), guest);

    // On another phone the same form signs in.
    Core::SaveManager::TryToDeleteLocalSaveData(1);
    // The save in slot 1 has just been deleted, so Ann can only come back from her backup. The
    // capital letter in the address must not matter, as the account was made with a small one.
    Submit("Ann@example.org", "wrong password");
    EXPECT_THAT(TakeMessage(), testing::HasSubstr("Nothing has changed"));
    EXPECT_TRUE(Part("Form").IsActiveInHierarchy());
    EXPECT_FALSE(Backend::FirebaseWrapper::Instance->IsSignedInWithAccount());
    Submit("Ann@example.org", "123456");
    EXPECT_EQ(Backend::FirebaseWrapper::Instance->UserID(), guest);
    EXPECT_EQ(Slots(), "1 Ann");
}

TEST_F(AccountPopupTests, TheFormForgetsPasswordsHoweverItCloses) {
    // The ways are lambdas without captures, so they fit into plain function pointers.
    OpenPopup();
    void (*ways[])() = {[] { Popup().CancelEmailAndPassword(); }, [] { Popup().Close(); }};
    for (const auto& close : ways) {
        Popup().Open();
        Popup().Authenticate();
        Password().SetText("12345");
        EXPECT_THAT(Part("Form/Password Header").Get<Engine::UiText>()->Text(), testing::HasSubstr("#FFC5C5"));
        // Four digits and two letters of two bytes each: six characters in eight bytes. The header
        // shows by its colour whether the password is long enough, so it turns from #FFC5C5 to
        // #C6FFC5.
        Password().SetText("1234\xC3\xA4\xC3\xA4");
        EXPECT_THAT(Part("Form/Password Header").Get<Engine::UiText>()->Text(), testing::HasSubstr("#C6FFC5")) << "characters, not bytes";
        close();
        EXPECT_EQ(Password().Text(), "");
    }
}

TEST_F(AccountPopupTests, ItWaitsForTheBackend) {
    // Must be set before OpenPopup, which boots the game.
    Cloud::Simulated.HasDependencies = false;
    OpenPopup();
    EXPECT_EQ(Buttons(), "");
    EXPECT_EQ(Popup().AuthenticationStatus(), 0);
}

TEST_F(AccountPopupTests, NoResetMailIsPromisedThatNobodySends) {
    OpenPopup();
    // Answers the input popup as if the address had been typed and confirmed, and gives back the
    // message that follows. An address of the wrong form and a proper one must lead to different
    // messages.
    const auto ask = [&](const char* address) {
        Popup().ForgotPassword();
        UI::GlobalCanvas::Instance->InputPopup()->FinishInput(true, address);
        Frames(10);
        EXPECT_FALSE(IsLoadingWindowShown());
        return TakeMessage();
    };
    EXPECT_THAT(ask("nobody"), testing::HasSubstr("isn't an e-mail address"));
    EXPECT_THAT(ask("ann@example.org"), testing::HasSubstr("contact support"));
}

TEST_F(AccountPopupTests, CancelClosesOnePageAtATime) {
    OpenPopup();
    Popup().Authenticate();
    Frames(2);
    // The first Escape leaves the form for the status page while the popup stays open; only the
    // second closes the popup.
    Press(Engine::Key::Escape);
    EXPECT_TRUE(Popup().Owner().IsActive() && Part("Status").IsActive());
    Press(Engine::Key::Escape);
    EXPECT_FALSE(Popup().Owner().IsActive());
}
