#include "game/backend/FirebaseWrapper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "tests/game/WorldTest.h"

using Core::SaveManager;

// Characters follow their player's account.
class CloudSaveTests : public WorldTest {
protected:
    CloudSaveTests() {
        Backend = Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
        Backend->Owner().SurviveSceneLoads();
        Frames(4);
        Backend->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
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

    Engine::Ref<Backend::FirebaseWrapper> Backend;
};

TEST_F(CloudSaveTests, ALostCharacterComesBackAndTheLongerPlayedOneWins) {
    const auto document = SaveManager::Instance->SaveDataDTO;
    EXPECT_EQ(document->createdBy, Backend->UserID());
    document->playTime = 100;
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, true));
    Frames(2);
    ASSERT_TRUE(SaveManager::TryToDeleteLocalSaveData(1));
    Synchronize();
    EXPECT_EQ(GuidIn(1), document->guid);

    // Played on without the network, then on another phone.
    document->playTime = 200;
    ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(document, 1));
    Synchronize();
    document->playTime = 150;
    ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(document, 1));
    Synchronize();
    EXPECT_EQ(SaveManager::TryToLoadLocalSaveData(1)->playTime, 200);
}
