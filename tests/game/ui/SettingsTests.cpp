/*
 * Works the real controls of the settings in a running world and checks what follows: stored
 * preferences, sound levels, screen state, popups and the way out of the game. The first fixture
 * sets up the canvas and the world, and its helpers find controls by their path and treat switches
 * and sliders alike as one number. Actions often finish some frames later, so the tests let frames
 * or seconds pass before they look. Preferences, the clock, the end of the process and the
 * simulated cloud are shared by the whole program, not owned by a control. The last tests look at
 * the world itself instead of the menu, and the one for redeemed amounts needs no world.
 */
#include "engine/cloud/Cloud.h"
#include "engine/draw/Camera.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Volume.h"
#include "engine/object/Application.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/store/Preferences.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/Redeem.h"
#include "game/ui/framework/SettingsView.h"
#include "tests/game/WorldTest.h"

#include <filesystem>
#include <fstream>

using namespace Engine;
using ::Core::SaveManager;

// The settings of the character menu, in the world as players get it.
class SettingsTests : public WorldTest {
protected:
    SettingsTests() {
        Instantiate(LoadAsset<Template>("templates/GlobalCanvas"));
        EnterWorld();
    }

    // Asked for anew at each call, because some tests enter the world more than once and need the
    // interface of the present one.
    static Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }
    static Ref<::CharacterView> Menu() { return Interface()->AccessView<::CharacterView>(); }
    static ::UI::SettingsView& Settings() { return *Menu()->SettingsView(); }
    void Open() {
        Menu()->OpenSettingsTab();
        Interface()->OpenView<::CharacterView>();
        Frames(2);
    }
    void Close() {
        Interface()->CloseView<::CharacterView>();
        Frames(2);
    }
    // A wrong path stops the test with its name in the message, instead of handing a null
    // reference to the callers.
    static Ref<Object> Part(std::string_view path) {
        const auto part = Settings().Owner().ChildByName(path);
        if (!part) throw ArgumentError("the settings have no " + std::string(path));
        return part;
    }
    // Switches and sliders alike.
    static float Value(std::string_view path) {
        // A switch reads as 1 or 0. What has no Toggle is taken to be a slider.
        if (const auto toggle = Part(path)->Get<Toggle>()) return toggle->IsOn() ? 1 : 0;
        return Part(path)->Get<Slider>()->Value();
    }
    // Uses the ordinary setters, not the ones without event, since the tests want the settings to
    // react as they do to a player. For a switch, anything but 0 means on.
    static void SetValue(std::string_view path, float value) {
        if (const auto toggle = Part(path)->Get<Toggle>()) toggle->SetIsOn(value != 0);
        else Part(path)->Get<Slider>()->SetValue(value);
    }
    // An empty string means that the interface's popup is hidden, so one comparison tells both
    // whether it asks and what.
    static std::string Question() { return Interface()->ConfirmPopup->IsShown() ? Interface()->ConfirmPopup->Text() : ""; }
    // The folder with all that the game keeps takes no writes any more.
    void LockDataFolder() {
        // A plain file takes the folder's name, so paths below it can't be opened for writing. The
        // real contents wait untouched under the name with ".away".
        std::filesystem::rename(DataFolder, DataFolder.string() + ".away");
        std::ofstream(DataFolder) << "in the way";
    }
    void UnlockDataFolder() {
        // The file has to go first, or the folder couldn't have its name back.
        std::filesystem::remove(DataFolder);
        std::filesystem::rename(DataFolder.string() + ".away", DataFolder);
    }
};

// The mixer holds decibels, while the tests compare fractions such as 0.5. A name the mixer
// doesn't know counts as 0 decibels, not as silence.
static float Level(const char* name) {
    return ::Audio::AudioManager::DecibelToPercent(::Audio::AudioManager::Instance->AudioMixer()->GetFloat(name).value_or(0));
}
// Levels go through decibels and back, so they are compared with a little room for rounding.
static bool Near(float one, float other) { return std::abs(one - other) < 0.01f; }

