// The story's scenes in the real world, and what is left of one that is broken off.
#include "engine/draw/Camera.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectTransform.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/YarnBridge.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/HUD.h"
#include "game/world/areas/Belltower.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPC.h"
#include "game/world/objects/PremiumChestType.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"
#include "game/world/scripting/GlobalGenericMovePlayerToNpcDialoguePositionCutscene.h"
#include "game/world/scripting/PostAlaricBattleCutscene.h"
#include "tests/game/WorldTest.h"

using Character::StateMachine::StateMachine;
using World::Cutscenes::Cutscene;

// Scenes are started for real and then left to finish, stopped, or switched off at different
// moments. Afterwards the helpers here ask whether pause, input, HUD and camera have been given
// back.
class StagedSceneTests : public WorldTest {
protected:
    static Engine::Ref<UIManager> Interface() { return UIManager::Current(); }
    static bool IsCameraWithPlayer() {
        return CameraStuff::CameraController::Instance->Follow() == Services::Instance->Player->GetLookAtTransform();
    }
    // The HUD's counter must be exactly 0, so a hide without its matching show is noticed even
    // when no scene runs any more.
    static bool IsWorldFree() {
        return !Cutscene::AnyCutsceneRunning() && !StateMachine::GlobalPause() && !Util::InputBlocking::ShouldBlockInput() &&
            Interface()->HUD->HideHudCounter() == 0;
    }
    // Taps the middle of the button's rectangle on the screen instead of calling the button, so
    // whatever keeps a tap from it counts too. If a page opens, it stays open.
    bool OpensItsPage(const std::string& button) {
        Tap(Interface()->HUD->Owner().ChildByName("Top Left/" + button)->Get<Engine::RectTransform>()->WorldBounds().Center());
        return Interface()->HasOpenView();
    }
};

TEST_F(StagedSceneTests, WhoeverIsCalledAwayWhileAStrangerComesHasHisWorldBack) {
    EnterWorld();
    YarnBridge::TriggerEvent("PostAlaricBattleCutscene");
    Seconds(4);
    const auto scene = Engine::FindAll<World::Cutscenes::PostAlaricBattleCutscene>().at(0);
    ASSERT_TRUE(scene->IsRunning());
    EXPECT_EQ(Interface()->HUD->HideHudCounter(), 1);
    // Comes too early on purpose: four seconds into the scene the event must not book a defeated
    // enemy.
    YarnBridge::TriggerEvent("BiteAlaricRat");
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->defeatedEnemies->Count(), 0u) << "the rat isn't there yet";
    scene->StopCutscene();
    Seconds(1);
    EXPECT_TRUE(IsWorldFree());
}

TEST_F(StagedSceneTests, AnEnemyIsShownWhileEverybodyHoldsStill) {
    EnterWorld();
    const auto scene = World::Cutscenes::GenericEnemySpawnCutscene::Instance;
    scene->Boss = Engine::FindAll<Character::Enemy>().at(0);
    scene->StartCutscene();
    Seconds(1);
    EXPECT_TRUE(StateMachine::GlobalPause());
    EXPECT_TRUE(scene->Boss->ForceKeepPuppet());
    EXPECT_FALSE(OpensItsPage("Quests")) << "nobody sees that button";
    Seconds(9);
    EXPECT_FALSE(scene->IsRunning());
    EXPECT_FALSE(scene->Boss->ForceKeepPuppet());
    EXPECT_TRUE(IsWorldFree());

    // Each moment cuts the scene at another stretch. The puppet is checked without a frame in
    // between, so its release must happen while the object is being switched off; pause, input and
    // camera have a second.
    for (const double moment : {0.02, 1.0, 3.0, 5.0, 7.0}) {
        SCOPED_TRACE(moment);
        scene->StartCutscene();
        Seconds(moment);
        ASSERT_TRUE(scene->IsRunning());
        scene->Owner().SetActive(false);  // broken off
        EXPECT_FALSE(scene->Boss->ForceKeepPuppet());
        Seconds(1);
        EXPECT_TRUE(IsWorldFree());
        EXPECT_TRUE(IsCameraWithPlayer());
        // Otherwise the next round would start the scene on an inactive object.
        scene->Owner().SetActive(true);
    }
}

TEST_F(StagedSceneTests, WhoStepsUpToTalkOpensNoPageByAButtonThatHasFaded) {
    EnterWorld();
    const auto scene = World::Cutscenes::GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Instance;
    scene->SetData(Engine::FindFirst<Character::NPC>(), "Agnes");
    scene->StartCutscene();
    Seconds(0.3);
    ASSERT_TRUE(scene->IsRunning());
    EXPECT_FALSE(OpensItsPage("Quests"));
    scene->StopCutscene();
    Seconds(1);
    EXPECT_TRUE(IsWorldFree());
    // The counter-proof: the same tap opens the page once the scene is over, so the refusal above
    // came from the scene and not from a button that was missed.
    EXPECT_TRUE(OpensItsPage("Quests"));
}

