/*
 * Tests the helpers that steer particles, animators and the camera, in small scenes written as
 * text. On looks up a component by the name of an active object and comes back empty when the
 * object lacks it, which some checks rely on. A handle needed after its object is switched off
 * must therefore be taken beforehand. Times are chosen so that a check falls between two events,
 * such as one particle system running dry and its child still going.
 */
#include "engine/animate/Animator.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Scene.h"
#include "game/core/CustomPrefs.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/AnimatorStateData.h"
#include "game/util/ParticleCulling.h"
#include "game/util/ParticleSystemExtensions.h"
#include "game/util/TweenExtensions.h"
#include "tests/game/WorldTest.h"

using Engine::ParticleSystem;
using Engine::Ref;
using namespace Util::ExtensionMethods;

class EffectTests : public WorldTest {
protected:
    template <class T>
    static Ref<T> On(std::string_view object) {
        return Engine::FindActiveByName(object)->Get<T>();
    }
};

TEST_F(EffectTests, FewerParticlesWhenThePlayerWantsIt) {
    OpenScene(R"(
objects:
  Fire:
    ParticleSystem: {_maxParticles: 7, _emissionRate: 10}
    Util.ParticleCulling:
    children:
      Sparks: {layer: 1, ParticleSystem: {_maxParticles: 20, _emissionRate: 8}}
  Rain: {ParticleSystem: {_maxParticles: 30, _emissionRate: 6}, Util.LessParticlesComponent: }
)");
    const auto expect = [&](std::string_view name, int limit, float rate) {
        EXPECT_EQ(On<ParticleSystem>(name)->MaxParticles(), limit) << name;
        EXPECT_FLOAT_EQ(On<ParticleSystem>(name)->EmissionRate(), rate) << name;
    };
    const auto choose = [](bool less) {
        // The signal carries no value, so the preference has to be stored before it is sent.
        Util::CustomPrefs::SetBool("Less Particles", less);
        Core::Signals::Signals::Get<Core::Signals::OnLessParticlesChanged>().Dispatch();
    };
    choose(true);  // before the first frame
    Frames(1);
    // 7 halves to 3.5 and is expected as 4. Sparks may have no particles at all, and Rain, which
    // carries the other component, keeps its limit of 30 and halves the rate alone.
    expect("Fire", 4, 5);
    expect("Sparks", 0, 4);
    expect("Rain", 30, 3);
    choose(false);
    // The old numbers must be back with the signal itself, without another frame.
    expect("Fire", 7, 10);
    expect("Sparks", 20, 8);
    expect("Rain", 30, 6);
}

TEST_F(EffectTests, ParticlesRestWhileUnseen) {
    OpenScene(R"(
objects:
  Fire:
    ParticleSystem: {_emissionRate: 50}
    Util.ParticleCulling:
    children:
      Smoke: {ParticleSystem: {_playsOnAwake: false}, Util.ParticleCulling: }
  Bare: {Util.ParticleCulling: }
)");
    Frames(20);
    const auto culling = On<Util::ParticleCulling>("Fire");
    EXPECT_FALSE(On<Util::ParticleCulling>("Smoke")) << "the outer one takes care of it";
    EXPECT_FALSE(On<Util::ParticleCulling>("Bare"));
    const auto fire = On<ParticleSystem>("Fire"), smoke = On<ParticleSystem>("Smoke");
    const int live = fire->LiveCount();
    ASSERT_GT(live, 0);

    // Unseen means switched off, not stopped: the number of live particles stands still for 100
    // frames, and the effect plays on when it is seen again.
    culling->Cull(false);
    Frames(100);
    EXPECT_FALSE(fire->IsEnabled());
    EXPECT_EQ(fire->LiveCount(), live);
    culling->Cull(true);
    EXPECT_TRUE(fire->IsPlaying() && fire->IsEnabled());
    EXPECT_TRUE(smoke->IsStopped() && smoke->IsEnabled()) << "what didn't play isn't started";

    culling->Cull(false);
    fire->Clear();
    culling->Cull(true);
    EXPECT_TRUE(fire->IsStopped()) << "somebody ended it meanwhile";

    culling->Cull(false);
    culling->SetEnabled(false);
    EXPECT_TRUE(fire->IsEnabled()) << "nothing stays hidden for good";
}

