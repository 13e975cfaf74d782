/*
 * Follows a save from the device to the account's copy and back. Saves are written locally first,
 * and the backup component sends the last one after a while, when the player asks for it, or when
 * the game is left and returned to. If the account holds a longer game from elsewhere, nothing is
 * sent until the player has answered a question: Cancel keeps what is here, Confirm fetches the
 * other. Tests steer this through play times and the simulated cloud, and wait some frames for its
 * replies.
 */
#include "engine/object/Application.h"
#include "engine/object/Scene.h"
#include "game/battles/BattleController.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/AccountTest.h"

using Core::SaveManager;
using Engine::Application;
using Engine::Cloud;

// In the world, with what keeps the account's copy up to date.
class AutomaticBackupTests : public AccountTest {
protected:
    AutomaticBackupTests() {
        // Has to outlive scene loads, because entering the world and returning to the title both
        // replace the scene.
        Engine::Object::Create("Backup")->Add<Core::AutomaticBackup>()->Owner().SurviveSceneLoads();
        PutCharacter(1, "Ann", 10);
        StartWorld();
        SettleWorld();
    }
    // Play time is what copies are compared by. The second argument is false for a save the player
    // hasn't asked for himself.
    static void SaveAfter(double playTime) {
        SaveManager::Instance->SaveDataDTO->playTime = playTime;
        EXPECT_TRUE(SaveManager::Instance->SaveData(true, false));
    }
    // Leaving and coming back at once; the frames let the requests to the cloud be answered.
    void LookAtAnotherApp() {
        Application::SetPaused(true);
        Application::SetPaused(false);
        Frames(4);
    }

    // Initialised before the constructor's body runs, so the base class must already have provided
    // the canvas.
    const Engine::Ref<UI::ConfirmPopup> Question = UI::GlobalCanvas::Instance->ConfirmPopup();
};

TEST_F(AutomaticBackupTests, TheAccountHasTheLastSaveAfterSomeMinutesOrWhenTheGameIsLeftAlone) {
    SaveAfter(100);
    Frames(8);
    EXPECT_EQ(Backups(), "Ann 100");
    // Of two saves in quick succession only the last is sent, and not within the first minute.
    SaveAfter(200);
    SaveAfter(300);
    Seconds(60);
    EXPECT_EQ(Backups(), "Ann 100");
    Seconds(250);
    EXPECT_EQ(Backups(), "Ann 300");
    SaveManager::Instance->SaveDataDTO->playTime = 350;
    // With true as second argument the save goes up without waiting for the interval.
    EXPECT_TRUE(SaveManager::Instance->SaveData(true, true));
    Frames(8);
    EXPECT_EQ(Backups(), "Ann 350") << "he has asked for it";
    SaveAfter(400);
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 400");

    SaveAfter(500);
    // The upload fails while this is set. The save must stay marked as unsent, or the later wait
    // would bring nothing.
    Cloud::Simulated.Refusal = "closed";
    LookAtAnotherApp();
    Cloud::Simulated.Refusal = "";
    EXPECT_EQ(Backups(), "Ann 400");
    Seconds(310);
    EXPECT_EQ(Backups(), "Ann 500") << "what didn't arrive is sent again";
}

TEST_F(AutomaticBackupTests, APhoneThatWasLeftBehindReplacesNoLongerEvening) {
    Upload("Ann", 1000);
    // 100 is less than the 1000 in the account, so this save stays on the device.
    SaveAfter(100);
    Frames(8);
    EXPECT_EQ(Backups(), "Ann 1000");
    SaveAfter(200);
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 1000");
    Question->Cancel();
    // One more than the account's 1000, and the question has been answered, so it may replace the
    // copy.
    SaveAfter(1001);
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 1001");
}