TEST_F(SettingsTests, EachControlIsStoredAndDoesWhatItSays) {
    // For rows where this test checks just the storing. Particles and brightness are looked at in
    // the world further down.
    const auto nothing = [] { return true; };
    // Value goes into the control and Stored must stand under Key; they differ for the zoom, where
    // 1 is kept as 2. The order of the rows matters: a volume is checked before its switch
    // silences it, and the limit of 120 leaves the rate at 60 until the row after it turns the
    // limit on.
    const struct {
        const char* Control;
        float Value;
        const char* Key;
        float Stored;
        std::function<bool()> Works;
    } rows[] = {
        {"Pages/Audio/Music/Volume/Slider", 0.5f, "Music Volume", 0.5f, [] { return Near(Level("MUS_Volume_Setting"), 0.5f); }},
        {"Pages/Audio/Music/Switch", 0, "Music Enabled", 0, [] { return Near(Level("MUS_Volume_Setting"), 0); }},
        {"Pages/Audio/Effects/Volume/Slider", 0.25f, "SFX Volume", 0.25f, [] { return Near(Level("SFX_Volume_Setting"), 0.25f); }},
        {"Pages/Audio/Effects/Switch", 0, "SFX Enabled", 0, [] { return Near(Level("SFX_Volume_Setting"), 0); }},
        {"Pages/Graphics/Picture/Portrait", 1, "Allow Portrait", 1,
            [] { return Screen::AllowedSides().Portrait && Screen::AllowedSides().LandscapeLeft; }},
        {"Pages/Graphics/Picture/Frames", 1, "Unlock 60 FPS", 1, [] { return Application::TargetFrameRate() == 60; }},
        {"Pages/Graphics/Look/Particles", 1, "Less Particles", 1, nothing},
        {"Pages/Graphics/Look/Brightness", 1, "Increase Brightness", 1, nothing},
        {"Pages/Gameplay/Walking/Joystick", 1, "FixedJoystick", 1, [] { return Interface()->Joystick->Mode() == JoystickMode::Fixed; }},
        {"Pages/Gameplay/Walking/Tap", 0, "TapToMove", 0, [] { return !::Character::StateMachine::PlayerMovementState::TapToMove(); }},
        {"Pages/Gameplay/Helpers/Auto Battle", 1, "Auto Battle Setting", 1, nothing},
        {"Pages/Gameplay/Helpers/Notifications", 0, "Notifications Enabled", 0,
            [] { return !::UI::SettingsView::AreNotificationsEnabled(); }},
        {"Pages/Gameplay/Company/Challenges", 0, "Allow Friendly Challenges", 0, nothing},
        {"Desktop/Zoom", 1, "Camera Zoom Offset", 2, [] { return ::UI::SettingsView::CameraZoomOffset() == 2; }},
        {"Desktop/Limit Value", 120, "Limit Frame Rate Value", 120, [] { return Application::TargetFrameRate() == 60; }},
        {"Desktop/Limit", 1, "Limit Frame Rate", 1, [] { return Application::TargetFrameRate() == 120; }},
        {"Desktop/Sync", 0, "VSync", 0, [] { return Screen::VerticalSyncCount() == 0; }},
    };
    Open();
    for (const auto& row : rows) {
        // The key must be missing at first, so that finding it later proves that the control wrote
        // it.
        EXPECT_FALSE(Preferences::Has(row.Key)) << row.Key;
        // A control that already stood at the row's value would prove nothing, so the test ends
        // here.
        ASSERT_NE(Value(row.Control), row.Value) << row.Key << ": the usual value";
        SetValue(row.Control, row.Value);
        Frames(3);
        // The table doesn't say whether a key holds a float or a whole number, so both are read
        // and the larger one counts. That works because no Stored is negative. A missing key could
        // pass for a stored 0, which is why the next line asks for the key as well.
        EXPECT_EQ(std::max(Preferences::GetFloat(row.Key), static_cast<float>(Preferences::GetInt(row.Key))), row.Stored) << row.Key;
        EXPECT_TRUE(Preferences::Has(row.Key) && row.Works()) << row.Key;
    }

    // The next run.
    Preferences::Flush();
    // The flush comes before this, so that the values can be read back from the store and not just
    // from memory.
    Preferences::Install();
    // Count is a static function of a local type and can't reach an ordinary local variable. The
    // separate reset makes a repeated run of the test start from 0 too.
    static int writes;
    writes = 0;
    struct Listener {
        static void Count(std::string) { ++writes; }
    };
    using namespace ::Core::Signals;
    // One listener for each of the three kinds of value, so a write of either kind is counted.
    Signals::Get<OnCustomPrefsBoolChanged>().AddListener(Bind<&Listener::Count>());
    Signals::Get<OnCustomPrefsFloatChanged>().AddListener(Bind<&Listener::Count>());
    Signals::Get<OnCustomPrefsIntChanged>().AddListener(Bind<&Listener::Count>());
    for (const auto& row : rows) {  // as if nobody had filled them yet
        // Each control is moved away from its row's value: switches to the opposite, sliders to 0,
        // which no slider row uses. The events stay silent, or this would itself overwrite the
        // stored values.
        if (const auto toggle = Part(row.Control)->Get<Toggle>()) toggle->SetIsOnWithoutEvent(row.Value == 0);
        else Part(row.Control)->Get<Slider>()->SetValueWithoutEvent(0);
    }
    // Opening again has to fill the controls from the preferences.
    Close();
    Open();
    for (const auto& row : rows) EXPECT_EQ(Value(row.Control), row.Value) << row.Key;
    EXPECT_EQ(writes, 0) << "showing them is no change";
}

