/*
 * Checks that synchronizing with the cloud brings back a deleted local save and, where two copies
 * differ, keeps the one with more play time. The fixture starts a world first, because the test
 * edits the document that the running SaveManager holds.
 */
#include "tests/game/AccountTest.h"

using Core::SaveManager;

// Characters follow their player's account.
class CloudSaveTests : public AccountTest {
protected:
    CloudSaveTests() {
        StartWorld();
        SettleWorld();
    }
    void Synchronize() {
        SaveManager::Instance->StartRoutine(SaveManager::Instance->SynchronizeCloudSaves());
        Frames(20);
    }
    static std::string GuidIn(int slot) {
        const auto document = SaveManager::TryToLoadLocalSaveData(slot);
        return document ? document->guid : "";
    }
};

TEST_F(CloudSaveTests, ALostCharacterComesBackAndTheLongerPlayedOneWins) {
    const auto document = SaveManager::Instance->SaveDataDTO;
    EXPECT_EQ(document->createdBy, Client->UserID());
    document->playTime = 100;
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    // This puts the character into the cloud, so that the next synchronization has something to
    // restore after the local file is gone.
    Synchronize();
    ASSERT_TRUE(SaveManager::TryToDeleteLocalSaveData(1));
    Synchronize();
    EXPECT_EQ(GuidIn(1), document->guid);

    // Played on without the network, then on another phone.
    document->playTime = 200;
    ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(document, 1));
    Synchronize();
    document->playTime = 150;
    ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(document, 1));
    // The cloud holds 200 from the last synchronization, so the local 150 loses although it was
    // written later.
    Synchronize();
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(1)->playTime, 200);
}
