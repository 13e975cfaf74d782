/*
 * Checks how the camera controller sizes, moves and masks the main camera and what hangs on it.
 * The fixture simulates a phone, opens a scene with a world camera and an arena camera, and keeps
 * the controller that the scene set up. Tests then turn the phone, send chat or particle signals,
 * or start timed moves, and let frames or seconds pass before they look at the result. The
 * simulated screen is shared by the whole process, so it is put back after each test.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Layers.h"
#include "game/core/CustomPrefs.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/CameraController.h"
#include "tests/game/WorldTest.h"

using CameraStuff::CameraController;
using CameraStuff::CameraPresetID;
using Engine::Vector2;
using Engine::Vector3;

class CameraControllerTests : public WorldTest {
protected:
    void SetUp() override {
        WorldTest::SetUp();
        // The phone is held before the scene opens, so the controller meets a screen of 16 to 9
        // from its first frame.
        HoldPhone(1920, 1080);
        OpenScene(R"(
objects:
  Eye:
    tag: MainCamera
    Camera: {_followsVirtualCameras: true, _layers: "Default, Character, Extra Particles"}
    CameraController:
      _virtualCamera: World
      _pvpVirtualCamera: Arena
      _cameraCollider: Eye/View
      _lessParticlesLayerMask: Extra Particles
      _cameraPresets:
        - {cameraPresetId: Main, orthographicSize: {MinAspectRatio: 1 1, MinValue: 8, MaxAspectRatio: 2 1, MaxValue: 6}}
        - {cameraPresetId: Battle, orthographicSize: {MinAspectRatio: 1 1, MinValue: 3, MaxAspectRatio: 1 1, MaxValue: 9}}
    children:
      View: {BoxCollider: {_isTrigger: true}}
      Above: {Camera: {_layers: Numbers}, InheritOrthographicSize: {_parent: Eye, _camera: Above}}
  World: {VirtualCamera: {_target: Left, _damping: 0 0 0}}
  Arena: {VirtualCamera: {_priority: -1}}
  Left: {position: -5 0}
  Right: {position: 5 0}
)");
        // The controller is fetched only after the scene has run, because its Instance comes from
        // the Eye object in that scene.
        Frames(2);
        Cameras = CameraController::Instance;
    }
    ~CameraControllerTests() override { Engine::Screen::Simulate({}); }
    static void HoldPhone(int width, int height) {
        // A device is described by its short side first, whichever way it is held; the orientation
        // alone says that it lies on its side.
        Engine::Screen::Simulate(Engine::Screen::Device{std::min(width, height), std::max(width, height), {},
            width > height ? Engine::DeviceOrientation::LandscapeLeft : Engine::DeviceOrientation::Portrait});
    }
    static Engine::Ref<Engine::Object> Find(const char* name) { return Engine::FindActiveByName(name); }
    static void OpenChat(float share) { Core::Signals::Signals::Get<Core::Signals::OnChatViewportSpaceChanged>().Dispatch(share); }

    Engine::Ref<CameraController> Cameras;
};

TEST_F(CameraControllerTests, ALaterMoveTakesThePlaceOfOneThatStillRuns) {
    const float start = Cameras->GetOrthographicSize();
    Cameras->DOOrthographicSize(start + 4, 1);
    Cameras->DOOffset({0, 2}, 1);
    Cameras->DOFollow(Find("Right"), 1);
    Seconds(0.5);
    EXPECT_GT(Cameras->GetOrthographicSize(), start);
    EXPECT_EQ(Cameras->Follow(), Find("Right")) << "on its way to him";
    // The first zoom is only half done here. The new one must start from the size reached so far,
    // and the old one must not go on pulling towards start + 4.
    Cameras->DOOrthographicSize(start - 1, 1);
    EXPECT_GT(Cameras->GetOrthographicSize(), start) << "from where it stands";
    Cameras->DOOffset({0, -1}, 1);
    // Setting the target directly has to end the running move as well, or that move would still
    // finish at Right.
    Cameras->SetFollow(Find("Left"));
    Cameras->DOPvpCameraOrthographicSize(3, 1);  // the arena's camera has moves of its own
    Seconds(2);
    EXPECT_FLOAT_EQ(Cameras->GetOrthographicSize(), start - 1);
    EXPECT_EQ(Cameras->GetOffset(), Vector3(0, -1));
    EXPECT_EQ(Cameras->Follow(), Find("Left"));
    EXPECT_FLOAT_EQ(Cameras->GetPvpCameraOrthographicSize(), 3);
    // Left stands at (-5, 0) and the offset adds (0, -1). The world camera has no damping, so
    // nothing lags behind.
    EXPECT_EQ(Vector2(Cameras->RealCamera()->Owner().Position()), Vector2(-5, -1));
    EXPECT_FLOAT_EQ(Find("Above")->Get<Engine::Camera>()->OrthographicSize(), start - 1);
    EXPECT_FLOAT_EQ(Find("View")->Get<Engine::BoxCollider>()->Size().Y, 2 * (start - 1));
}

TEST_F(CameraControllerTests, PeopleKeepTheirSizeBesideTheChat) {
    const auto eye = Cameras->RealCamera(), above = Find("Above")->Get<Engine::Camera>();
    struct Case {
        int Width, Height;
        float Share;
        Engine::Rect Viewport;
    };
    for (const Case& each : {Case{1920, 1080, 0.3f, {0, 0, 0.7f, 1}}, {1080, 1920, 0.3f, {0, 0, 1, 0.7f}}, {1920, 1080, 0, {0, 0, 1, 1}}}) {
        HoldPhone(each.Width, each.Height);
        OpenChat(each.Share);
        Frames(2);
        EXPECT_EQ(eye->Viewport(), each.Viewport);
        EXPECT_EQ(above->Viewport(), each.Viewport);
        // The Main preset runs in a straight line from 8 at 1:1 to 6 at 2:1. With the chat open,
        // the lying phone leaves 1344 by 1080, an aspect of about 1.24 and a size of about 7.51.
        // The upright one leaves 1080 by 1344, about 0.80, and the line goes on past its end to
        // about 8.39.
        EXPECT_FLOAT_EQ(eye->OrthographicSize(), 8 - 2 * (eye->Aspect() - 1)) << "what the preset says for this shape";
        // Both ends of the Battle preset have the same aspect, so there is no line to follow and
        // the smaller end's value counts.
        EXPECT_FLOAT_EQ(Cameras->GetCameraPreset(CameraPresetID::Battle).OrthographicSize(), 3) << "one shape, one size";
        EXPECT_FLOAT_EQ(Find("View")->Get<Engine::BoxCollider>()->Size().X, 2 * eye->OrthographicSize() * eye->Aspect());
    }
}

TEST_F(CameraControllerTests, APhoneTurnedDuringAZoomShowsAsMuchAsOneHeldSoBefore) {
    const auto preset = [&] { return Cameras->GetCameraPreset(CameraPresetID::Main).OrthographicSize(); };
    Cameras->SetOrthographicSize(4);
    const float lying = preset();
    Cameras->DOOrthographicSize(lying, 1);
    Seconds(0.5);
    HoldPhone(1080, 1920);
    Seconds(1);
    // The two shapes must ask for different sizes, about 6.44 lying and 8.88 upright, or the next
    // check would prove nothing.
    EXPECT_NE(preset(), lying);
    EXPECT_FLOAT_EQ(Cameras->GetOrthographicSize(), preset());
}

TEST_F(CameraControllerTests, WhoWantsFewerParticlesDoesntSeeThem) {
    const int particles = Engine::Layers::Find("Extra Particles"), people = Engine::Layers::Find("Character");
    const auto choose = [](bool isOn) {
        // The setting is stored before the signal goes out, since the signal carries no value of
        // its own.
        Util::CustomPrefs::SetBool("Less Particles", isOn);
        Core::Signals::Signals::Get<Core::Signals::OnLessParticlesChanged>().Dispatch();
    };
    choose(true);
    EXPECT_FALSE(Cameras->GetCullingMask().Contains(particles));
    Cameras->SetCullingMask(Engine::LayerMask::Everything());
    EXPECT_FALSE(Cameras->GetCullingMask().Contains(particles));
    EXPECT_TRUE(Cameras->GetCullingMask().Contains(people));
    choose(false);
    // The mask asked for while particles were hidden is remembered in full and comes back once
    // they are allowed again.
    EXPECT_EQ(Cameras->GetCullingMask(), Engine::LayerMask::Everything());
}