TEST_F(EffectTests, EffectsEndWhenTheLastParticleIsGone) {
    OpenScene(R"(
objects:
  Blow:
    ParticleSystem: {_lifetime: 0.2 0.2}
    children:
      Dust: {ParticleSystem: {_lifetime: 1 1}}
  Host: {Util.DoNotDestroyOnLoad: }
)");
    Seconds(0.5);
    const auto blow = On<ParticleSystem>("Blow");
    // The routine runs on Host, so it doesn't hang on Blow, the object it switches off.
    On<Engine::Component>("Host")->StartRoutine(ParticleSystemExtensions::StopEmittingThenDisableRoutine(blow));
    // Emission ends at 0.5 seconds. Blow's particles live 0.2 and are gone by 0.7, those of Dust
    // live 1 and last until 1.5: at 1.3 the object must still be active, at 1.7 no longer.
    Seconds(0.8);
    EXPECT_EQ(blow->LiveCount(), 0);
    EXPECT_TRUE(blow->Owner().IsActive());
    Seconds(0.4);
    EXPECT_FALSE(blow->Owner().IsActive());
}

TEST_F(EffectTests, AnimatorsGoOnWhereTheirSnapshotWasTaken) {
    AddContent("test/Moves.yaml", "type: AnimationClip\nassets:\n  Turn: {Loops: true, Tracks: {.: {rotation: {0: 0, 1: 90}}}}\n");
    AddContent("test/Person.yaml", R"(
type: AnimatorController
Parameters: {movementSpeed: float, inBattle: bool, mood: int, kneel: trigger}
States: {Idle: {Clip: test/Moves/Turn}, Dance: {Clip: test/Moves/Turn}}
)");
    OpenScene("objects:\n  First: {Animator: {_controller: test/Person}}\n  Second: {Animator: {_controller: test/Person}}\n");
    const auto first = On<Engine::Animator>("First"), second = On<Engine::Animator>("Second");
    first->Play("Dance");
    first->SetBool("inBattle", true);
    first->SetFloat("movementSpeed", 2.5f);
    first->SetInt("mood", 3);
    first->SetTrigger("kneel");
    Seconds(2.24);
    const auto snapshot = AnimatorExtensionMethods::GetStateData(*first);
    EXPECT_EQ(snapshot->CurrentState, Engine::StableHash("Dance"));
    // The clip takes one second and loops, so 2.24 seconds are two rounds and 0.24. The snapshot
    // counts the rounds, the restored animator starts within one: 0.24 and a frame more make about
    // 0.25.
    EXPECT_NEAR(snapshot->NormalizedTime, 2.24f, 0.03f);
    // A trigger that is still set isn't saved among the bools, and the second animator must not
    // receive it.
    EXPECT_FALSE(snapshot->BoolParameters->Contains(Engine::StableHash("kneel")));

    AnimatorExtensionMethods::RestoreState(*second, *snapshot);
    Frames(1);
    EXPECT_EQ(second->CurrentState().Hash, snapshot->CurrentState);
    EXPECT_NEAR(second->CurrentState().NormalizedTime, 0.25f, 0.04f);
    EXPECT_TRUE(second->GetBool("inBattle"));
    EXPECT_EQ(second->GetFloat("movementSpeed"), 2.5f);
    EXPECT_EQ(second->GetInt("mood"), 3);
    EXPECT_FALSE(second->GetBool("kneel"));
}

TEST_F(EffectTests, TheCameraGlidesOntoSomethingThatMoves) {
    OpenScene("objects:\n  Eye: {position: 0 0 -10, VirtualCamera: }\n  Old: \n  New: {position: 10 0}\n");
    const auto camera = On<Engine::VirtualCamera>("Eye");
    const auto target = Engine::FindActiveByName("New");
    camera->SetTarget(Engine::FindActiveByName("Old"));
    TweenExtensions::DOFollow(camera, target, 1);
    Seconds(0.5);
    EXPECT_EQ(TweenExtensions::GetFutureFollowTarget(camera), target);
    EXPECT_FALSE(camera->Target());
    EXPECT_GT(camera->Owner().Position().X, 1);
    // The target moves in the middle of the glide, so the camera has to end where it is now, not
    // where it was at the start. It takes over X and Y but keeps its own depth of -10.
    target->SetPosition({20, 4, 3});
    Seconds(0.6);
    EXPECT_FALSE(TweenExtensions::GetFutureFollowTarget(camera));
    EXPECT_EQ(camera->Target(), target);
    EXPECT_EQ(camera->Owner().Position(), (Engine::Vector3{20, 4, -10}));
}
