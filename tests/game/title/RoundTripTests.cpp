/*
 * Plays through whole scene changes, from the title over character creation and the opening into
 * the world and back, and checks what survives them. One test repeats the trip and compares counts
 * of components, voices and the volume between rounds; the other restarts the game in the middle
 * and expects the saved character again. The helpers build on each other: MakeCharacter ends in
 * the opening, SkipTale leaves it, and LeaveWorld ends at the open menu, where Continue can be
 * pressed.
 */
#include "engine/object/Scene.h"
#include "engine/ui/TextField.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/UIManager.h"
#include "game/title/CharacterCreatorView.h"
#include "game/title/IntroSceneController.h"
#include "game/world/scripting/Cutscene.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/SettingsView.h"
#include "tests/game/title/TitleTest.h"

#include <gmock/gmock.h>

class RoundTripTests : public TitleTest {
protected:
    // Scenes load over several frames, so it waits for up to 500 and stops early once the name
    // fits. A scene that never comes fails here instead of hanging the run.
    void WaitForScene(const char* name) {
        for (int i = 0; i < 500 && Engine::Scene::Active().Name() != name; ++i) Frames(1);
        ASSERT_EQ(Engine::Scene::Active().Name(), name);
    }
    void MakeCharacter(const char* name) {
        WaitForScene("CreatorScene");
        Seconds(2);
        // The search includes inactive objects and takes the first text field it finds.
        Engine::FindAll<Engine::TextField>(true).at(0)->SetText(name);
        Engine::FindAll<UI::CharacterCreatorView>(true).at(0)->TryStartGame();
        Question().Confirm();
        WaitForScene("IntroScene");
        Seconds(1);
    }
    void SkipTale() {
        const auto tale = Engine::FindAll<UI::IntroSceneController>().at(0);
        // The offer to skip has to be shown, and given its time, before the skip itself is called.
        tale->ShowSkipIntro();
        Seconds(0.7);
        tale->SkipIntro();
    }
    void LeaveWorld() {
        Engine::FindAll<UI::SettingsView>(true).at(0)->GoToMainMenu();
        Services::Instance->UIManager()->ConfirmPopup->Confirm();
        WaitForScene("StartScene");
        WaitForTitle();
        Title().StartClick();
        Seconds(1.2);
    }
};

TEST_F(RoundTripTests, GoingInAndOutLeavesNothingBehind) {
    Util::CustomPrefs::SetBool("Accepted Terms", true);
    OpenMenu();
    Title().NewGame();
    MakeCharacter("Wanderer");
    SkipTale();
    std::size_t components = 0, voices = 0;
    float volume = 0;
    for (int round = 0; round < 5; ++round) {
        WaitForScene("WorldScene");
        Seconds(4);
        EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->name, "Wanderer");
        LeaveWorld();
        EXPECT_EQ(Slots(), "1 Wanderer");
        const auto nowVoices = static_cast<std::size_t>(Audio::AudioManager::GetAssignedVoiceCount());
        const std::size_t nowComponents = Engine::FindAll<Engine::Component>(true).size();
        const float nowVolume = Audio::AudioManager::Instance->GetMasterVolumePercent();
        // The first round has nothing to compare with. From then on a round is held against the
        // one before, at the same point in the menu, so a single component left behind per trip is
        // enough to fail.
        if (round > 0) {
            EXPECT_EQ(nowComponents, components) << "round " << round;
            EXPECT_EQ(nowVoices, voices) << "round " << round;
            EXPECT_FLOAT_EQ(nowVolume, volume) << "round " << round;
        }
        components = nowComponents;
        voices = nowVoices;
        volume = nowVolume;
        Title().Continue();
    }
}

TEST_F(RoundTripTests, WhoIsCalledAwayFromTheOpeningFindsHisCharacterAgain) {
    Util::CustomPrefs::SetBool("Accepted Terms", true);
    OpenMenu();
    Title().NewGame();
    MakeCharacter("Wanderer");
    // Look and guid are noted before the loop clears the creator's static data, which would
    // otherwise be gone when they are compared.
    const auto look = UI::CharacterCreatorView::CharacterAppearanceData->_hairColor;
    const std::string guid = Core::SaveManager::TryToLoadLocalSaveData(1)->guid;
    for (const char* place : {"the pictures", "the world"}) {
        SCOPED_TRACE(place);
        // Static data would outlive Restart within one process. Cleared, it can't stand in for the
        // save, so name and look must come from the file. The first pass leaves from the opening,
        // the second from the world the first one reached.
        UI::CharacterCreatorView::CharacterName.clear();
        UI::CharacterCreatorView::CharacterAppearanceData.reset();
        Restart();
        OpenMenu();
        EXPECT_EQ(Slots(), "1 Wanderer");
        Title().Continue();
        WaitForScene("WorldScene");
        Seconds(4);
        const auto save = Core::SaveManager::Instance->SaveDataDTO;
        EXPECT_EQ(save->name, "Wanderer");
        EXPECT_EQ(save->characterAppearanceData._hairColor, look);
        EXPECT_EQ(save->guid, guid);
        EXPECT_TRUE(World::Cutscenes::Cutscene::AnyCutsceneRunning()) << "the opening begins anew";
    }
}
