/*
 * Brings the characters on the device together with those in the account and compares both sides
 * afterwards. Tests fill slots and backups, run the synchronizing routine frame by frame to its
 * end, and read slots, backups and the popup as short texts. Copies of the same character are
 * compared by play time. The signal at the end is the mark of success, since the routine also
 * finishes when something went wrong.
 */
#include "engine/store/Files.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/AccountTest.h"

#include <gmock/gmock.h>

using Core::SaveManager;
using Engine::Cloud;

namespace {
class EndListener : public Engine::SharedObject {
public:
    void OnSynchronized() { ++Count; }
    int Count = 0;
};
}

// The device's characters and those of the account.
class CloudSynchronizationTests : public AccountTest {
protected:
    // True when it ran to its end.
    bool Synchronize() {
        // A new listener for each run, so a count of 1 speaks for this run alone. It is held here
        // until the count has been read.
        const auto end = Engine::MakeShared<EndListener>();
        Core::Signals::Signals::Get<Core::Signals::OnSynchronizedWithCloud>().AddListener(
            Engine::Bind<&EndListener::OnSynchronized>(end.Get()));
        const auto routine = SaveManager::Instance->StartRoutine(SaveManager::Instance->SynchronizeCloudSaves());
        // The limit makes a routine that never ends fail the test instead of blocking it.
        for (int i = 0; i < 2000 && routine.IsRunning(); ++i) Frames(1);
        EXPECT_FALSE(routine.IsRunning());
        return end->Count == 1;
    }
    // "1 Ann 50, 3 Bob 7"
    static std::string Slots() {
        // Empty slots are skipped, and play times lose their fraction.
        std::string text;
        for (const auto& [slot, document] : SaveManager::GetAllLocalSaveSlots())
            if (document)
                text += (text.empty() ? "" : ", ") + std::to_string(slot) + " " + document->name + " " +
                    std::to_string(static_cast<int>(document->playTime));
        return text;
    }
    static std::string Notice() {
        const auto popup = UI::GlobalCanvas::Instance->ConfirmPopup();
        return popup->IsShown() ? popup->Text() : "";
    }
};

TEST_F(CloudSynchronizationTests, TheLongerPlayedCopyWinsOnEachSide) {
    // Ann is on the device twice: the copy with 80 stays, and slot 1 becomes free for Eve, who
    // exists only in the account. Bob is longer there, Dan is longer here, and Cid is sent up for
    // the first time.
    PutCharacter(1, "Ann", 50);
    PutCharacter(2, "Bob", 10);
    PutCharacter(4, "Ann", 80);
    PutCharacter(5, "Cid", 7);
    PutCharacter(6, "Dan", 30);
    Upload("Bob", 12);
    Upload("Dan", 20);
    Upload("Eve", 3);
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Slots(), "1 Eve 3, 2 Bob 12, 4 Ann 80, 5 Cid 7, 6 Dan 30");
    EXPECT_EQ(Backups(), "Ann 80, Bob 12, Cid 7, Dan 30, Eve 3");
    EXPECT_EQ(Notice(), "");
    // With the main file gone, loading falls back to the backup, which must hold Bob's 10 from
    // before the 12 arrived.
    Engine::Files::Delete(SaveManager::GetLocalSaveSlotPath(2));
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(2)->playTime, 10) << "what was replaced is the backup";
}

TEST_F(CloudSynchronizationTests, NothingIsLostWhenThereAreTooManyOrTheCloudFails) {
    // All ten slots are taken, so Eve finds no room and the run doesn't count as complete. Local3
    // is still updated to 33, as it needs no new slot.
    for (int slot = 1; slot <= 10; ++slot) PutCharacter(slot, "Local" + std::to_string(slot), slot);
    Upload("Local3", 33);
    Upload("Eve", 3);
    EXPECT_FALSE(Synchronize());
    EXPECT_THAT(Notice(), testing::HasSubstr("one character"));
    EXPECT_THAT(Slots(), testing::HasSubstr("3 Local3 33"));
    EXPECT_EQ(Backups(), "Eve 3, Local3 33");

    const std::string before = Slots();
    // When the cloud refuses, the slots must stay exactly as they were.
    Cloud::Simulated.Refusal = "closed";
    EXPECT_FALSE(Synchronize());
    EXPECT_THAT(Notice(), testing::HasSubstr("closed"));
    EXPECT_EQ(Slots(), before);
}

TEST_F(CloudSynchronizationTests, AForeignBackupTakesNobodysPlace) {
    PutCharacter(1, "Ann", 1);
    // The list promises a longer game for Ann, 9 against 1, but the download contains somebody
    // else. Taking it on trust would overwrite Ann's slot. The run still reaches its end, with a
    // notice.
    Cloud::Simulated.Answer = [](const std::string& function, const Engine::Value&) {
        if (function == "listCharacterBackupsFunction")
            return Engine::Value::FromJson(R"({"success": true, "characters": [{"guid": ")" + GuidOf("Ann") + R"(", "playTime": 9}]})");
        return Engine::Value::MapOf(
            {{"success", true}, {"characterData", Engine::Value::FromJson(SavedCharacter("Mallory", 9)->GetRawJson())}});
    };
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Slots(), "1 Ann 1");
    EXPECT_NE(Notice(), "");
}

TEST_F(CloudSynchronizationTests, NobodyWhoIsDeletedComesBackWithAnUploadOfBefore) {
    Cloud::Simulated.TransientFaults = 1;  // it will be tried again
    SaveManager::Instance->UploadSaveDataToCloud(SavedCharacter("Ann", 5));
    // Has to wait for the upload still being retried. Once it is through, nothing is left under
    // way that could arrive after the deletion.
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Backups(), "Ann 5");
    Client->DeleteCharacterBackup(GuidOf("Ann"), {}, {});
    // Time enough for a late retry to show itself.
    Seconds(3);
    EXPECT_EQ(Backups(), "");
}