// Each cancel must undo the innermost thing alone: first the list, then the grip on the slider,
// and the menu last.
TEST_F(SettingsTests, OneCancelClosesOneThing) {
    // The pad is used before the menu opens, so that the page comes up with a pad in hand.
    Press(PadControl::Back);
    Open();
    // A list over the page.
    Press(PadControl::A);
    EXPECT_TRUE(Part("Languages")->IsActive());
    Press(PadControl::B);
    EXPECT_FALSE(Part("Languages")->IsActive());
    EXPECT_TRUE(Menu()->IsOpen());

    // A slider in hand.
    Press(PadControl::RightTrigger);
    EXPECT_TRUE(Part("Pages/Audio")->IsActive());
    // Moves from the music switch to the slider beside it, which A then takes in hand.
    Press(PadControl::DPadRight);
    Press(PadControl::A);
    EXPECT_TRUE(Settings().IsAdjustingSlider());
    // While the slider is held, left lowers the volume by a step to 0.95 and doesn't move the
    // cursor.
    Press(PadControl::DPadLeft);
    EXPECT_FLOAT_EQ(Preferences::GetFloat("Music Volume"), 0.95f);
    Press(PadControl::B);
    EXPECT_FALSE(Settings().IsAdjustingSlider());
    EXPECT_TRUE(Menu()->IsOpen());

    // A finger closes the menu meanwhile.
    Press(PadControl::A);
    EXPECT_TRUE(Settings().IsAdjustingSlider());
    // Closing must also let go of the slider. Were it still held after the menu opens again, the
    // next B would release it and the menu would stay open.
    Close();
    Open();
    Press(PadControl::B);
    EXPECT_FALSE(Menu()->IsOpen());
}

