#include "engine/cloud/Cloud.h"
#include "engine/object/Application.h"
#include "engine/object/Scene.h"
#include "engine/sound/Sound.h"
#include "engine/store/Files.h"
#include "engine/text/Localization.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/CustomPrefs.h"
#include "game/core/save/SaveManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/title/TitleTest.h"

#include <gmock/gmock.h>

#include <map>

using Engine::Cloud;
using MenuState = StartScene::StartSceneController::MenuState;
using Util::CustomPrefs;

class StartSceneTests : public TitleTest {
protected:
    static float AlphaOf(Engine::Object& object) { return object.Get<Engine::CanvasGroup>()->Alpha(); }
};

// Whatever the backend does, the menu comes, and nobody stares at a black screen without a word.
TEST_F(StartSceneTests, TheMenuComesWhateverTheBackendDoes) {
    const struct {
        const char* What;
        void (*Prepare)();
        bool IsWindowExpected;
        double MostSeconds;
    } cases[] = {
        {"at its best", [] {}, false, 1},
        {"out of reach", [] { Cloud::Simulated.IsUnreachable = true; }, false, 2},
        {"broken", [] { Cloud::Simulated.FailsHard = true; }, false, 2},
        {"missing", [] { Cloud::Simulated.HasDependencies = false; }, false, 2},
    };
    for (const auto& [what, prepare, isWindowExpected, mostSeconds] : cases) {
        Restart();
        prepare();
        Boot();
        Seconds(1.9);
        EXPECT_FALSE(IsLoadingWindowShown()) << what;
        Seconds(0.3);
        EXPECT_EQ(IsLoadingWindowShown(), isWindowExpected) << what;
        EXPECT_LE(2.2 + WaitForTitle(), std::max(mostSeconds, 2.3)) << what;
        EXPECT_FALSE(IsLoadingWindowShown()) << what;
        EXPECT_EQ(Title().State(), MenuState::TitleScreen);
    }
}

TEST_F(StartSceneTests, CharactersComeFromTheCloudBeforeTheMenuButNeverKeepItAway) {
    Boot();
    WaitForTitle();
    MakeAccount();
    Upload("Ann", 5);

    Restart();
    Cloud::Simulated.TransientFaults = 1000;
    Boot();
    Seconds(2.2);
    EXPECT_TRUE(IsLoadingWindowShown());
    Cloud::Simulated.TransientFaults = 0;
    WaitForTitle();
    EXPECT_FALSE(IsLoadingWindowShown());
    EXPECT_EQ(Slots(), "1 Ann");

    // It breaks off in the middle.
    Core::SaveManager::TryToDeleteLocalSaveData(1);
    Restart();
    Cloud::Simulated.Answer = [](const std::string& function, const Engine::Value&) {
        if (function == "getCharacterBackupFunction") Cloud::Simulated.IsUnreachable = true;
        return Engine::Value::FromJson(
            R"({"success": true, "characters": [{"guid": ")" + GuidOf("Ann") + R"(", "playTime": 5}], "character": 7})");
    };
    Boot();
    WaitForTitle();
    EXPECT_EQ(Title().State(), MenuState::TitleScreen);
    EXPECT_FALSE(IsLoadingWindowShown());
    EXPECT_TRUE(Question().IsShown()) << "the player learns of it";
    EXPECT_EQ(Slots(), "");
}

TEST_F(StartSceneTests, WhoComesBackToTheTitleFindsWhatHePlayedOnAnotherPhone) {
    OpenMenu();
    MakeAccount();
    PutCharacter(1, "Ann", 5);
    Upload("Ann", 50);
    const auto playTimeAfter = [&](double minutesAway) {
        Engine::Application::SetPaused(true);
        Clock.Advance(60 * minutesAway);
        Engine::Application::SetPaused(false);
        Seconds(1);
        EXPECT_FALSE(IsLoadingWindowShown());
        return Core::SaveManager::TryToLoadLocalSaveData(1)->playTime;
    };
    EXPECT_EQ(playTimeAfter(1), 5) << "who only looks something up isn't kept waiting";
    EXPECT_EQ(playTimeAfter(60), 50);
}