TEST_F(StagedSceneTests, IntoAnotherRoomTheCameraGoesThroughTheDark) {
    EnterWorld();
    const auto scene = World::Cutscenes::GenericEnemySpawnCutscene::Instance;
    // With true the search takes in inactive enemies too, as the one wanted needn't be in the
    // world yet.
    for (const auto& enemy : Engine::FindAll<Character::Enemy>(true))
        if (enemy->NpcID() == Character::NpcID::WolfMother) scene->Boss = enemy;
    // Measured in two dimensions, so how far the camera stands back from the world doesn't matter.
    const auto isThere = [&] {
        return Engine::Vector2::Distance(Engine::Camera::Main()->Owner().Position(), scene->Boss->Owner().Position()) < 3;
    };
    scene->StartCutscene();
    // Not near after 0.4 s but near after 0.8 s: the camera has to change over in between rather
    // than travel slowly.
    Seconds(0.4);
    EXPECT_FALSE(isThere());
    Seconds(0.4);
    EXPECT_TRUE(isThere()) << "and nothing is seen of the way";
    scene->Owner().SetActive(false);
    Seconds(1);
    EXPECT_TRUE(IsWorldFree() && IsCameraWithPlayer());
}

TEST_F(StagedSceneTests, ABellThatIsBrokenOffGivesEverythingBack) {
    EnterWorld();
    const auto bell = Engine::FindFirst<World::Belltower>();
    const auto player = Services::Instance->Player;
    for (const double moment : {0.05, 0.5, 2.0, 3.0, 4.0, 5.0}) {
        SCOPED_TRACE(moment);
        bell->RingBell();
        Seconds(moment);
        // Makes sure that the bell is really cut short; a ring that had already ended would prove
        // nothing.
        ASSERT_TRUE(bell->IsRinging());
        bell->Owner().SetActive(false);
        EXPECT_FALSE(bell->IsRinging());
        Seconds(1.2);
        EXPECT_TRUE(IsWorldFree());
        EXPECT_TRUE(IsCameraWithPlayer());
        bell->Owner().SetActive(true);
    }
    // Now a ring may run to its end. The single action has to vanish meanwhile and be back 15
    // seconds after the press, when the player has a buff as well.
    player->Owner().SetPosition(bell->Owner().Position() + Engine::Vector3{0, -1});
    Seconds(1);
    EXPECT_EQ(Interface()->InteractableActions().size(), 1u);
    Interface()->InteractPressed();
    Seconds(1);
    EXPECT_TRUE(Interface()->InteractableActions().empty()) << "a ringing bell offers nothing";
    Seconds(14);
    EXPECT_FALSE(bell->IsRinging());
    EXPECT_EQ(Interface()->InteractableActions().size(), 1u);
    EXPECT_TRUE(IsWorldFree() && IsCameraWithPlayer());
    EXPECT_NE(player->BelltowerBuff, World::BelltowerBuff::None);
}

TEST_F(StagedSceneTests, TheFirstChestIsExplainedStepByStep) {
    using UI::Tutorials::TutorialBase, UI::Tutorials::TutorialID;
    EnterWorld();
    Core::SaveManager::Instance->SaveDataDTO->hasStartedPremiumChestTutorial = true;
    Services::Instance->Player->SetPremiumCurrency(1000);
    const auto popup = Interface()->PremiumChestPopup;
    popup->OpenChest(World::PremiumChestType::Rare);
    Seconds(0.5);
    // Comparing with a list of one demands that no earlier step is left showing and no later one
    // has come too soon. Completing a step brings up the next, so the order of the ids matters.
    for (const TutorialID step :
        {TutorialID::PremiumChestTutorialStep1, TutorialID::PremiumChestTutorialStep2, TutorialID::PremiumChestTutorialStep3}) {
        ASSERT_EQ(TutorialBase::ShowingTutorials, std::vector{step});
        for (const auto& shown : Engine::FindAll<TutorialBase>())
            if (shown->TutorialID() == step) shown->CompleteTutorialAndStartNext();
    }
    // The fourth step isn't completed like the others: it has to go when the popup is closed.
    EXPECT_EQ(TutorialBase::ShowingTutorials, std::vector{TutorialID::PremiumChestTutorialStep4});
    popup->Close();
    Seconds(1);
    EXPECT_TRUE(TutorialBase::ShowingTutorials.empty());
    popup->OpenChest(World::PremiumChestType::Rare);
    Seconds(0.5);
    EXPECT_TRUE(TutorialBase::ShowingTutorials.empty()) << "once is enough";
}