TEST_F(AutomaticBackupTests, WhoWakesAPhoneIsAskedOnlyIfHePlayedLongerWithAnother) {
    const auto isAskedAfter = [&](double playTimeElsewhere) {
        Upload("Ann", playTimeElsewhere);
        LookAtAnotherApp();
        return Question->IsShown();
    };
    // With so many decimals, a copy of his own that came back slightly changed could pass for a
    // longer game elsewhere.
    SaveAfter(100.123456789);
    Frames(8);
    LookAtAnotherApp();
    EXPECT_FALSE(Question->IsShown()) << "he has only this phone";
    EXPECT_FALSE(isAskedAfter(50)) << "this one was played longer";
    SaveManager::Instance->SaveDataDTO->playTime = 900;  // in a fight, say, and not saved
    EXPECT_TRUE(isAskedAfter(1000));
    // While the question is open, saving is blocked, so that the answer is still his to give.
    EXPECT_FALSE(SaveManager::Instance->CanSave()) << "a fight may end meanwhile";
    // Cancel also saves what was only in memory: the file reaches 900, though the last save was at
    // 100.
    Question->Cancel();
    Frames(8);
    EXPECT_GE(SaveManager::TryToLoadLocalSaveData(1)->playTime, 900) << "he stays with all that he has done here";
    EXPECT_FALSE(isAskedAfter(1000)) << "he has said so";
    // The answer holds for the copy it was given about; a longer one raises the question again.
    EXPECT_TRUE(isAskedAfter(6000)) << "another evening elsewhere, of which he hasn't spoken";
}

// Hours in which it lay open count as played, so its way is always the longer one.
TEST_F(AutomaticBackupTests, AGameThatLayOpenReplacesNoEveningElsewhere) {
    // Reads the file and not the state in memory, since the two differ while a question is open.
    const auto playTimeInFile = [] { return SaveManager::TryToLoadLocalSaveData(1)->playTime; };
    Upload("Ann", 1000);
    StartWorld();  // the title lay open meanwhile
    SettleWorld();
    EXPECT_TRUE(Question->IsShown());
    Question->Cancel();
    Frames(8);

    Upload("Ann", 2000);
    // The regular check asks as well, without his leaving the game.
    Seconds(310);
    EXPECT_TRUE(Question->IsShown()) << "he needn't touch it";
    // 8000 is more than 2000, yet it must neither go up nor reach the file before he has answered.
    // Otherwise a restart would find the longer time here and overwrite the evening elsewhere.
    SaveAfter(8000);  // as a dungeon does that he was on his way to
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 2000");
    EXPECT_LT(playTimeInFile(), 2000) << "the game may end now";
    // Now the held save is written at once, without waiting for a frame.
    Question->Cancel();
    EXPECT_EQ(playTimeInFile(), 8000) << "he stays with what he has saved here";
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 8000");

    Upload("Ann", 8100);
    // A save looks at the account before it sends, so the question comes without a pause.
    SaveAfter(8200);
    Frames(8);
    EXPECT_TRUE(Question->IsShown()) << "he has come back, and done something here";
    Question->Cancel();
    LookAtAnotherApp();
    EXPECT_EQ(Backups(), "Ann 8200");

    Upload("Ann", 8500);
    SaveAfter(9000);
    // The first look fails. That must not count as permission to send 9000 over 8500; the next
    // look asks.
    Cloud::Simulated.Refusal = "closed";
    LookAtAnotherApp();
    Cloud::Simulated.Refusal = "";
    LookAtAnotherApp();
    ASSERT_TRUE(Question->IsShown());
    EXPECT_EQ(Backups(), "Ann 8500");
    // He takes the other game, and the 9000 saved here gives way to 8500.
    Question->Confirm();
    Seconds(2);
    EXPECT_EQ(playTimeInFile(), 8500);
}

TEST_F(AutomaticBackupTests, WhatArrivedThoughNobodyHeardOfItWasPlayedHere) {
    Cloud::Simulated.Refusal = "closed";
    SaveAfter(500);
    LookAtAnotherApp();
    SaveAfter(600);
    LookAtAnotherApp();
    Cloud::Simulated.Refusal = "";
    // Plays the upload of 500 that arrived although its answer was lost. The time matches one sent
    // from here, so it isn't taken for another device's game, and 600 follows unasked.
    Upload("Ann", 500);
    Seconds(25);
    EXPECT_FALSE(Question->IsShown());
    EXPECT_EQ(Backups(), "Ann 600");
}

