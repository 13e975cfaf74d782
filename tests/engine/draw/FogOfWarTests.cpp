/*
 * Checks how units clear a fog laid over a rectangle of the world, both by the fog's own answers
 * and by the texels of its picture. One scene with a fog and a walker of radius 4 serves the
 * tests, which move, destroy or switch the walker between frames.
 */
#include "engine/draw/FogOfWar.h"

#include "engine/draw/Picture.h"
#include "engine/draw/Texture.h"
#include "engine/object/Scene.h"
#include "engine/routine/Routine.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class FogOfWarTests : public GameTest {
protected:
    FogOfWarTests() {
        OpenScene(R"(
objects:
  Fog: {position: 100 0, FogTeam: {_size: 40 20, _texelsPerUnit: 2}}
  Walker: {position: 90 0, FogUnit: {_team: Fog, _radius: 4}}
)");
        _fog = FindAll<FogTeam>().front();
        _walker = FindAll<FogUnit>().front();
    }

    Ref<FogTeam> _fog;
    Ref<FogUnit> _walker;
};

TEST_F(FogOfWarTests, WhatWasClearedStaysClear) {
    Frames(2);
    EXPECT_FALSE(_fog->IsClear({90, 0})) << "a fog that rests does no work";
    _fog->SetUpdating(true);
    Frames(1);
    _walker->Owner().SetPosition({110, 0});
    Frames(1);
    EXPECT_TRUE(_fog->IsClear({90, 0}));
    EXPECT_TRUE(_fog->IsClear({110, 2}));
    EXPECT_FALSE(_fog->IsClear({100, 0}));
    EXPECT_FALSE(_fog->IsClear({90, 4.4f}));
    _walker->Owner().Destroy();
    Frames(2);
    EXPECT_TRUE(_fog->IsClear({110, 0}));
    // The fog spans 80 to 120 by -10 to 10 at 2 texels a unit, so (90, 0) is texel ((90 - 80) * 2,
    // (0 + 10) * 2) = (20, 20).
    const auto& texels = _fog->Picture()->Texels();
    EXPECT_EQ(*texels.At(20, 20), 0) << "the picture shows it";
    EXPECT_EQ(*texels.At(40, 20), 255);
}

static Routine OffInTheNextFrame(Ref<FogUnit> unit) {
    co_await NextFrame();
    unit->SetEnabled(false);
}

TEST_F(FogOfWarTests, AMomentIsEnough) {
    _walker->SetEnabled(false);
    _fog->SetUpdating(true);
    Frames(1);
    EXPECT_FALSE(_fog->IsClear({90, 0}));
    _walker->SetEnabled(true);
    // The unit is on for a single frame's work, which must already leave its mark.
    _walker->StartRoutine(OffInTheNextFrame(_walker));
    Frames(2);
    EXPECT_FALSE(_walker->IsEnabled());
    EXPECT_TRUE(_fog->IsClear({90, 0}));
}