TEST_F(StartSceneTests, AnyKeyOpensTheMenuOnceTheTitleIsThere) {
    Boot();
    Press(Engine::Key::Space);
    EXPECT_EQ(Title().State(), MenuState::TitleScreen) << "nothing can be started before the cloud was heard";
    WaitForTitle();
    Press(Engine::Key::Space);
    Seconds(1.2);
    EXPECT_EQ(Title().State(), MenuState::MainMenu);
    EXPECT_FLOAT_EQ(AlphaOf(At("Edges/Menu")), 1);
    EXPECT_FALSE(IsShown("Edges/Side Buttons/Account/Alert")) << "a first visit knows no alerts";
}

TEST_F(StartSceneTests, EntriesFollowTheSlots) {
    const auto entries = [&] {
        std::string usable;
        for (const char* entry : {"Continue", "New Game", "Load Game"})
            if (At((std::string("Edges/Menu/") + entry).c_str()).Get<Engine::CanvasGroup>()->Interactable())
                usable += std::string(entry) + ".";
        return usable;
    };
    OpenMenu();
    EXPECT_EQ(entries(), "New Game.");
    PutCharacter(3, "Ann", 5);
    Title().UpdateButtons();
    EXPECT_EQ(entries(), "Continue.New Game.Load Game.");
    for (int slot = 1; slot <= 10; ++slot) PutCharacter(slot, "Bob", 5);
    Title().UpdateButtons();
    EXPECT_EQ(entries(), "Continue.Load Game.");
}

TEST_F(StartSceneTests, WhoseOnlyCharacterCanNotBeReadIsToldBeforeHeBeginsAnew) {
    CustomPrefs::SetBool("Accepted Terms", true);
    const std::string path = Core::SaveManager::GetLocalSaveSlotPath(1);
    Engine::Files::Write(path, "rubbish");
    OpenMenu();
    for (const bool beginsAnew : {false, true}) {
        Title().Continue();
        EXPECT_EQ(Question().Text().substr(0, 33), "Your character could not be read,");
        Question().FinishInput(beginsAnew);
        Seconds(2);
        EXPECT_EQ(Engine::Scene::Active().Name(), beginsAnew ? "CreatorScene" : "StartScene");
    }
    EXPECT_EQ(Core::SaveManager::Instance->CurrentSaveSlot, 2);
    EXPECT_EQ(Engine::Files::ReadAll(path), "rubbish");
}

TEST_F(StartSceneTests, TheTermsStandBeforeEveryWayIn) {
    PutCharacter(2, "Ann", 5);
    OpenMenu();
    for (void (StartScene::StartSceneController::*choose)() : {&StartScene::StartSceneController::Continue,
             &StartScene::StartSceneController::NewGame, &StartScene::StartSceneController::LoadGame}) {
        (Title().*choose)();
        ASSERT_TRUE(Question().IsShown());
        Question().Cancel();
        EXPECT_EQ(Title().State(), MenuState::MainMenu);
    }
    Title().LoadGame();
    Question().Confirm();
    Seconds(0.6);
    EXPECT_EQ(Title().State(), MenuState::LoadGame);
    EXPECT_TRUE(CustomPrefs::GetBool("Accepted Terms"));
}

TEST_F(StartSceneTests, TheTermsCanBeReadWhereTheyAreAsked) {
    OpenMenu();
    for (const char* language : {"en", "de", "ja"}) {
        Engine::Localization::Select(language);
        Title().NewGame();
        Frames(2);
        const auto text = Question().Owner().ChildByName("Frame/Page/Plain Text")->Get<Engine::UiText>();
        const Engine::Rect place = Engine::RectTransform::Of(text->Owner())->WorldBounds();
        for (const std::string link : {"Terms", "Privacy"}) {
            const std::size_t opened = Engine::Application::OpenedAddresses().size();
            for (float y = place.Top(); y > place.Y && Engine::Application::OpenedAddresses().size() == opened; y -= 8)
                for (float x = place.X; x < place.Right(); x += 30)
                    if (text->LinkAtScreenPoint({x, y}) == link) {
                        GameTest::Tap({x, y});
                        break;
                    }
            ASSERT_EQ(Engine::Application::OpenedAddresses().size(), opened + 1) << link << " in " << language;
            const std::string file = Engine::Application::OpenedAddresses().back().substr(std::string("file://").size());
            EXPECT_THAT(Engine::Files::ReadAll(file), testing::HasSubstr("lang=\"" + std::string(language) + "\""));
        }
        EXPECT_TRUE(Question().IsShown()) << "reading is no answer";
        Question().Cancel();
    }
}

