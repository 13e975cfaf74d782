#include "engine/draw/Material.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class PictureStoreTests : public GameTest {
protected:
    PictureStoreTests() {
        // A page of 8 x 4 whose right half's upper row is red.
        Picture page(8, 4);
        for (int x = 4; x < 8; ++x) page.At(x, 3)[0] = page.At(x, 3)[3] = 255;
        AddContent("art/art.txt",
            "items/left items-0 0 0 4 4 0.5 0.5 100 0 0 0 0\n"
            "items/right items-0 4 0 4 2 0.5 0 2 1 0 1 0\n");
        page.Save((DataFolder / "content/art/items-0.png").string());
    }
};

TEST_F(PictureStoreTests, SpritesShareAPageAndKnowTheirPlace) {
    const auto left = LoadAsset<Sprite>("items/left"), right = LoadAsset<Sprite>("items/right");
    EXPECT_EQ(left->Texture(), right->Texture());
    EXPECT_EQ(right->PixelArea(), Rect(4, 2, 4, 2));
    EXPECT_EQ(right->Source(), Rect(0.5f, 0.5f, 0.5f, 0.5f));
    EXPECT_EQ(right->Bounds(), Rect(-1, 0, 2, 1));
    EXPECT_EQ(right->Border().Left, 1);
    EXPECT_THROW(LoadAsset<Sprite>("items/none"), ArgumentError);
}

TEST_F(PictureStoreTests, ATextureIsThePictureAlone) {
    const auto texture = LoadAsset<Texture>("items/right");
    EXPECT_EQ(texture->Size(), Vector2(4, 2));
    EXPECT_EQ(texture->Texels().At(0, 1)[0], 255);
    EXPECT_EQ(texture->Texels().At(0, 0)[0], 0);
}

TEST_F(PictureStoreTests, AMaterialIsAFileWithAShaderBesideIt) {
    AddContent("shaders/Flicker.glsl", "uniform float _Speed;\nvec4 Shade(vec2 source, vec4 color) { return color; }\n");
    AddContent("looks/Flicker.yaml",
        "type: Material\n_shader: shaders/Flicker\n_floats: {_Speed: 2}\n_colors: {_Glow: 1 0.5 0}\n_textures: {_MainTex: items/left}\n");
    const auto material = LoadAsset<Material>("looks/Flicker");
    EXPECT_EQ(material->Float("_Speed"), 2);
    EXPECT_EQ(material->Color("_Glow"), Color(1, 0.5f, 0, 1));
    EXPECT_EQ(material->MainTexture()->Size(), Vector2(4, 4));
    EXPECT_TRUE(material->HasProperty("_Speed"));
    EXPECT_FALSE(material->HasProperty("_Nothing"));
    EXPECT_EQ(material->GetShader(), LoadAsset<Shader>("shaders/Flicker"));
}

TEST_F(PictureStoreTests, ALateImageTakesMemoryOnlyWhileItIsSeen) {
    AddContent("looks/Cover.yaml", "active: false\nRectTransform:\nImage:\nLateImage: {_picture: items/left}\n");
    const auto cover = Instantiate(LoadAsset<Template>("looks/Cover"));
    const auto image = cover->Get<Image>();
    cover->SetActive(true);
    EXPECT_FALSE(image->IsEnabled()) << "no white area until the picture is there";
    Frames(3);
    EXPECT_TRUE(image->IsEnabled());
    const std::weak_ptr<const Sprite> picture = image->Picture().Pointer();
    EXPECT_FALSE(picture.expired());
    cover->SetActive(false);
    EXPECT_TRUE(picture.expired());
}

}