TEST_F(SettingsTests, TheCursorGoesRowByRow) {
    Press(PadControl::Back);
    Open();
    // The control under the cursor is known by its larger scale. Names are joined, so two enlarged
    // controls would spoil the comparison, and none gives "".
    const auto selected = [] {
        std::string name;
        for (const auto& control : Part("Pages")->FindAllBelow<Selectable>())
            if (control->Owner().LocalScale().X > 1) name += control->Owner().Name();
        return name;
    };
    // The steps build on each other, each starting where the last one ended. Down on Restore and
    // the left trigger on the first page stay where they are. Up from Challenges reaches Auto
    // Battle, though the way down came from Notifications: the cursor doesn't retrace its path.
    const struct {
        PadControl Pressed;
        const char* Selected;
    } steps[] = {
        {PadControl::DPadDown, "Save"},
        {PadControl::DPadRight, "Title"},
        {PadControl::DPadDown, "Unstuck"},
        {PadControl::DPadDown, "Restore"},
        {PadControl::DPadDown, "Restore"},
        {PadControl::DPadLeft, "Redeem"},
        {PadControl::LeftTrigger, "Redeem"},
        {PadControl::RightTrigger, "Switch"},
        {PadControl::RightTrigger, "Portrait"},
        {PadControl::RightTrigger, "Joystick"},
        {PadControl::DPadRight, "Tap"},
        {PadControl::DPadDown, "Notifications"},
        {PadControl::DPadDown, "Challenges"},
        {PadControl::DPadUp, "Auto Battle"},
    };
    for (const auto& step : steps) {
        Press(step.Pressed);
        // A frame for the new scale to show.
        Frames(1);
        EXPECT_EQ(selected(), step.Selected);
    }
    Press(Key::D);
    EXPECT_EQ(selected(), "") << "a hand on the keys needs no cursor";
}

TEST_F(SettingsTests, WhoCanNotSaveIsToldOnceAndBeforeHeLeaves) {
    static int exits;
    exits = 0;
    // Leaving is counted here, so the test goes on after it.
    Application::SetProcessEnd([] { ++exits; });
    // Leaving has two parts, the question and what follows a yes. The time after it covers the
    // darkening and the attempt to save.
    const auto leave = [&] {
        Settings().ExitGame();
        EXPECT_NE(Question(), "");
        Interface()->ConfirmPopup->Confirm();
        Seconds(1.5);
    };
    // This popup belongs to the global canvas and is not the one that Question() reads, so a
    // notice and a question can be told apart.
    const auto notice = ::UI::GlobalCanvas::Instance->ConfirmPopup();
    const auto cover = ::UI::GlobalCanvas::Instance->Owner().ChildByName("Cover");
    Open();
    // The menu is already open, so the first thing to meet the locked folder is the save below.
    LockDataFolder();
    Settings().SaveGame();
    Frames(5);
    EXPECT_EQ(Question(), "") << "one notice is enough";
    EXPECT_TRUE(notice->IsShown());
    Press(Key::Escape);
    EXPECT_FALSE(notice->IsShown());
    leave();
    // The failed save holds the player back the first time. The darkness and the silence of
    // leaving must be undone too, as the next checks show.
    EXPECT_EQ(exits, 0);
    EXPECT_TRUE(notice->IsShown());
    EXPECT_FALSE(cover->IsActive()) << "the notice must be seen";
    EXPECT_TRUE(Near(::Audio::AudioManager::Instance->GetMasterVolumePercent(), ::Audio::AudioManager::Instance->MaxMasterVolumePercent()));
    notice->Cancel();
    Frames(2);
    leave();
    // The folder is still locked, so this exit happens without a save: a player who has seen the
    // notice is not kept in the game.
    EXPECT_EQ(exits, 1) << "the second try leaves";
    // The data folder is put back before the fixture is taken down.
    UnlockDataFolder();
}

