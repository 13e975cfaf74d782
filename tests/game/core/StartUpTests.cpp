/*
 * Checks the way from the first scene to the title, and the start of a world. The boot tests write
 * three tiny scenes, let the real loading run through them and then read the local crash reports
 * for breadcrumbs, errors and keys. The last test starts whole worlds instead and watches sound
 * and screen sides.
 */
#include "engine/device/CrashReports.h"
#include "engine/draw/Screen.h"
#include "engine/object/Application.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "game/core/Bootstrap.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Core::Bootstrap;

class StartUpTests : public WorldTest {
protected:
    StartUpTests() { Engine::CrashReports::Set(nullptr); }
    // The cast is unchecked: it counts on Get giving the local reports once the constructor has
    // called Set(nullptr).
    static Engine::LocalCrashReports& Reports() { return static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()); }
    // The program's first scenes, with as little in them as possible.
    void Boot() {
        // Each scene leads to the next: FirstScene names BootScene, and the Bootstrap in that one
        // loads the title.
        AddContent("scenes/FirstScene.yaml", "objects: {First: {FirstScene: {_bootSceneReference: BootScene}}}\n");
        AddContent("scenes/BootScene.yaml", "objects: {Boot: {DoNotDestroyOnLoad: , Bootstrap: }}\n");
        AddContent("scenes/StartScene.yaml", "objects: {Title: }\n");
        Engine::SceneLoader::Load("FirstScene");
        Engine::SceneLoader::FinishAll();
        Seconds(1);
    }
};

TEST_F(StartUpTests, TheGameBootsToItsTitleAndLeavesATrace) {
    // Set before booting, because the frame rate is expected to follow from the preference during
    // the boot.
    Util::CustomPrefs::SetBool("Unlock 60 FPS", true);
    Boot();
    EXPECT_EQ(Engine::Scene::Active().Name(), "StartScene");
    EXPECT_EQ(Engine::Application::TargetFrameRate(), 60);
    EXPECT_THAT(Reports().Breadcrumbs(),
        testing::IsSupersetOf({"(Log) Loaded scene: BootScene", "(Log) Loading scene: StartScene", "(Log) Loaded scene: StartScene"}));
    EXPECT_THAT(Reports().Errors(), testing::IsEmpty());
    EXPECT_EQ(Reports().Key("Current Scenes"), "[StartScene, active]");

    // The boot scene once more: its object is there already.
    const auto boot = Bootstrap::Instance;
    Engine::SceneLoader::Load("BootScene");
    Engine::SceneLoader::FinishAll();
    Frames(2);
    EXPECT_EQ(Bootstrap::Instance, boot);
    // The same instance alone would not show a second Bootstrap left over in the scene, so they
    // are counted too.
    EXPECT_EQ(Engine::FindAll<Bootstrap>(true).size(), 1u);
}

TEST_F(StartUpTests, ATitleThatCannotBeLoadedIsReportedOnce) {
    Bootstrap::SCENE_TO_LOAD = "Nowhere";
    ExpectError("there is no scene \"Nowhere\"");
    Boot();
    // Leaves long enough for a repeated report to appear; ElementsAre with one matcher accepts
    // exactly one error.
    Seconds(40);
    EXPECT_THAT(Reports().Errors(), testing::ElementsAre(testing::HasSubstr("Bootstrap: failed to load 'Nowhere' - ")));
}

TEST_F(StartUpTests, AWorldThatStartsIsSilentAndStandsStill) {
    Util::CustomPrefs::SetBool("Allow Portrait", true);
    StartWorld();
    EXPECT_TRUE(Engine::Sound::IsStarting);
    Frames(6);
    EXPECT_FALSE(Engine::Sound::IsStarting);
    EXPECT_TRUE(Engine::Screen::AllowedSides().Portrait);
    Util::CustomPrefs::SetBool("Allow Portrait", false);
    StartWorld();
    Frames(2);
    EXPECT_FALSE(Engine::Screen::AllowedSides().Portrait || Engine::Screen::AllowedSides().PortraitUpsideDown);
    EXPECT_TRUE(Engine::Screen::AllowedSides().LandscapeLeft);

    // The player leaves before the world has started. The title is heard.
    OpenScene("objects: {}\n");
    // Two frames were too few for the world to finish, so Services still counts as starting. The
    // sound must not wait for that, or the title would stay silent.
    EXPECT_TRUE(Services::IsStarting);
    EXPECT_FALSE(Engine::Sound::IsStarting);
}
