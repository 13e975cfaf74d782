/*
 * Checks cameras on a simulated screen, first by arithmetic alone and then by reading back the
 * pixels they leave. The base fixture sets up the screen and one camera, by default without a
 * display; the derived one asks for an offscreen display and puts a red square in front of that
 * camera. Picture tests set up a state, let a frame go by or render by hand, and then read the
 * screen or a texture. Some draw lists straight into render textures instead, to see how textures
 * are loaded, averaged and put back after the card is lost.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/RendererTweens.h"
#include "engine/draw/Screen.h"
#include "engine/draw/TextureArray.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class CameraTests : public GameTest {
protected:
    explicit CameraTests(Display display = Display::None) : GameTest(display) {
        // The device is 100 by 200, yet the camera finds 200 by 100 pixels: the aspect is 2 and
        // the middle is (100, 50).
        Screen::Simulate(Screen::Device{.Width = 100, .Height = 200});
        Camera = Object::Create("Camera")->Add<Engine::Camera>();
        Camera->Owner().SetPosition({10, 20, -10});
    }
    void ExpectNear(Vector3 actual, Vector3 expected) {
        EXPECT_LT(Vector3::Distance(actual, expected), 1e-4f) << actual.X << " " << actual.Y << " " << actual.Z;
    }
    Ref<Engine::Camera> Camera;
};

TEST_F(CameraTests, PointsGoFromTheWorldToTheScreenAndBack) {
    EXPECT_EQ(Camera->Aspect(), 2);
    // The view is 10 units high and 20 wide around (10, 20), ten pixels to the unit. So (20, 25)
    // is its upper right corner, and the third number is the distance from the camera, 0 - (-10) =
    // 10.
    ExpectNear(Camera->WorldToScreen({10, 20, 0}), {100, 50, 10});
    ExpectNear(Camera->WorldToViewport({20, 25, 0}), {1, 1, 10});
    ExpectNear(Camera->ViewportToWorld({0, 0.5f, 10}), {0, 20, 0});
    Camera->Owner().SetLocalRotation(Quaternion::AboutZ(30));
    ExpectNear(Camera->ScreenToWorld(Camera->WorldToScreen({3, 4, 5})), {3, 4, 5});
}

TEST_F(CameraTests, TheAspectFollowsTheViewportAtOnce) {
    Camera->SetViewport({0, 0.25f, 0.5f, 0.5f});
    EXPECT_EQ(Camera->PixelArea(), Rect(0, 25, 100, 50));
    ExpectNear(Camera->WorldToScreen({10, 20, 0}), {50, 50, 10});
    Camera->SetViewport({0, 0, 0.5f, 1});
    EXPECT_EQ(Camera->Aspect(), 1);
    Camera->SetTarget(std::make_shared<RenderTexture>(300, 100));
    EXPECT_EQ(Camera->PixelWidth(), 150);
}

TEST_F(CameraTests, AVolumeFromElsewhereComesOnTopForAsLongAsItIsActive) {
    OpenScene(R"(
objects:
  Eye: {Camera: , Volume: {_effects: [{type: ColorAdjustments, PostExposure: 1}]}}
  Night: {active: false, Volume: {_camera: Eye, _effects: [{type: ColorAdjustments, PostExposure: -3}]}}
)");
    const auto light = [] { return FindActiveByName("Eye")->Get<Engine::Camera>()->Look().Exposure; };
    Object& night = FindAll<Volume>(true).back()->Owner();
    EXPECT_FLOAT_EQ(light(), 1);
    night.SetActive(true);
    // Exposures add up: 1 - 3 = -2. Switching the object on or off counts at once, without
    // RefreshVolumes.
    EXPECT_FLOAT_EQ(light(), -2);
    night.SetActive(false);
    EXPECT_FLOAT_EQ(light(), 1);

    // Lost has no camera beside its volume and names none. The error has to be announced before
    // Add raises it.
    ExpectError("nobody sees the Volume of Lost");
    Object::Create("Lost")->Add<Volume>();
}

int heard = 0;
void Hear(Ref<Camera> camera) {
    ++heard;
    camera->SetEnabled(false);
}

TEST_F(CameraTests, ListenersHearOfEachCameraBeforeItDraws) {
    heard = 0;
    Engine::Camera::BeforeDrawing.Add(Bind<&Hear>());
    // The listener switches the camera off during the first frame, so the second frame doesn't
    // call it. Render calls it even for a camera that is off.
    Frames(2);
    EXPECT_EQ(heard, 1);
    Camera->Render();
    EXPECT_EQ(heard, 2);
}

class CameraPictureTests : public CameraTests {
protected:
    CameraPictureTests() : CameraTests(Display::Offscreen) {
        Square->SetColor({1, 0, 0, 1});
        Square->Owner().SetPosition({10, 20, 0});
        // Four units wide around (10, 20), so x 8 to 12 and y 18 to 22, or pixels 80 to 120 by 30
        // to 70 when the camera has the full screen.
        Square->Owner().SetLocalScale({4, 4, 1});
    }
    Ref<MeshRenderer> Square = Object::Create("Square")->Add<MeshRenderer>();
};

TEST_F(CameraPictureTests, ACameraDrawsIntoItsPartOfTheScreenAndIntoTextures) {
    Camera->SetBackground({0, 0, 1, 1});
    Camera->SetViewport({0.5f, 0, 0.5f, 1});
    const auto texture = std::make_shared<RenderTexture>(20, 20);
    auto second = Object::Create("Second")->Add<Engine::Camera>();
    // This camera has two pixels to the unit, and the right edge of the square at x 12 falls on
    // the middle of the texture: texel 8 is still red, texel 12 is past it.
    second->Owner().SetPosition({12, 20, 0});
    second->SetTarget(texture);
    Frames(1);
    const Picture screen = Screen::Read(), copy = Graphics::Read(*texture);
    EXPECT_EQ(screen.At(150, 50)[0], 255);
    EXPECT_EQ(screen.At(150, 90)[2], 255);
    EXPECT_EQ(screen.At(50, 50)[0] + screen.At(50, 50)[2], 0);
    EXPECT_EQ(copy.At(8, 10)[0], 255);
    EXPECT_EQ(copy.At(12, 10)[0], 0);
}

// Whole pages of pictures are only seen from afar, and would take four times the memory.
TEST_F(CameraPictureTests, WhatIsSeenFromAfarTakesTheCardAQuarterUntilSomebodyStepsNearer) {
    constexpr int Size = 1024;
    const auto stripes = std::make_shared<Texture>(Size, Size, [] {
        Picture picture(Size, Size);
        for (int i = 0; i < Size * Size; ++i) std::fill_n(&picture.Pixels[4 * i], 4, i % 2 == 0 ? 255 : 0);
        return picture;
    });
    const auto target = std::make_shared<RenderTexture>(16, 16);
    // A white and a black texel, or two grey ones from the half.
    const auto differenceSeen = [&](float texels) {
        Frames(1);
        DrawList list;
        // The quad spreads the given number of texels over 16 pixels. 1024 put 64 on each pixel,
        // which average to grey; 16 put one on each, so neighbours differ by the full 255 once the
        // full size is there.
        list.AddQuad(stripes.get(), {-1, -1, 2, 2}, {0, 0, texels / Size, texels / Size}, Color::White);
        Graphics::Clear(*target, {0, 0, 16, 16}, {0, 0, 0, 0});
        Graphics::Draw(list, {}, *target, {0, 0, 16, 16});
        const Picture picture = Graphics::Read(*target);
        return picture.At(8, 8)[0] - picture.At(9, 8)[0];
    };
    for (const int round : {1, 2}) {
        EXPECT_NEAR(differenceSeen(Size), 0, 2) << round;
        EXPECT_NEAR(differenceSeen(16), 0, 2) << "it isn't read while somebody waits";
        EXPECT_EQ(differenceSeen(16), 255) << round;
        EXPECT_EQ(differenceSeen(Size) + differenceSeen(16), 255) << "who comes back soon finds it as it was";
        // After eleven seconds without being drawn the texture is down to the small size again,
        // which the second round proves by starting over.
        Seconds(11);
    }
}

// A hidden game draws textures late, but as they were meant.
TEST_F(CameraPictureTests, ATextureKeepsWhatItsCameraSawLast) {
    const auto texture = std::make_shared<RenderTexture>(20, 20);
    Camera->SetTarget(texture);
    Frames(1);
    Camera->SetEnabled(false);
    Square->SetColor({0, 1, 0, 1});
    Frames(1);
    EXPECT_EQ(Graphics::Read(*texture).At(10, 10)[0], 255);
    Camera->SetEnabled(true);
    Frames(1);
    // Taking the target away before reading makes sure that the drawing went to the texture it was
    // meant for, even if it is carried out late.
    Camera->SetTarget(nullptr);
    EXPECT_EQ(Graphics::Read(*texture).At(10, 10)[1], 255);
}

TEST_F(CameraPictureTests, ACameraThatIsOffDrawsWhenItIsTold) {
    const auto texture = std::make_shared<RenderTexture>(20, 20);
    Camera->SetEnabled(false);
    Camera->SetTarget(texture);
    Frames(1);
    EXPECT_EQ(Graphics::Read(*texture).At(10, 10)[0], 0);
    Camera->Render();
    EXPECT_EQ(Graphics::Read(*texture).At(10, 10)[0], 255);
}

TEST_F(CameraPictureTests, ShadersReadTheValuesOfMaterialAndRenderer) {
    const Asset<Shader> shader(std::make_shared<Shader>(R"(
        uniform float _Green, Everywhere;
        uniform vec4 _Blue;
        vec4 Shade(vec2 source, vec4 color) {
        #ifdef NO_RED
            color.r = 0.0;
        #endif
            return vec4(color.r, _Green + Everywhere, _Blue.b, 1);
        })"));
    const auto material = std::make_shared<Material>(shader);
    material->SetFloat("_Green", 0.25f);
    material->SetColor("_Blue", {0, 0, 1, 1});
    Square->SetSharedMaterial(material);
    ShaderValues::Global().SetFloat("Everywhere", 0.25f);
    const auto middle = [&] {
        Frames(1);
        const Picture picture = Screen::Read();
        const std::uint8_t* texel = picture.At(100, 50);
        return std::array<int, 3>{texel[0], texel[1], texel[2]};
    };
    // Green is 0.25 from the material plus 0.25 from the global values, so 0.5 or 128. Further
    // down the renderer's own 0.75 replaces the material's 0.25, which makes 1, and the keyword
    // brings in the line that removes red.
    EXPECT_EQ(middle(), (std::array{255, 128, 255}));
    ShaderValues values;
    values.SetFloat("_Green", 0.75f);
    Square->SetValues(values);
    Square->OwnMaterial().SetKeyword("NO_RED", true);
    EXPECT_EQ(middle(), (std::array{0, 255, 255}));
}

TEST_F(CameraPictureTests, AVolumeChangesTheWholePictureOnceItIsRefreshed) {
    const auto colors = [&] {
        Frames(1);
        const Picture picture = Screen::Read();
        return std::pair<int, int>(picture.At(100, 50)[0], picture.At(0, 0)[2]);
    };
    Square->SetColor({0.5f, 0, 0, 1});
    Camera->SetBackground({0, 0, 1, 1});
    const auto volume = Camera->Owner().Add<Volume>();
    const auto vignette = volume->Add<Vignette>();
    vignette->Intensity = 0.5f;
    // Changes to effects wait for RefreshVolumes: the vignette is set, but the corner still has
    // its full blue. After the refresh the corner darkens and the middle stays.
    EXPECT_EQ(colors(), std::pair(128, 255));
    Camera->RefreshVolumes();
    EXPECT_EQ(colors().first, 128);
    EXPECT_LT(colors().second, 100);

    vignette->IsActive = false;
    volume->Add<ColorAdjustments>()->PostExposure = 2.2f;
    Camera->RefreshVolumes();
    EXPECT_EQ(colors(), std::pair(255, 255));

    // A table that inverts all colours.
    constexpr int Size = 8;
    Picture table(Size * Size, Size);
    for (int x = 0; x < Size * Size; ++x)
        for (int y = 0; y < Size; ++y) {
            // Eight slabs side by side: red runs along x within a slab, green along y, blue from
            // slab to slab. Step 0 becomes 255 and step 7 becomes 0. Half red falls between two
            // steps, hence the tolerance below.
            const int steps[] = {x % Size, y, x / Size};
            for (int channel = 0; channel < 3; ++channel)
                table.At(x, y)[channel] = static_cast<std::uint8_t>(255 - steps[channel] * 255 / (Size - 1));
            table.At(x, y)[3] = 255;
        }
    volume->Find<ColorAdjustments>()->PostExposure = 0;
    volume->Add<ColorLookup>()->Texture = std::make_shared<Texture>(table);
    Camera->RefreshVolumes();
    EXPECT_NEAR(colors().first, 127, 2);
    EXPECT_EQ(colors().second, 0);
}

TEST_F(CameraPictureTests, AShaderPicksTexturesOfAnArrayByNumber) {
    std::vector<Asset<Texture>> textures{{}};  // one that is missing leaves the others their numbers
    for (const std::uint8_t blue : {100, 200}) {
        Picture picture(2, 2);
        for (int i = 0; i < 4; ++i) picture.Pixels[i * 4 + 2] = blue, picture.Pixels[i * 4 + 3] = 255;
        textures.push_back(std::make_shared<Texture>(picture));
    }
    const auto array = std::make_shared<TextureArray>(textures);
    EXPECT_EQ(array->IndexOf(textures[2]), 2);
    EXPECT_EQ(array->IndexOf(nullptr), -1);
    const auto material = std::make_shared<Material>(
        Asset<Shader>(std::make_shared<Shader>("uniform sampler2DArray _Textures; uniform int _Index; vec4 Shade(vec2 source, vec4 color) "
                                               "{ return texture(_Textures, vec3(source, _Index)); }")));
    material->SetTexture("_Textures", array);
    material->SetInt("_Index", 1);
    Square->SetSharedMaterial(material);
    Frames(1);
    EXPECT_EQ(Screen::Read().At(100, 50)[2], 100);
    textures.push_back(std::make_shared<Texture>(3, 2, TextureKind::Color));
    EXPECT_THROW(TextureArray{textures}, ArgumentError);
}

TEST_F(CameraTests, EverythingBelowAnObjectFadesFromWhereItIs) {
    const auto root = Object::Create("Enemy");
    const auto body = root->Add<MeshRenderer>(), hat = Object::Create("Hat", root)->Add<MeshRenderer>();
    hat->SetAlpha(0.5f);
    hat->Owner().SetActive(false);
    FadeBelow(*root, 0, 1);
    Seconds(0.5);
    EXPECT_LT(body->Alpha(), 0.6f);
    // The hat started at 0.5 and the body at 1, and both lose the same share, so the hat stays at
    // half of the body, even while inactive.
    EXPECT_NEAR(hat->Alpha(), body->Alpha() / 2, 1e-4f);
    Seconds(0.6);
    EXPECT_EQ(body->Alpha(), 0);
}

TEST_F(CameraPictureTests, ALargePictureIsSeenFromAfar) {
    const auto texture = std::make_shared<Texture>(1024, 1024, [] {
        Picture picture(1024, 1024);
        // Colour splits left and right, opacity below and above. The upper left has red 200 but
        // alpha 0 and must come out as 0, so colour is weighted by alpha.
        for (int y = 0; y < 1024; ++y)
            for (int x = 0; x < 1024; ++x) picture.At(x, y)[x < 512 ? 0 : 1] = 200, picture.At(x, y)[3] = y < 512 ? 255 : 0;
        return picture;
    });
    const RenderTexture target(8, 8);
    DrawList list;
    list.AddQuad(texture.get(), {-1, -1, 2, 2}, {0, 0, 1, 1}, Color::White);
    Graphics::Draw(list, {}, target, {0, 0, 8, 8});
    const Picture seen = Graphics::Read(target);
    const auto at = [&](int x, int y) { return std::array<int, 3>{seen.At(x, y)[0], seen.At(x, y)[1], seen.At(x, y)[3]}; };
    EXPECT_EQ(at(1, 1), (std::array{200, 0, 255}));
    EXPECT_EQ(at(6, 1), (std::array{0, 200, 255}));
    EXPECT_EQ(at(1, 6), (std::array{0, 0, 0}));
}

// The card may be taken away and given back, and what was on it is gone.
TEST_F(CameraPictureTests, WhatLivesOnIsPutOnANewCardAgain) {
    static const auto white = std::make_shared<Texture>([] {
        Picture picture(1, 1);
        std::fill(picture.Pixels.begin(), picture.Pixels.end(), 255);
        return picture;
    }());
    const RenderTexture target(4, 4);
    DrawList list;
    for (int run = 0; run < 2; ++run) {
        // A target gets its place on the card only when it is drawn to. It has none in the first
        // run, and none in the second since Stop took it away; the same objects then work again
        // after Start.
        EXPECT_FALSE(target.IsCreated());
        list.Clear();
        list.AddQuad(white.get(), {-1, -1, 2, 2}, {0, 0, 1, 1}, {0, 1, 0, 1});
        Graphics::Draw(list, {}, target, {0, 0, 4, 4});
        EXPECT_EQ(Graphics::Read(target).At(1, 1)[1], 255);
        Graphics::Stop();
        Graphics::Start();
    }
}

}
