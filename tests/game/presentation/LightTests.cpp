// What hours and places do to the picture.
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Volume.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "game/presentation/LutBlender.h"
#include "game/presentation/VignetteController.h"
#include "game/world/areas/AreaID.h"
#include "tests/game/WorldTest.h"

// Runs offscreen, with two flat colour tables and one scene in which the camera object carries
// both controllers under test.
class LightTests : public WorldTest {
protected:
    LightTests() : WorldTest(Engine::Display::Offscreen) {
        // Each table is a single grey, 0 or 200, so any colour looked up in a blend gives the
        // blend's weight directly. Every fourth byte is alpha and stays at 255.
        for (const auto& [key, light] : {std::pair("test/dark", 0), {"test/light", 200}}) {
            Engine::Picture picture(32 * 32, 32);
            for (std::size_t i = 0; i < picture.Pixels.size(); ++i) picture.Pixels[i] = static_cast<std::uint8_t>(i % 4 == 3 ? 255 : light);
            auto table = std::make_shared<Engine::Texture>(std::move(picture));
            // The scene below names its tables by these keys, so both must be in the store before
            // it opens.
            table->SetIdentity(key);
            Engine::AssetStore::Add(table);
        }
        OpenScene(R"(
objects:
  Eye:
    Camera:
    Volume: {_effects: [{type: Vignette, Intensity: 0.1}]}
    VignetteController:
    LutBlender:
      blendShader: shaders/BlendedTables
      updateTimeOfDay: false
      updateInterval: 0
      keys: [{time: 6, lut: test/dark}, {time: 18, lut: test/light}]
  Cellar: {World.Area: {_areaID: Beekeepers, _hasVignetteIntensity: true, _vignetteIntensity: 50}}
  Vault: {World.Area: {_areaID: Farm, _hasVignetteIntensity: true, _vignetteIntensity: 70}}
)");
        Frames(1);
        Eye = Engine::FindActiveByName("Eye");
    }
    template <class Effect>
    Engine::Shared<Effect> Find() const {
        return Eye->Get<Engine::Volume>()->Find<Effect>();
    }
    Engine::Ref<Engine::Object> Eye;
};

TEST_F(LightTests, EachHourLiesBetweenItsTables) {
    const auto hours = Eye->Get<LutBlender>();
    // The tables stand at 6 and 18, and the blend also runs across midnight. 25 counts as 1, seven
    // of the twelve hours from 18 to 6, so 200 - 200 * 7 / 12 gives 83.
    for (const auto& [hour, light] : {std::pair(6.0f, 0), {12.0f, 100}, {18.0f, 200}, {0.0f, 100}, {25.0f, 83}, {-3.0f, 150}}) {
        hours->SetTimeOfDay(hour);
        Frames(1);
        const auto* table = dynamic_cast<const Engine::RenderTexture*>(Find<Engine::ColorLookup>()->Texture.Get());
        ASSERT_TRUE(table);
        EXPECT_NEAR(Engine::Graphics::Read(*table).At(5, 5)[0], light, 2) << hour;
    }
    // The last hour set was -3, which reads back wrapped into the day.
    EXPECT_EQ(hours->TimeOfDay(), 21);
}

TEST_F(LightTests, TheDarkestPlaceCountsAndANewChangeBeginsWhereTheLastOneStands) {
    const auto edges = Eye->Get<VignetteController>();
    const auto dark = [&] { return Find<Engine::Vignette>()->Intensity; };
    EXPECT_FLOAT_EQ(dark(), 0.4f);
    // Of 50 and 70 the higher one counts, as 0.7. With a duration of 0 it holds at once, without a
    // frame in between.
    edges->SetVignetteIntensityToArea({World::AreaID::Beekeepers, World::AreaID::Farm}, 0);
    EXPECT_FLOAT_EQ(dark(), 0.7f);
    edges->SetVignetteIntensityAndColorOverSeconds(100, {1, 0, 0, 1}, 1);
    Seconds(0.5);
    // Halfway from 0.7 to 1 is 0.85.
    EXPECT_NEAR(dark(), 0.85f, 0.02f);
    // No areas means back to the resting 0.4. The change sets out from the 0.85 reached so far, so
    // nothing may jump at the call.
    edges->SetVignetteIntensityToArea({}, 1);
    EXPECT_NEAR(dark(), 0.85f, 0.02f);
    Seconds(1.1);
    EXPECT_FLOAT_EQ(dark(), 0.4f);
    EXPECT_EQ(Find<Engine::Vignette>()->Color, Engine::Color::Black);
}
