/*
 * Runs particle systems for simulated seconds and compares the number of living particles with
 * what rate, lifetime and limit allow. The scene has a parent, Smoke, and a child, Sparks, that
 * doesn't start by itself, so a test can tell whether a command reaches the children. Later tests
 * also look at the vertices drawn and at the places where particles start on a sprite.
 */
#include "engine/draw/DrawList.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Picture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class ParticleSystemTests : public GameTest {
protected:
    Ref<ParticleSystem> Open(const std::string& fields) {
        OpenScene("objects:\n  Smoke:\n    ParticleSystem: {" + fields +
            "}\n    children:\n      Sparks:\n        ParticleSystem: {_playsOnAwake: false}\n");
        return FindActiveByName("Smoke")->Get<ParticleSystem>();
    }
};

TEST_F(ParticleSystemTests, EmitsAtItsRateUpToItsLimit) {
    const auto smoke = Open("_emissionRate: 100, _lifetime: 10 10, _maxParticles: 150");
    EXPECT_TRUE(smoke->IsEmitting());
    // Particles live 10 s, so none dies here: the 200 due after two seconds are held at 150.
    Seconds(1);
    EXPECT_NEAR(smoke->LiveCount(), 100, 2);
    Seconds(1);
    EXPECT_EQ(smoke->LiveCount(), 150);
}

TEST_F(ParticleSystemTests, WhatLivesPlaysOutAfterTheStop) {
    const auto smoke = Open("_emissionRate: 50, _lifetime: 0.5 0.5");
    const auto sparks = FindActiveByName("Sparks")->Get<ParticleSystem>();
    EXPECT_TRUE(sparks->IsStopped());
    smoke->Play();
    EXPECT_TRUE(sparks->IsEmitting());
    Seconds(0.2);
    smoke->StopEmitting(false);
    EXPECT_TRUE(sparks->IsEmitting());
    EXPECT_TRUE(smoke->IsPlaying());
    EXPECT_FALSE(smoke->IsEmitting());
    // Particles were born between 0 and 0.2 s and live 0.5 s. At 0.5 s the later ones are still
    // there; at 0.8 s the last has gone and the system counts as stopped.
    Seconds(0.3);
    EXPECT_GT(smoke->LiveCount(), 0);
    Seconds(0.3);
    EXPECT_EQ(smoke->LiveCount(), 0);
    EXPECT_TRUE(smoke->IsStopped());
}

TEST_F(ParticleSystemTests, SwitchedOffAndPausedItWaitsAndAnInactiveObjectStartsAnew) {
    const auto smoke = Open("_emissionRate: 50, _lifetime: 10 10");
    Seconds(1);
    const int count = smoke->LiveCount();
    smoke->Pause();
    smoke->SetEnabled(false);
    Seconds(1);
    // Being switched on again doesn't end the pause. That takes Play, which keeps the old
    // particles.
    smoke->SetEnabled(true);
    Seconds(1);
    EXPECT_EQ(smoke->LiveCount(), count);
    smoke->Play();
    Seconds(1);
    EXPECT_NEAR(smoke->LiveCount(), 2 * count, 2);
    smoke->Owner().SetActive(false);
    EXPECT_EQ(smoke->LiveCount(), 0);
    smoke->Owner().SetActive(true);
    EXPECT_TRUE(smoke->IsEmitting());
    EXPECT_EQ(ParticleSystem::ActiveBelow(smoke->Owner()).size(), 2u);
}

TEST_F(ParticleSystemTests, BurstsPrewarmingAndTheGamesOwnRandomNumbers) {
    Random::Seed(1);
    const auto state = Random::State();
    const auto smoke = Open("_emissionRate: 10, _duration: 2, _lifetime: 1 1, _isPrewarmed: true, _bursts: [{Time: 0.5, Count: 7}]");
    // A prewarmed system starts as if it had long been running: 10 a second that live 1 s make
    // about 10.
    EXPECT_NEAR(smoke->LiveCount(), 10, 1);
    smoke->StopEmitting();
    // This outlasts the lifetime of 1 s, so no old particle is left. With the rate at 0, the 7 can
    // then come only from the burst at 0.5 s.
    Seconds(1.1);
    smoke->SetPrewarmed(false);
    smoke->SetEmissionRate(0);
    smoke->Play(false);
    Seconds(0.6);
    EXPECT_EQ(smoke->LiveCount(), 7);
    smoke->Emit(3);
    EXPECT_EQ(smoke->LiveCount(), 10);
    EXPECT_EQ(Random::State(), state);

    for (Particle& particle : smoke->Particles()) particle.StartColor = {0, 0, 1, 1};
    DrawList list;
    SceneView::Draw(list, {-100, -100, 200, 200}, LayerMask::Everything());
    ASSERT_EQ(list.Vertices().size(), 40u);
    EXPECT_EQ(list.Vertices()[0].Color.R, 0);
}

TEST_F(ParticleSystemTests, ParticlesBeginOnWhatCanBeSeenOfAPicture) {
    // Only a square in the upper right corner is there.
    Picture picture(64, 64);
    for (int x = 48; x < 64; ++x)
        for (int y = 48; y < 64; ++y) picture.At(x, y)[3] = 255;
    const auto smoke = Open("_speed: 0 0, _emissionRate: 0");
    const auto sword = Object::Create("Sword")->Add<SpriteRenderer>();
    sword->SetPicture(
        std::make_shared<Sprite>(Asset<Texture>(std::make_shared<Texture>(picture)), Rect{0, 0, 64, 64}, Vector2{0, 0}, 64.0f));
    sword->Owner().SetPosition({10, 0});
    smoke->SetSource(sword);
    smoke->Emit(50);
    for (const Particle& particle : smoke->Particles()) {
        // 64 pixels make one unit and the pivot is the lower left corner, so the square begins at
        // 48 / 64 = 0.75, which is 10.75 in the world. The outline further down is in the sprite's
        // own space, without the 10.
        EXPECT_GE(particle.Position.X, 10.75f);
        EXPECT_GE(particle.Position.Y, 0.75f);
    }
    const auto outline = sword->Outline();
    ASSERT_EQ(outline.size(), 4u);
    for (const Vector2 point : outline) EXPECT_TRUE((point.X == 0.75f || point.X == 1) && (point.Y == 0.75f || point.Y == 1));
}

}