// The device speaks German, the game begins in English.
TEST_F(StartSceneTests, AFirstStartAsksForTheLanguageButNeverOverAnotherQuestion) {
    Engine::Application::Simulated.Culture = "de-AT";
    Boot();
    WaitForTitle();
    Title().StartClick();
    Frames(10);
    Title().NewGame();
    const std::string terms = Question().Text();
    Seconds(2);
    EXPECT_EQ(Question().Text(), terms);
    Question().Cancel();
    Frames(2);
    ASSERT_TRUE(Question().IsShown());
    EXPECT_THAT(Question().Text(), testing::HasSubstr("Sprache")) << "in the device's language";
    Question().Confirm();
    EXPECT_EQ(Engine::Localization::SelectedLocale().Code, "de");
    EXPECT_TRUE(CustomPrefs::HasKey("has-chosen-locale"));

    Restart();
    OpenMenu();
    Seconds(1);
    EXPECT_FALSE(Question().IsShown());
    EXPECT_EQ(Engine::Localization::SelectedLocale().Code, "de");
}

TEST_F(StartSceneTests, QuickChangesNeverLeaveAnEmptyTitle) {
    CustomPrefs::SetBool("Accepted Terms", true);
    PutCharacter(1, "Ann", 5);
    OpenMenu();
    for (int pattern = 0; pattern < 16; ++pattern) {
        bool isListWanted = false;
        for (int step = 0; step < 4; ++step) {
            isListWanted = pattern >> step & 1;
            if (isListWanted) Title().LoadGame();
            else Title().BackFromSavedGames();
            Frames(7 + step * 5);
        }
        Seconds(1);
        const bool isList = IsShown("Saved Games"), isMenu = IsShown("Edges/Menu");
        ASSERT_TRUE(isList == isListWanted && isMenu == !isListWanted) << "pattern " << pattern;
        auto& shown = At(isListWanted ? "Saved Games" : "Edges/Menu");
        EXPECT_FLOAT_EQ(AlphaOf(shown), 1);
        EXPECT_TRUE(shown.Get<Engine::CanvasGroup>()->Interactable());
    }
}

TEST_F(StartSceneTests, ADoubleTapOpensNothingThatComesInUnderTheFinger) {
    CustomPrefs::SetBool("Accepted Terms", true);
    for (int slot = 1; slot <= 9; ++slot) PutCharacter(slot, "Ann", 5);
    Boot();
    WaitForTitle();
    const auto tapTwice = [&](const char* place) {
        Tap(At(place));
        Frames(5);
        Tap(At(place));
        Seconds(1.2);
    };
    tapTwice("Edges/Menu/Continue");
    ASSERT_EQ(Title().State(), MenuState::MainMenu);
    tapTwice("Edges/Menu/Load Game");
    ASSERT_EQ(Title().State(), MenuState::LoadGame);
    EXPECT_FALSE(Core::SaveManager::Instance->CurrentSaveSlot) << "nobody was chosen yet";
    Tap(At("Saved Games/Frame/Page/List/Window/Content/Slot 2"));
    EXPECT_EQ(Core::SaveManager::Instance->CurrentSaveSlot, 2);
}