TEST_F(SettingsTests, ACodeIsRefusedOrGranted) {
    // The backend comes from a template of its own and gets a second to start before a code is
    // sent.
    Instantiate(LoadAsset<Template>("templates/Backend"));
    Seconds(1);
    Open();
    const auto player = ::Services::Instance->Player;
    const auto gold = [&] { return player->GetCharacterStat(::Character::CharacterStat::PrimaryCurrency); };
    const float before = gold();
    // Plays the whole course of a code: the input popup opens, the text is handed in as accepted,
    // and a waiting message must show at once. Two seconds later the same popup holds the answer,
    // which is returned.
    const auto enter = [&](const char* code) {
        Settings().RedeemCode();
        Interface()->InputPopup->FinishInput(true, code);
        EXPECT_NE(Question(), "") << "it is on its way";
        Seconds(2);
        return Question();
    };
    EXPECT_TRUE(enter("NO SUCH CODE").starts_with("This code opens nothing: "));
    EXPECT_EQ(gold(), before);
    EXPECT_TRUE(enter("LANTERN").starts_with("The code is good: "));
    // The refused code left the gold as it was, so the whole 250 comes from this one.
    EXPECT_EQ(gold(), before + 250);
    EXPECT_TRUE(enter("LANTERN").starts_with("This code opens nothing: ")) << "once for each character";
}

TEST_F(SettingsTests, WhatWasChangedAMomentBeforeTheExitIsKept) {
    Application::SetProcessEnd([] {});
    Open();
    SetValue("Pages/Gameplay/Company/Challenges", 0);
    Settings().ExitGame();
    Interface()->ConfirmPopup->Confirm();
    // The test doesn't flush the preferences itself, so the change can survive the reading below
    // just if leaving wrote it in time.
    Seconds(0.7);
    Preferences::Install();
    // The fallback is 1, the opposite of what was set, so a lost write can't look like a kept one.
    EXPECT_EQ(Preferences::GetInt("Allow Friendly Challenges", 1), 0);
}

TEST_F(SettingsTests, WhoLeavesWaitsForHisAccountsCopyButNotForLong) {
    static int exits;
    Application::SetProcessEnd([] { ++exits; });
    // The backend and the backup must outlive the change of scene, because each measurement enters
    // the world anew.
    Instantiate(LoadAsset<Template>("templates/Backend"))->SurviveSceneLoads();
    Object::Create("Backup")->Add<::Core::AutomaticBackup>()->Owner().SurviveSceneLoads();
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    // Measures how long the exit takes beyond the darkening. The count goes up by 0.02 a frame and
    // gives up at 10 seconds, so an exit that doesn't come fails the comparison and doesn't hang
    // the test.
    const auto secondsToLeave = [&] {
        EnterWorld();
        exits = 0;
        Settings().ExitGame();
        Interface()->ConfirmPopup->Confirm();
        Seconds(0.52);  // until all is dark
        double seconds = 0;
        for (; exits == 0 && seconds < 10; seconds += 0.02) Frames(1);
        // Checks that leaving has set the flag and clears it in the same step, since the world is
        // entered again for the next measurement.
        EXPECT_TRUE(std::exchange(::Services::IsQuittingOrPaused, false));
        return seconds;
    };
    // Less than 0.05 allows two frames at most.
    EXPECT_LT(secondsToLeave(), 0.05) << "a guest has nothing to wait for";
    // With an address linked, the guest becomes an account whose copy is worth waiting for.
    backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    Seconds(1);
    EXPECT_LT(secondsToLeave(), 0.5);
    double kept = 0;
    backend->ListCharacterBackups(
        {backend, [&](std::vector<::Backend::CharacterBackupSummaryDTO> backups) { kept = backups.at(0).playTime; }}, {});
    Frames(4);
    // The backup has the playing time of the last save, so the exit waited for the newest copy and
    // not for an older one.
    EXPECT_EQ(kept, SaveManager::Instance->LastSavedDataDTO()->playTime);
    // So many faults outlast the retries, and the wait must end by its own limit of about three
    // seconds.
    Cloud::Simulated.TransientFaults = 1000;
    EXPECT_NEAR(secondsToLeave(), 3, 0.1) << "nobody knows when there will be an answer";
}

