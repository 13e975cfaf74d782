/*
 * Exercises the shared canvas of popups, covers and loading screens, built from its real template.
 * Popups report through callbacks that write into the static answer, which the tests compare after
 * tapping a button. The fades are checked both right after the call and once their time is over.
 */
#include "engine/object/Scene.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/core/audio/AudioManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// The template that every run uses, with the real texts.
class GlobalCanvasTests : public GameTest {
protected:
    GlobalCanvasTests() {
        Instantiate(LoadAsset<Template>("templates/GlobalCanvas"));
        Frames(2);
        // Being static, the answer would otherwise carry over from the test before.
        answer.clear();
    }

    static ::UI::GlobalCanvas& Canvas() { return *::UI::GlobalCanvas::Instance; }
    static Ref<Object> Answer(Ref<Component> popup, std::string_view button) {
        return popup->Owner().ChildByName("Frame/Page/Answers/" + std::string(button));
    }
    void TapOn(Ref<Object> object) { Tap(object->Get<RectTransform>()->WorldBounds().Center()); }

    // Static so that lambdas without captures can write to it.
    static inline std::string answer;
};

TEST_F(GlobalCanvasTests, AsksWithTheUsualOrTheCallersCaptions) {
    const auto popup = Canvas().ConfirmPopup();
    popup->QueryInput("Leave?", [](bool yes) { answer = yes ? "yes" : "no"; });
    Seconds(0.5);  // he reads it
    EXPECT_EQ(Answer(popup, "Confirm/Label")->Get<UiText>()->Text(), "Confirm");
    TapOn(Answer(popup, "Confirm"));
    EXPECT_EQ(answer, "yes");
    EXPECT_FALSE(popup->IsShown());

    popup->QueryInput("Sell it?", [](bool yes) { answer = yes ? "sold" : "kept"; }, "Sell", "Keep", ::UI::ConfirmButtonStyle::Red);
    Frames(1);
    // Custom captions have a text object of their own; the usual label is switched off rather than
    // rewritten.
    EXPECT_FALSE(Answer(popup, "Confirm/Label")->IsActive());
    EXPECT_EQ(Answer(popup, "Confirm/Custom")->Get<UiText>()->Text(), "Sell");
    // Comparing pointers shows that the face uses the very same loaded sprite, not just a similar
    // one.
    EXPECT_EQ(Answer(popup, "Confirm/Face")->Get<Image>()->Picture().Pointer(), LoadAsset<Sprite>("ui/button_red").Pointer());
    TapOn(Answer(popup, "Cancel"));
    EXPECT_EQ(answer, "kept");

    ::UI::ConfirmPopup::ShowNotice("Saved.", ::UI::ConfirmPopupTextStyle::Merriweather);
    Frames(1);
    // A notice reuses the same popup with only the Cancel button left, as there is nothing to
    // decide.
    EXPECT_FALSE(Answer(popup, "Confirm")->IsActive());
    TapOn(Answer(popup, "Cancel"));
    EXPECT_FALSE(popup->IsShown());
}

TEST_F(GlobalCanvasTests, TakesALineOfText) {
    const auto popup = Canvas().InputPopup();
    popup->QueryInput([](::UI::InputPopupResponse response) { answer = response.text; }, CharacterValidation::Alphanumeric, 6);
    Frames(1);
    // The tap gives the field the focus, without which Typing would have no field to return.
    TapOn(popup->Owner().ChildByName("Frame/Page/Text Field"));
    TextField::Typing()->Type("Milena 2");
    TapOn(Answer(popup, "Confirm"));
    // Of the eight characters typed, the space isn't alphanumeric and the 2 would be the seventh
    // where six are allowed, so Milena remains.
    EXPECT_EQ(answer, "Milena");
}

TEST_F(GlobalCanvasTests, ACoverSwallowsTouchesAtOnceAndGoesInTheEnd) {
    Canvas().FadeOut(0.2f);
    // No frame has run yet: touches are blocked from the call itself, not from the end of the
    // fade.
    EXPECT_TRUE(UiEvents::ObjectAt({500, 500}));
    Seconds(0.3);
    Canvas().FadeIn(0.2f);
    // Likewise, touches pass again as soon as the fade back starts, while the cover itself may
    // linger until it ends.
    EXPECT_FALSE(UiEvents::ObjectAt({500, 500}));
    Seconds(0.3);
    EXPECT_FALSE(FindActiveByName("Cover"));
    Canvas().ShowLoadingWindow();
    Frames(1);
    EXPECT_TRUE(FindActiveByName("Loading Window")->ChildByName("Frame/Text")->Get<UiText>()->Text().starts_with("Please wait."));
    Canvas().HideLoadingWindow();
    EXPECT_FALSE(FindActiveByName("Loading Window"));
}

TEST_F(GlobalCanvasTests, OfTwoLoadingScreensTheLaterSetsTheVolume) {
    // The audio manager comes with this template, so it must exist before its Instance is read
    // below.
    Instantiate(LoadAsset<Template>("templates/Sound"));
    Frames(1);
    const auto audio = ::Audio::AudioManager::Instance;
    // Held until the test ends, so that the callback's owner is still alive when the older fade
    // completes.
    const auto owner = MakeShared<SharedObject>();
    Canvas().FadeInLoadingScreen(2, 2, 0).OnComplete({owner, [] { answer = "the scene is loaded"; }});
    Seconds(0.5);
    // Starts while the older fade, begun half a second ago, is still under way, so that the two
    // overlap.
    Canvas().FadeOutLoadingScreen(0.5f, 0.5f);
    Seconds(2);
    EXPECT_EQ(answer, "the scene is loaded") << "whoever waits for the older one goes on";
    // Had the older fade kept hold of the volume, it would not be back at its maximum here.
    EXPECT_NEAR(audio->GetMasterVolumePercent(), audio->MaxMasterVolumePercent(), 0.01f);
}