TEST_F(StartSceneTests, OnePressDoesOneThing) {
    CustomPrefs::SetBool("Accepted Terms", true);
    PutCharacter(1, "Ann", 5);
    OpenMenu();
    Title().LoadGame();
    Seconds(0.6);
    UI::ConfirmPopup::ShowNotice("Listen!", UI::ConfirmPopupTextStyle::Merriweather);
    Frames(2);
    Press(Engine::Key::Escape);
    Seconds(1);
    EXPECT_FALSE(Question().IsShown());
    EXPECT_EQ(Title().State(), MenuState::LoadGame) << "the press was the notice's";
    UI::GlobalCanvas::Instance->ShowLoadingWindow();
    Frames(2);
    Press(Engine::Key::Escape);
    UI::GlobalCanvas::Instance->HideLoadingWindow();
    Seconds(1);
    EXPECT_EQ(Title().State(), MenuState::LoadGame);
    Press(Engine::Key::Escape);
    Seconds(1);
    EXPECT_EQ(Title().State(), MenuState::MainMenu);
}

TEST_F(StartSceneTests, TheFirstWayIntoTheWorldCounts) {
    CustomPrefs::SetBool("Accepted Terms", true);
    PutCharacter(4, "Ann", 5);
    OpenMenu();
    Title().Continue();
    Title().NewGame();
    EXPECT_EQ(Core::SaveManager::Instance->CurrentSaveSlot, 4);
    for (int i = 0; i < 300 && Engine::Scene::Active().Name() != "WorldScene"; ++i) Frames(1);
    EXPECT_EQ(Engine::Scene::Active().Name(), "WorldScene");
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->name, "Ann");
}

TEST_F(StartSceneTests, GamepadsStepOverWhatCannotBeUsed) {
    // Entries: 0 Continue, 1 New Game, 2 Load Game, 3 Exit, 4 credits, 5 account, 6 links, 7 language. L, R, U, D are steps, and each row
    // goes on where the one before has ended.
    const struct {
        bool HasSaves, HasExit;
        const char *Steps, *Entries;
    } cases[] = {{false, true, "DDDDDDUUDL", "3456717677"}, {true, true, "RDDDDRLDU", "456706707"}, {true, false, "DDDDUUUU", "01242107"}};
    const std::map<char, Engine::PadControl> controls{{'D', Engine::PadControl::DPadDown}, {'U', Engine::PadControl::DPadUp},
        {'L', Engine::PadControl::DPadLeft}, {'R', Engine::PadControl::DPadRight}};
    const char* const names[] = {"Menu/Continue", "Menu/New Game", "Menu/Load Game", "Menu/Exit", "Side Buttons/Credits",
        "Side Buttons/Account", "Side Buttons/Links", "Language/Label"};
    OpenMenu();
    Press(Engine::PadControl::Back);
    for (const auto& [hasSaves, hasExit, steps, entries] : cases) {
        if (hasSaves) PutCharacter(1, "Ann", 5);
        Title().UpdateButtons();
        At("Edges/Menu/Exit").SetActive(hasExit);
        std::string visited;
        for (const char* step = steps; *step; ++step) {
            Press(controls.at(*step));
            Frames(2);
            for (int i = 0; i < 8; ++i)
                if (At((std::string("Edges/") + names[i]).c_str()).LocalScale().X > 1.1f) visited += static_cast<char>('0' + i);
        }
        EXPECT_EQ(visited, entries) << steps;
    }
}

TEST_F(StartSceneTests, AGamepadPressesButtonsAsAFingerDoes) {
    CustomPrefs::SetBool("Accepted Terms", true);
    PutCharacter(1, "Ann", 5);
    OpenMenu();
    Press(Engine::PadControl::DPadDown);
    Frames(2);
    Press(Engine::PadControl::DPadDown);
    Frames(2);
    Engine::Sound::TakeLog();
    Press(Engine::PadControl::A);
    EXPECT_THAT(Engine::Sound::TakeLog(), testing::Contains("play sounds/Click"));
    Seconds(1);
    ASSERT_EQ(Title().State(), MenuState::LoadGame);
    Press(Engine::PadControl::A);
    EXPECT_THAT(Engine::Sound::TakeLog(), testing::Contains("play sounds/Start"));
    EXPECT_EQ(Core::SaveManager::Instance->CurrentSaveSlot, 1);
}