TEST_F(SettingsTests, WhoLeavesIsAskedWhereHeGoesOnIfHeHasJustPlayedWithAnotherPhone) {
    Instantiate(LoadAsset<Template>("templates/Backend"))->SurviveSceneLoads();
    Object::Create("Backup")->Add<::Core::AutomaticBackup>()->Owner().SurviveSceneLoads();
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    Seconds(1);
    backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    EnterWorld();
    Seconds(1);
    // Makes the copy of the other phone: the last save with 100 more of playing time, sent to the
    // same account.
    const auto there = SaveManager::Instance->ReadLastSave();
    there->playTime += 100;
    backend->SaveCharacterBackup(there, {}, {});
    // The local game now has far more playing time than the other copy. The question must come all
    // the same, so the larger number alone may not decide.
    SaveManager::Instance->SaveDataDTO->playTime += 9000;  // it lay open here
    // Both ways out must ask. The first question is left open, and the second way has to end at
    // one too.
    for (const auto leave : {&::UI::SettingsView::ExitGame, &::UI::SettingsView::GoToMainMenu}) {
        (Settings().*leave)();
        Interface()->ConfirmPopup->Confirm();
        Seconds(2);
        EXPECT_TRUE(::UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown());
    }
    ::UI::GlobalCanvas::Instance->ConfirmPopup()->Confirm();
    Seconds(3);
    // Confirming takes the other phone's copy: the local save, read back, has its playing time and
    // not the 9000 added here.
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(1)->playTime, there->playTime);
}

TEST_F(SettingsTests, WhoIsStuckIsFreedOnceAnHour) {
    const auto player = ::Services::Instance->Player;
    const Vector3 start = ::Services::Instance->PlayerSpawnPoint->Position();
    // About 3.6 away from the start, far more than the 0.1 allowed after the rescue.
    player->Owner().SetPosition(start + Vector3{3, -2, 0});
    Open();
    Settings().Unstuck();
    EXPECT_EQ(Question(), "Walk back to the last shrine?");
    Interface()->ConfirmPopup->Confirm();
    Seconds(2);
    EXPECT_LT(Vector3::Distance(player->Owner().Position(), start), 0.1f);
    EXPECT_FALSE(Menu()->IsOpen());

    // The clock is set from this stored moment for each case, so the cases don't add up.
    const std::int64_t freed = SaveManager::Instance->SaveDataDTO->lastUnstuckTime.Ticks();
    // The rest of the hour is rounded up to whole minutes: after 15.5 there are 44.5 left, told as
    // 45, and after 59.5 the half minute is told as one. Past 60 the question is asked again.
    const struct {
        double Minutes;
        const char* Answer;
    } cases[] = {{15.5, "another 45 minutes."}, {59.5, "another minute."}, {60.1, "shrine?"}};
    for (const auto& c : cases) {
        Clock.SetUtcTicks(freed + static_cast<std::int64_t>(c.Minutes * 60 * TimeSpan::TicksPerSecond));
        Settings().Unstuck();
        EXPECT_TRUE(Question().ends_with(c.Answer)) << Question();
        // Cancelling keeps the last rescue where it was, so the next case still counts from the
        // same moment.
        Interface()->ConfirmPopup->Cancel();
    }
}

TEST_F(SettingsTests, ATapOnTheNumbersCopiesThem) {
    Open();
    const auto notice = Part("Copied")->Get<CanvasGroup>();
    // Both are needed: an object can be active while fully transparent, or opaque under a hidden
    // parent.
    const auto isSeen = [&] { return notice->Owner().IsActiveInHierarchy() && notice->Alpha() == 1; };
    EXPECT_FALSE(isSeen());
    Tap(Part("About")->Get<RectTransform>()->WorldBounds().Center());
    Seconds(0.6);
    EXPECT_TRUE(isSeen());
    // The player's guid must stand alone on the last line of the copied text.
    EXPECT_TRUE(Application::Clipboard().ends_with("\n" + SaveManager::Instance->SaveDataDTO->guid));
    // By now the notice has faded out by itself.
    Seconds(2.5);
    EXPECT_EQ(notice->Alpha(), 0);
}

