/*
 * Runs an Animator on a small figure with an arm and a hand, and checks states, poses, events and
 * blending frame by frame. The fixture's constructor writes clips and a controller as content,
 * then opens a scene that uses them. The tests steer the figure by parameters or Play, let frames
 * pass and compare with values worked out from the clips' keys. Bell records what events call, and
 * Latecomer changes things late in a frame. Some tests add controllers of their own or load faulty
 * content on purpose.
 */
#include "engine/animate/Animator.h"

#include "engine/animate/AnimatorController.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

// What clips call and change.
class Bell : public Component {
public:
    // A log of the calls in their order: Ring adds a dot, Say its text and Show the clip's name.
    std::string Rung;
    float Loudness = 1;
    void Ring() { Rung += "."; }
    void Say(const std::string& text) { Rung += text; }
    void Show(Asset<AnimationClip> clip) { Rung += clip->Name(); }

    REFLECTED
};

// Looks at the pose as a camera would, and as a routine or late call can change it before.
class Latecomer : public Component {
public:
    std::function<void()> WhenLate;

protected:
    void OnLate() override {
        // The function is taken out before it is called, so it runs in one frame only.
        if (WhenLate) std::exchange(WhenLate, nullptr)();
    }

    REFLECTED
};

}

// Clips reach a component by these names: the track Bell.Loudness needs the field, and the events
// need the operations.
REFLECT(Bell, Engine::Component)
    FIELD(Loudness)
    OPERATION(Ring)
    OPERATION(Say)
    OPERATION(Show)
END
REFLECT(Latecomer, Engine::Component)
END

class AnimatorTest : public GameTest {
protected:
    AnimatorTest() {
        // Lengths in seconds; a frame is 0.02.
        AddContent("test/clips.yaml", R"(
type: AnimationClip
assets:
  Idle:
    Loops: true
    Length: 1
    Interpolation: Linear
    Tracks: {Arm: {rotation: {0: 0, 0.5: 10, 1: 0}}}
  Walk:
    Loops: true
    Length: 0.4
    Events: [{At: 0, Call: Say, Argument: left}, {At: 0.2, Call: Say, Argument: right}]
  Hit:
    Interpolation: Linear
    Tracks:
      ".": {position: {0: 0 0, 0.5: 5 0}, Bell.Loudness: {0: 1, 0.5: 3}}
      Arm: {rotation: {0: 90}}
      Arm/Hand: {active: {0: true, 0.25: false}}
    Events:
      - {At: 0.1, Call: Ring}
      - {At: 0.1, Call: Unknown}
      - {At: 0.1, Call: Show, Asset: test/Box}
      - {At: 0.1, Call: Show, Asset: test/clips/Idle}
)");
        // An object's template, not a clip: Hit passes it to Show to see that an asset of the
        // wrong kind is left out.
        AddContent("test/Box.yaml", "position: 1 1\n");
        // Fresh is written first, yet the figure is expected to begin in Idle. The conditions from
        // anywhere exclude each other, so a dead figure can't be hit.
        AddContent("test/Controller.yaml", R"(
type: AnimatorController
Parameters: {speed: float, isDead: bool, isAwake: bool true, combo: int 2, hit: trigger}
States:
  Fresh: {}
  Idle:
    Clip: test/clips/Idle
    Transitions: [{To: Walk, When: speed > 0.1 and isAwake, Blend: 0}]
  Walk:
    Clip: test/clips/Walk
    SpeedParameter: speed
    Transitions: [{To: Idle, When: speed < 0.1, Blend: 0.2}]
  Hit: {Clip: test/clips/Hit, Transitions: [{To: Idle, Blend: 0}]}
  Death: {}
FromAnywhere:
  - {To: Death, When: isDead, Blend: 0}
  - {To: Hit, When: hit and not isDead, Blend: 0}
)");
        // Position 1 2 and the arm's 45 degrees are what the tests expect back when no clip
        // animates them. The Bell is disabled on purpose, as events should reach it all the same.
        OpenScene(R"(
objects:
  Figure:
    position: 1 2
    Animator: {_controller: test/Controller}
    Bell: {enabled: false}
    Latecomer:
    children:
      Arm:
        rotation: 45
        children: {Hand: {}}
)");
        Figure = FindActiveByName("Figure")->Get<Animator>();
        Arm = FindActiveByName("Arm");
    }
    std::string State() const {
        for (const char* name : {"Fresh", "Idle", "Walk", "Hit", "Death"})
            if (Figure->CurrentState().Hash == StableHash(name)) return name;
        return "none";
    }
    // Counts in lengths of the clip and goes on over the loop's end: 1.5 is the middle of the
    // second round.
    float Time() const { return Figure->CurrentState().NormalizedTime; }
    float ArmAngle() const { return Arm->LocalRotation().Euler().Z; }

