/*
 * Checks how cutscenes start, end, fail and are broken off, and what they do to the camera, to
 * saving and to the people in them. Open builds a small world from text, in which scenes, camera
 * and characters refer to each other by name. The tests then start scenes directly, through an
 * event or from a dialogue script, and let game time pass. Their checks rest on the durations and
 * positions in that text.
 */
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/GlobalGenericMovePlayerToNpcDialoguePositionCutscene.h"
#include "game/world/scripting/MoveCharactersToPositionCutscene.h"
#include "game/world/scripting/MoveToNpcAndStartDialogueCutscene.h"
#include "game/world/scripting/StartDialogueAction.h"
#include "game/world/scripting/YarnEventTriggerManager.h"
#include "tests/game/ui/InterfaceTest.h"

using World::Cutscenes::Cutscene;

// Lasts a second, or until it is stopped.
class TestCutscene : public Cutscene {
public:
    int Starts = 0, Stops = 0;
    bool Fails = false;

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override {
        // Counted before the possible exception, so a failed start counts as a start too.
        ++Starts;
        if (Fails) throw Engine::InvalidOperationError("nobody came");
        Engine::Sequence sequence;
        sequence.AppendInterval(1);
        return sequence;
    }
    void OnStopped() override { ++Stops; }

    // Reflection lets the world text in Open create this scene by its name and fill in the
    // inherited trigger name.
    REFLECTED
};
REFLECT(TestCutscene, World::Cutscenes::Cutscene)
END

class CutsceneTests : public InterfaceTest {
protected:
    void Open(const std::string& script = "node: Talker\nHello.  #hello\n") {
        // Added before the world starts, so that the script is there when the runner is created.
        AddContent("dialogue/Test.dialogue", script);
        StartWorld(1, R"(
  People: {NPCManager: }
  Talks: {GameDialogueRunner: }
  Eye: {Camera: , CameraController: {_virtualCamera: View, _cameraPresets: [{cameraPresetId: Main, orthographicSize: {MinAspectRatio: 1 1, MinValue: 6, MaxAspectRatio: 1 1}}]}}
  View: {VirtualCamera: {_target: Player}}
  Scenes: {GlobalGenericMoveCinematicCameraToObjectCutscene: , MoveCinematicCameraBackToMainCamera: , GlobalGenericMovePlayerToNpcDialoguePositionCutscene: }
  Scene: {TestCutscene: {_yarnEventTriggerName: Bell}}
  Tree: {position: 20 0}
  Talker: {position: 5 0, Body: {_kind: Kinematic}, NPC: {_startLookDirection: West}, DialogueStarter: }
  Walk: {MoveCharactersToPositionCutscene: {_characterMovementTargets: [{Character: Talker, Target: Tree, MovementSpeed: Sprint, UsePathing: false}]}}
  Approach: {MoveToNpcAndStartDialogueCutscene: {_npc: Talker, _moveDuration: 1}}
)");
        // The runner is entered in Services by hand before the world settles, since
        // StartDialogueAction and others are not given it by the test.
        Runner = Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
        SettleWorld();
        // The player starts at the origin, five units from Talker and twenty from Tree.
        Player().SetPosition({0, 0});
        Frames(1);
    }
    static Engine::Object& Player() { return Services::Instance->Player->Owner(); }
    static float Size() { return CameraStuff::CameraController::Instance->GetOrthographicSize(); }
    static std::string Followed() { return CameraStuff::CameraController::Instance->Follow()->Name(); }

    Engine::Ref<GameDialogueRunner> Runner;
};

TEST_F(CutsceneTests, TheWorldWaitsWhileOneRuns) {
    Open();
    const auto scene = Find<TestCutscene>();
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
    Util::YarnEventTriggerManager::Invoke("Bell");
    EXPECT_TRUE(Cutscene::AnyCutsceneRunning() && scene->IsRunning());
    EXPECT_FALSE(Core::SaveManager::Instance->CanSave());
    Seconds(0.5);
    // Starting a running scene stops it first, which is the one stop counted below, and then gives
    // it a whole new second.
    scene->StartCutscene();
    EXPECT_EQ(scene->Stops, 1) << "begins anew";
    // This is 1.2 seconds after the first start but 0.7 after the second, so the scene runs on
    // only if its time really began again.
    Seconds(0.7);
    EXPECT_TRUE(scene->IsRunning());
    Seconds(0.5);
    EXPECT_FALSE(Cutscene::AnyCutsceneRunning());
    // The scene has already ended by itself, and that was the second stop. Stopping it once more
    // must not call OnStopped again.
    scene->StopCutscene();
    EXPECT_EQ(scene->Stops, 2);
    scene->SetEnabled(false);
    // A disabled scene does not hear its event, so the count stays at the two starts from before.
    Util::YarnEventTriggerManager::Invoke("Bell");
    EXPECT_EQ(scene->Starts, 2);
    scene->SetEnabled(true);
    scene->StartCutscene();
    // Destroyed while it runs: if the scene still counted as running afterwards, saving would stay
    // blocked.
    scene->Owner().Destroy();
    Frames(1);
    EXPECT_FALSE(Cutscene::AnyCutsceneRunning());
}

