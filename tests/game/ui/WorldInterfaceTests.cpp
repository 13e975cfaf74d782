#include "engine/draw/Screen.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentNode.h"
#include "engine/ui/Button.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/Services.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/framework/SliderPopup.h"
#include "tests/game/WorldTest.h"

#include <fstream>
#include <map>
#include <sstream>

using namespace Engine;

// The world's interface as designers made it, in a running world.
class WorldInterfaceTests : public WorldTest {
protected:
    WorldInterfaceTests() {
        StartWorldWithInterface();
        SettleWorld();
    }

    static Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }
    static Ref<Object> Part(std::string_view path) { return Interface()->Owner().ChildByName("Scaled/Safe/" + std::string(path)); }
    void TapOn(Ref<Object> object) {
        Tap(object->Get<RectTransform>()->WorldBounds().Center());
        Frames(2);
    }
    static inline std::string answer;
};

TEST_F(WorldInterfaceTests, TheButtonsOfTheDisplayOpenTheMenuOnTheirTab) {
    const auto menu = Interface()->AccessView<::CharacterView>();
    const auto display = Interface()->HUD;
    for (const char* tab : {"Inventory", "Quests", "Character"}) {
        TapOn(Part("HUD/Top Left/" + std::string(tab)));
        ASSERT_TRUE(menu->IsOpen()) << tab;
        EXPECT_TRUE(Part("Character Menu/Pages/" + std::string(tab))->IsActive()) << tab;
        EXPECT_TRUE(Part("Character Menu/Tabs/" + std::string(tab) + "/Selected")->IsActive()) << tab;
        EXPECT_FALSE(display->Owner().IsActive()) << "a full view stands alone";
        TapOn(Part("Character Menu/Close"));
        EXPECT_FALSE(menu->IsOpen());
        EXPECT_TRUE(display->Owner().IsActive());
    }
}

TEST_F(WorldInterfaceTests, EachPageOfTheSettingsHoldsWhatAGamepadCounts) {
    TapOn(Part("HUD/Top Left/Inventory"));
    TapOn(Part("Character Menu/Tabs/Settings"));
    const auto settings = Interface()->AccessView<::CharacterView>()->SettingsView();
    const char* const pages[] = {"General", "Audio", "Graphics", "Gameplay"};
    for (const char* page : pages) {
        TapOn(settings->Owner().ChildByName("Tabs/" + std::string(page)));
        const auto shown = settings->Owner().ChildByName("Pages/" + std::string(page));
        ASSERT_TRUE(shown->IsActive()) << page;
        std::map<int, int> rows;  // by height, the upper one first
        for (const auto& control : shown->FindAllBelow<Selectable>()) ++rows[static_cast<int>(-control->Owner().Position().Y)];
        std::vector<int> counts;
        for (const auto& [row, count] : rows) counts.push_back(count);
        EXPECT_EQ(counts, *settings->GetCurrentGrid()) << page;
    }
    TapOn(settings->Owner().ChildByName("Pages/Gameplay/Walking/Joystick"));
    EXPECT_EQ(Joystick::SavedMode(), JoystickMode::Fixed);
}

TEST_F(WorldInterfaceTests, AsksForNumbersAndChoices) {
    Interface()->SliderPopup->QueryInput(
        [](::UI::SliderPopupResponse response) { answer = std::to_string(static_cast<int>(response.value)); }, 1, 9, 4, true);
    Frames(1);
    const auto slider = Interface()->SliderPopup->Owner().ChildByName("Frame/Page");
    const Rect track = slider->ChildByName("Slider")->Get<RectTransform>()->WorldBounds();
    Tap({track.Right() - 2, track.Center().Y});
    EXPECT_EQ(slider->ChildByName("Chosen")->Get<UiText>()->Text(), "9");
    TapOn(slider->ChildByName("Answers/Confirm"));
    EXPECT_EQ(answer, "9");

    Interface()->MultiOptionPopup->QueryInput(
        "Where?", "", {{"Left", ""}, {"Right", ""}}, [](int index) { answer = "card " + std::to_string(index); });
    Frames(3);
    TapOn(Interface()->MultiOptionPopup->Owner().ChildByName("Frame/Page")->Child(1));
    EXPECT_EQ(answer, "card 1");
}