    Ref<Animator> Figure;
    Ref<Object> Arm;
};

TEST_F(AnimatorTest, ParametersLeadFromStateToState) {
    EXPECT_EQ(State(), "Idle");
    Figure->SetFloat("speed", 2);
    Frames(1);
    EXPECT_EQ(State(), "Walk");
    // 15 frames of 0.02 s at speed 2 make 0.6 s, and the clip lasts 0.4 s. The frame in which the
    // state changed adds no time.
    Frames(15);
    EXPECT_NEAR(Time(), 1.5f, 1e-3f) << "15 frames at double speed, counted over the loop's end";
    // Left at 0, right at 0.2 and left again when the loop starts over at 0.4.
    EXPECT_EQ(Figure->Get<Bell>()->Rung, "leftrightleft");
    Figure->SetTrigger("hit");
    Frames(1);
    EXPECT_EQ(State(), "Hit");
    // The movement it caused has used the trigger up.
    EXPECT_FALSE(Figure->GetBool("hit"));
    // Hit lasts 0.5 s, which is 25 frames, so after 24 it must still be there.
    Frames(24);
    EXPECT_EQ(State(), "Hit");
    // With speed still at 2, Idle would lead on to Walk.
    Figure->SetFloat("speed", 0);
    Frames(1);
    EXPECT_EQ(State(), "Idle") << "a movement without conditions ends by itself";
    // Parameters can be named by their hash as well as by their text.
    Figure->SetBool(StableHash("isDead"), true);
    Figure->SetTrigger("hit");
    Frames(100);
    EXPECT_EQ(State(), "Death");
    // Death has no clip, but its time runs on as if it were about a second long: 100 frames are 2
    // s.
    EXPECT_GT(Time(), 1.9f);
}

TEST_F(AnimatorTest, ClipsMoveObjectsAndValuesAndGiveThemBack) {
    Frames(1);
    Figure->Play("Hit");
    EXPECT_EQ(State(), "Idle") << "it takes effect with the next step";
    Frames(1);
    EXPECT_EQ(State(), "Hit");
    EXPECT_EQ(Figure->Owner().LocalPosition(), Vector3(0, 0));
    // 0.26 s of 0.5 s is 0.52 of the way: 5 * 0.52 = 2.6 for the position and 1 + 2 * 0.52 = 2.04
    // for the loudness. It is also just past 0.25 s, where the hand is switched off.
    Frames(13);
    EXPECT_NEAR(Figure->Owner().LocalPosition().X, 2.6f, 1e-3f);
    EXPECT_NEAR(Figure->Get<Bell>()->Loudness, 2.04f, 1e-3f);
    EXPECT_NEAR(ArmAngle(), 90, 1e-3f);
    EXPECT_FALSE(Arm->Child(0)->IsActive());
    EXPECT_EQ(Figure->Get<Bell>()->Rung, ".Idle") << "a disabled component hears events, wrong assets are passed over";
    // Together 25 frames, the whole clip. Idle has no tracks for the position or the hand, so both
    // return to what the scene gave them.
    Frames(12);
    EXPECT_EQ(State(), "Idle");
    EXPECT_EQ(Figure->Owner().LocalPosition(), Vector3(1, 2));
    EXPECT_TRUE(Arm->Child(0)->IsActive());
}