TEST_F(CutsceneTests, ScriptsMoveTheCameraAndBringItBack) {
    Open(R"(
node: Tour
<<move_cinematic_camera_to_object_with_zoom Tree 3 1>>
<<move_cinematic_camera_to_object Nobody 1>>
<<move_cinematic_camera_to_object Talker 1 Linear>>
<<move_cinematic_camera_back 1>>
<<wait_frames 100000>>
)");
    // Read before the script starts, as this is the size the last command has to restore.
    const float size = Size();
    Runner->StartDialogue("Tour");
    // Just before the end of the first move, which takes one second.
    Seconds(0.95);
    EXPECT_EQ(Followed(), "Tree");
    EXPECT_NEAR(Size(), 3, 0.1f);
    // At 1.95 seconds the second real move is under way, so the command for Nobody took no time
    // and did not end the script.
    Seconds(1);
    EXPECT_EQ(Followed(), "Talker");
    EXPECT_NEAR(Size(), 3, 0.1f) << "the zoom stays as it is";
    // At 3.15 seconds the way back, from 2 to 3, is over. The long wait in the script keeps the
    // talk open, so it is the command that brings the camera back and not the end of the talk.
    Seconds(1.2);
    EXPECT_EQ(Followed(), "Player") << "where it was before the first move";
    EXPECT_NEAR(Size(), size, 0.01f);
}

TEST_F(CutsceneTests, AnErrorEndsTheSceneAndNotTheGame) {
    Open();
    const auto scene = Find<TestCutscene>();
    scene->Fails = true;
    // The exception reaches the caller, but the scene has to tidy up before it does: nothing
    // counts as running and OnStopped was called.
    EXPECT_THROW(scene->StartCutscene(), Engine::InvalidOperationError);
    EXPECT_FALSE(Cutscene::AnyCutsceneRunning());
    EXPECT_EQ(scene->Stops, 1) << "it gives back what it holds";
}

TEST_F(CutsceneTests, PeopleWalkToTheirPlacesAndBeginToTalk) {
    Open("node: Talker\n<<wait_frames 100000>>\n");
    Find<World::Cutscenes::MoveToNpcAndStartDialogueCutscene>()->StartCutscene();
    // The walk up is set to one second, so the talk must not have begun yet; 0.7 seconds later it
    // has.
    Seconds(1);
    EXPECT_FALSE(Runner->IsDialogueRunning());
    Seconds(0.7);
    EXPECT_TRUE(Runner->IsDialogueRunning());
    EXPECT_EQ(Followed(), "Talker");
    // The script would hold the talk open for 100000 frames. Disabling the runner takes it out of
    // the way before Talker is sent off.
    Runner->SetEnabled(false);
    const auto walk = Find<World::Cutscenes::MoveCharactersToPositionCutscene>();
    const auto isWalking = [] {
        // The cast gives null for another state, so the result says whether Talker is walking to a
        // place at this moment.
        return static_cast<bool>(Engine::SharedCast<Character::StateMachine::MoveToPositionWithSpeedState>(
            Find<Character::NPC>("Talker")->StateMachine()->CurrentState()));
    };
    walk->StartCutscene();
    Seconds(0.3);
    EXPECT_TRUE(isWalking());
    walk->StopCutscene();
    EXPECT_FALSE(isWalking()) << "nobody goes on for a scene that is over";
    walk->StartCutscene();
    Seconds(0.3);
    EXPECT_TRUE(walk->IsRunning());
    // Long enough for a sprint from about 5 to 20. The scene ends by itself once Talker has
    // arrived.
    Seconds(8);
    EXPECT_FALSE(walk->IsRunning());
    EXPECT_NEAR(Thing("Talker")->Position().X, 20, 0.1f);
}

// He stands too close, steps back, and something comes between: he walks on as he likes, and everybody can talk and save.
TEST_F(CutsceneTests, AWalkUpThatIsBrokenOffLeadsToNoTalk) {
    Open("node: Talker\n<<wait_frames 100000>>\n");
    const auto talker = Find<Character::NPC>("Talker");
    const auto steps = World::Cutscenes::GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Instance;
    // The case that destroys the talker must come last, because the same NPC is needed in the
    // first.
    for (const bool isGone : {false, true}) {
        SCOPED_TRACE(isGone);
        // Only 0.3 units from Talker at 5, so the player has to step back before the talk can
        // begin.
        Player().SetPosition({4.7f, 0});
        Frames(2);
        const auto action = Engine::MakeShared<World::Actions::StartDialogueAction>("Talker", talker, false, false);
        Runner->IsDialogueScheduled = true;  // as after a delay
        action->Invoke();
        Frames(3);
        // If no walk were running here, the checks below would hold without proving anything.
        ASSERT_TRUE(steps->IsRunning());
        if (isGone) {
            // Announced before the NPC goes, since the error appears while the seconds pass.
            ExpectError("none was used");
            talker->Owner().Destroy();
            Seconds(6);
        } else steps->StopCutscene();
        Frames(3);
        // The flag set by hand above must be cleared although no talk ever started; left behind,
        // it would count as a talk and keep the game from saving.
        EXPECT_FALSE(GameDialogueRunner::IsDialogueScheduledOrRunning());
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
        const auto machine = Services::Instance->Player->StateMachine();
        EXPECT_FALSE(Engine::SharedCast<Character::StateMachine::MoveToPositionWithSpeedState>(machine->CurrentState()));
        if (!isGone) EXPECT_FALSE(Engine::SharedCast<Character::StateMachine::NPCDialogueState>(talker->StateMachine()->CurrentState()));
    }
}