TEST_F(WorldInterfaceTests, ItLeavesRoomForTheChat) {
    using namespace ::Core::Signals;
    const struct {
        Vector2 Screen;
        float Chat;
        Rect Rest;
        bool HasBars;
    } cases[] = {
        {{1920, 1080}, 0.3f, {0, 0, 1344, 1080}, false},
        {{1920, 1080}, 0.5f, {0, 60, 960, 960}, true},
        {{1080, 1920}, 0.5f, {0, 0, 1080, 960}, false},
        {{1080, 1920}, 0, {0, 0, 1080, 1920}, false},
    };
    for (const auto& c : cases) {
        Screen::SetAllowedSides({});
        Screen::Simulate(
            Screen::Device{1080, 1920, {}, c.Screen.X > c.Screen.Y ? DeviceOrientation::LandscapeLeft : DeviceOrientation::Portrait});
        Frames(1);
        Signals::Get<OnChatViewportSpaceChanged>().Dispatch(c.Chat);
        Frames(2);
        const auto& room = *Interface()->ScaledWithChatRoot;
        const Rect rest = room.WorldBounds();
        for (const auto& [is, should] :
            {std::pair{rest.X, c.Rest.X}, {rest.Y, c.Rest.Y}, {rest.Width, c.Rest.Width}, {rest.Height, c.Rest.Height}})
            EXPECT_NEAR(is, should, 1) << c.Chat;
        EXPECT_EQ(Interface()->Owner().ChildByName("Top Bar")->IsActive(), c.HasBars);
        // What is left shows as much as a whole screen does.
        EXPECT_GE(std::min(room.Width(), room.Height()), 1079) << c.Chat;
    }
}

// On a phone of 6.5 inches these are 7 millimetres.
TEST_F(WorldInterfaceTests, UprightFingersFindTabsAndCrossOfTheBook) {
    constexpr float Finger = 111;
    Screen::SetAllowedSides({});
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
    Frames(1);
    ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().Dispatch(0.6625f);
    Frames(2);
    Interface()->OpenView(Interface()->AccessView<::CharacterView>());
    Frames(3);
    const Rect cross = Part("Character Menu/Close")->Get<RectTransform>()->WorldBounds();
    EXPECT_GT(cross.Height, Finger);
    for (const char* tab : {"Inventory", "Character", "Skills", "Quests", "Relics", "Settings"}) {
        const Rect bounds = Part("Character Menu/Tabs/" + std::string(tab))->Get<RectTransform>()->WorldBounds();
        EXPECT_GT(bounds.Height, Finger) << tab;
        EXPECT_GT(bounds.X, 0) << tab;
        EXPECT_LT(bounds.Right(), cross.X) << tab;
        EXPECT_GE(bounds.Y, Part("Character Menu/Page")->Get<RectTransform>()->WorldBounds().Top() - 4) << tab;
    }
}

// Also where the chat covers the screen, and names and boards are tapped in it.
TEST_F(WorldInterfaceTests, UprightTheCrossOfAPopupIsOnTheScreen) {
    Screen::SetAllowedSides({});
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
    Frames(1);
    for (const float chat : {0.6625f, 0.0f})
        for (const char* popup : {"Other Player", "Level Up Popup", "New Content Popup"}) {
            ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().Dispatch(chat);
            const auto page = Interface()->Owner().ChildByName("Scaled/" + std::string(popup));
            page->SetActive(true);
            Frames(2);
            const Rect frame = RectTransform::Of(*page->ChildByName("Frame"))->WorldBounds();
            EXPECT_GE(frame.X, 0) << popup;
            EXPECT_LE(frame.Right(), 1080) << popup;
            page->SetActive(false);
        }
}

TEST(InputPriorityTests, NoNumberStandsTwice) {
    const std::string path = "content/ui/style.yaml";
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    const ContentNode style = ParseContent(text.str(), path);
    std::map<std::string, std::string> owners;
    for (const auto& [name, family] : style.Find("families")->Entries()) {
        const ContentNode* priority = family.Find("_inputPriority");
        if (!priority) continue;
        const auto [other, isNew] = owners.emplace(priority->Text(), name);
        EXPECT_TRUE(isNew) << name << " and " << other->second;
    }
    EXPECT_GT(owners.size(), 30u);
}