TEST_F(AnimatorTest, MovementsPassSmoothlyIntoEachOther) {
    Figure->SetFloat("speed", 1);
    Frames(1);
    EXPECT_NEAR(ArmAngle(), 45, 1e-3f) << "walking leaves the arm as the template has it";
    Figure->SetFloat("speed", 0);
    // The blend begins in this frame with no weight yet for Idle.
    Frames(1);
    EXPECT_NEAR(ArmAngle(), 45, 1e-3f);
    // 0.1 s is half of the blend of 0.2 s. Idle alone would have the arm at 2 degrees by now, so
    // it stands halfway between 45 and 2.
    Frames(5);
    EXPECT_NEAR(ArmAngle(), 45 + (2 - 45) * 0.5f, 1e-2f);
    // The blend is over, and Idle at 0.2 s has the arm at 4 degrees.
    Frames(5);
    EXPECT_NEAR(ArmAngle(), 4, 1e-2f);
}

// Run uses the same clip and takes over Walk's time. After 12 frames, 0.24 s, the step at 0.2 s
// has been heard once; starting at 0 instead, Run would say left a second time.
TEST_F(AnimatorTest, WhoeverBeginsToRunTreadsWithTheOtherFoot) {
    AddContent("test/Gaits.yaml", R"(
type: AnimatorController
Parameters: {runs: bool}
States:
  Walk: {Clip: test/clips/Walk, Transitions: [{To: Run, When: runs, KeepsTime: true}]}
  Run: {Clip: test/clips/Walk}
)");
    Figure->SetController(LoadAsset<AnimatorController>("test/Gaits"));
    Frames(4);
    Figure->SetBool("runs", true);
    Frames(8);
    EXPECT_EQ(Figure->Get<Bell>()->Rung, "leftright");
}

TEST_F(AnimatorTest, PicturesAndColoursHaveTheirOwnNames) {
    const auto texture = std::make_shared<Texture>(8, 8, TextureKind::Color);
    const auto open = std::make_shared<Sprite>(Asset<Texture>(texture), Rect{0, 0, 4, 4}),
               shut = std::make_shared<Sprite>(Asset<Texture>(texture), Rect{4, 0, 4, 4});
    open->SetIdentity("eyes/open");
    shut->SetIdentity("eyes/shut");
    // The clip names the sprites by these identities, so they are in the store before it is
    // loaded.
    AssetStore::Add(open);
    AssetStore::Add(shut);
    AddContent("test/Blink.yaml",
        "type: AnimationClip\nInterpolation: Linear\nTracks: {Arm: {sprite: {0: eyes/open, 0.1: eyes/shut}, color: {0: 1 1 1, 0.2: 1 0 "
        "0}}}\n");
    AddContent("test/Face.yaml", "type: AnimatorController\nStates: {Idle: {Clip: test/Blink}}\n");
    const auto eyes = Arm->Add<SpriteRenderer>();
    Figure->SetController(LoadAsset<AnimatorController>("test/Face"));
    // At 0.06 s the first picture still shows. Pictures change at their key even in a clip with
    // linear interpolation.
    Frames(3);
    EXPECT_EQ(eyes->Picture().Get(), open.get());
    // At 0.12 s the picture of 0.1 s has come, and green has fallen from 1 to 1 - 0.12 / 0.2 =
    // 0.4.
    Frames(3);
    EXPECT_EQ(eyes->Picture().Get(), shut.get());
    EXPECT_NEAR(eyes->Color().G, 0.4f, 1e-3f);
}

TEST_F(AnimatorTest, WhatTheControllerLacksChangesNothing) {
    Figure->Play("Juggle");
    // Hit is a state, but with 1 as the second argument the call has no effect.
    Figure->Play("Hit", 1);
    Figure->SetFloat("wind", 3);
    Frames(1);
    EXPECT_EQ(State(), "Idle");
    EXPECT_EQ(Figure->GetFloat("wind"), 0);
    Figure->SetController(nullptr);
    Figure->Play("Hit");
    Frames(1);
    // Without a controller there is no state, and its hash reads 0.
    EXPECT_EQ(Figure->CurrentState().Hash, 0);
}