TEST(RedeemTests, EveryAmountFits) {
    // Sent goes into the JSON as it stands, so 12 is a number and "12" in quotes is a text.
    // Fractions are cut toward zero, too large amounts stop at the limits of int, and what is no
    // number gives 0. The lowest int is written as a subtraction because 2147483648 doesn't fit an
    // int.
    const struct {
        const char* Sent;
        int Amount;
    } cases[] = {{"12", 12}, {"3000000000", 2147483647}, {"-3000000000", -2147483647 - 1}, {"12.9", 12}, {"-3.7", -3},
        {"1e300", 2147483647}, {"\"12\"", 12}, {"\"twelve\"", 0}, {"null", 0}, {"[1]", 0}};
    for (const auto& c : cases)
        EXPECT_EQ(Redeem::FromReply(Value::FromJson("{\"redeem\": 0, \"data1\": " + std::string(c.Sent) + "}")).GetData1AsInt(), c.Amount)
            << c.Sent;
}

// --- what the world takes from them when it opens ---

class WorldSettingsTests : public WorldTest {};

TEST_F(WorldSettingsTests, APhoneThatHasToSaveDrawsFewerParticlesEverywhere) {
    EnterWorld();
    Seconds(1);  // the village's scenery comes
    const auto systems = Engine::FindAll<Engine::ParticleSystem>();
    // With few or no systems the loop below would pass without proving much.
    EXPECT_GT(systems.size(), 20u);
    // Fewer at once, or fewer a second.
    const auto amount = [](const auto& system) { return static_cast<float>(system->MaxParticles()) + system->EmissionRate(); };
    // The usual amounts are taken before the setting changes and are matched to the systems by
    // index later.
    std::vector<float> usual;
    for (const auto& system : systems) usual.push_back(amount(system));
    Util::CustomPrefs::SetBool("Less Particles", true);
    // The world is already open, so the systems are told of the change by this signal.
    Core::Signals::Signals::Get<Core::Signals::OnLessParticlesChanged>().Dispatch();
    const auto camera = Engine::Camera::Main();
    std::size_t hidden = 0;
    for (std::size_t i = 0; i < systems.size(); ++i) {
        EXPECT_LT(amount(systems[i]), usual[i]) << systems[i]->Owner().Path();
        // Counts the systems on layers that the main camera no longer draws.
        hidden += !camera->Layers().Contains(systems[i]->Owner().Layer());
    }
    EXPECT_GT(hidden, 3u) << "what is mere ornament";
}

TEST_F(WorldSettingsTests, ItStandsUprightOnlyForWhoWishesIt) {
    // The sides are reset in each round, so the first shows that entering the world allows
    // portrait and the second that it leaves it forbidden.
    for (const bool isWished : {true, false}) {
        Engine::Screen::SetAllowedSides({false, false, true, true});  // as the title leaves it
        Util::CustomPrefs::SetBool("Allow Portrait", isWished);
        EnterWorld();
        EXPECT_EQ(Engine::Screen::AllowedSides().Portrait, isWished);
    }
}

TEST_F(WorldSettingsTests, ThePictureIsAsBrightAsThePlayerWants) {
    // Set before the square is entered, so the first check covers what the camera takes up at the
    // start.
    Util::CustomPrefs::SetBool("Increase Brightness", true);
    EnterSquare();
    const auto light = [] { return Engine::Camera::Main()->Look().Exposure; };
    EXPECT_EQ(light(), 0.8f);
    Util::CustomPrefs::SetBool("Increase Brightness", false);
    // The camera stays the same after the second change, so it is asked to read the setting again.
    CameraStuff::CameraController::Instance->UpdateBrightness();
    EXPECT_EQ(light(), 0);
}