TEST_F(AutomaticBackupTests, TheQuestionWhereHeGoesOnWaitsForOthersAndIsLostToNone) {
    // Puts another notice in the popup, checks that the question doesn't overwrite it, and tells
    // whether the question appears once the notice is closed.
    const auto isAskedAfter = [&](const char* notice) {
        Question->Tell(notice);
        Frames(2);
        EXPECT_EQ(Question->Text(), notice);
        Question->Cancel();
        Frames(2);
        return Question->IsShown();
    };
    const auto duel = Engine::Object::Create("Duel")->Add<Battles::BattleController>();
    Battles::BattleController::PVPInstance = duel;
    SaveAfter(100);
    Frames(8);
    Upload("Ann", 1000);
    // A scheduled duel holds the question back; it is kept and comes when the duel is over.
    duel->IsBattleScheduled = true;
    LookAtAnotherApp();
    EXPECT_FALSE(isAskedAfter("Your turn")) << "whoever leaves a duel has lost it";
    duel->IsBattleScheduled = false;
    EXPECT_TRUE(isAskedAfter("A friend wants to fight"));
    EXPECT_TRUE(isAskedAfter("Nobody answers"));
    const auto canvas = UI::GlobalCanvas::Instance;
    canvas->FadeInLoadingScreen(0);
    EXPECT_FALSE(isAskedAfter("Nobody has room"));
    // The question waits for the full second of the fade: not yet at 0.9, there at 1.1.
    canvas->FadeOutLoadingScreen(1);
    Seconds(0.9);
    EXPECT_FALSE(Question->IsShown()) << "fingers go through what fades";
    Seconds(0.2);
    EXPECT_TRUE(Question->IsShown());

    SaveManager::Instance->SaveDataDTO->playTime = 5000;
    Question->Confirm();
    // The 5000 in memory must not be written over the fetched copy, so the file still says 1000 in
    // the end.
    SaveManager::Instance->AutoSave();  // a fight ends while the screen fades
    Seconds(2);
    EXPECT_EQ(Engine::Scene::Active().Name(), "StartScene");
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(1)->playTime, 1000);
}

TEST_F(AutomaticBackupTests, ItSendsWhatWasSavedAndNothingThatCameSince) {
    const auto& saves = SaveManager::Instance;
    saves->SetValue("$teeth", 7.0f);
    SaveAfter(100);
    saves->SetValue("$teeth", 8.0f);
    saves->LastSavedDataDTO()->playerLevel = 99;  // as a fight below the gate makes its mark there
    // The upload starts only after the save has returned. Had it read the live data, the copy
    // would hold 8 and 99.
    Frames(8);
    Engine::Shared<SaveDataDTO> kept;
    Client->GetCharacterBackup(saves->SaveDataDTO->guid, {saves, [&](Engine::Shared<SaveDataDTO> document) { kept = document; }}, {});
    Frames(4);
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->playTime, 100);
    EXPECT_EQ(kept->YarnFloats->Get("$teeth"), 7);
    EXPECT_NE(kept->playerLevel, 99);
}

TEST_F(AutomaticBackupTests, TheLastSaveWaitsForAnUploadThatIsUnderWay) {
    SaveAfter(100);
    // The first attempt fails and is repeated, so the upload of 100 is still open when 200 is
    // saved. If both ran at once, the older might arrive last and win.
    Cloud::Simulated.TransientFaults = 1;  // it takes a while
    LookAtAnotherApp();
    SaveAfter(200);
    Frames(8);
    EXPECT_EQ(Backups(), "");
    Seconds(2);
    EXPECT_EQ(Backups(), "Ann 200");
}