TEST_F(AnimatorTest, SwitchingOffForgetsUnlessTold) {
    struct Case {
        const char* Name;
        bool Keeps;
        void (*Interrupt)(Animator&);
        const char* State;
        int Combo;
    };
    // The cases follow each other on one figure, so each sets the state and the number anew.
    // Switching the object off resets both, to Idle and the controller's 2, unless told to keep
    // them. Switching off only the component keeps them anyway, and Rebind resets them even when
    // they are to be kept.
    for (const Case& test : {Case{"object off and on", false,
                                 [](Animator& a) {
                                     a.Owner().SetActive(false);
                                     a.Owner().SetActive(true);
                                 },
                                 "Idle", 2},
             Case{"the same, keeping", true,
                 [](Animator& a) {
                     a.Owner().SetActive(false);
                     a.Owner().SetActive(true);
                 },
                 "Death", 7},
             Case{"component off and on", false,
                 [](Animator& a) {
                     a.SetEnabled(false);
                     a.SetEnabled(true);
                 },
                 "Death", 7},
             Case{"rebind", true, [](Animator& a) { a.Rebind(); }, "Idle", 2}}) {
        Figure->SetKeepsStateOnDisable(test.Keeps);
        Figure->Play("Death");
        Figure->SetInt("combo", 7);
        // Play takes effect with a step, so the figure must be in Death before it is interrupted.
        Frames(1);
        test.Interrupt(*Figure);
        Frames(1);
        EXPECT_EQ(State(), test.State) << test.Name;
        EXPECT_EQ(Figure->GetInt("combo"), test.Combo) << test.Name;
    }
}

TEST_F(AnimatorTest, AnInactiveOneTakesParametersAndPlays) {
    Figure->Owner().SetActive(false);
    Figure->SetInt("combo", 5);
    Figure->Play("Hit", 0, 0.5f);
    Figure->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(Figure->GetInt("combo"), 5);
    EXPECT_EQ(State(), "Hit");
    // The frame in which Play takes effect adds no time, so the half is exact.
    EXPECT_EQ(Time(), 0.5f);
}

// A puppet that comes into view must never be seen in its template's pose.
TEST_F(AnimatorTest, ALateChangeIsPosedBeforeItIsDrawn) {
    Frames(1);
    Figure->Get<Latecomer>()->WhenLate = [&] { Figure->Play("Hit", 0, 0.5f); };
    Frames(1);
    // Half of the clip has the position at 5 * 0.5 = 2.5, already in the same frame in which the
    // late call came.
    EXPECT_EQ(Figure->Owner().LocalPosition(), Vector3(2.5f, 0));
    EXPECT_EQ(Time(), 0.5f) << "no time passes by it";
}

TEST_F(AnimatorTest, AControllerCanBeLikeAnother) {
    AddContent("test/Wolf.yaml", "type: AnimatorController\nBase: test/Controller\nClips: {Idle: test/clips/Hit}\n");
    Figure->SetController(LoadAsset<AnimatorController>("test/Wolf"));
    // Idle now has the length of Hit's clip, 0.5 instead of 1, and no frame is needed to see it.
    // States, parameters and movements come from the base.
    EXPECT_EQ(Figure->CurrentState().Length, 0.5f);
    Figure->SetTrigger("hit");
    Frames(1);
    EXPECT_EQ(State(), "Hit");
}

TEST_F(AnimatorTest, MistakesAreReportedWithTheirPlace) {
    struct Case {
        const char *Text, *Error;
    };
    for (const Case& test : {Case{"type: AnimationClip\nTracks: {.: {colour: {0: 1}}}\n", "nothing to animate is called \"colour\""},
             Case{"type: AnimationClip\nTracks: {.: {position: {0: 1 2, 1: 3}}}\n", "another count of numbers"},
             Case{"type: AnimatorController\nStates: {Idle: {Transitions: [{To: Wlak}]}}\n", "there is no state \"Wlak\""},
             Case{"type: AnimatorController\nStates: {Idle: {Transitions: [{To: Idle, When: a b}]}}\n", "is no condition"},
             Case{"type: AnimatorController\nParameters: {a: number}\nStates: {Idle: {}}\n", "is no parameter"}}) {
        // A key of its own for each text, so that none meets what was loaded for another.
        static int number = 0;
        const std::string key = "test/Wrong" + std::to_string(++number);
        AddContent(key + ".yaml", test.Text);
        // The error has to be announced before the loading that causes it.
        ExpectError(test.Error);
        // Asked for as a plain AssetObject, because the cases hold both clips and controllers.
        AssetStore::Load(typeid(AssetObject), key);
    }
}
