/*
 * Loads sprites, textures, materials and templates by name from a content folder that the tests
 * write themselves. The fixture makes one page picture and the list, art.txt, that names the parts
 * of it. Tests then replace the list, damage a page or put further files beside it, and check what
 * the store hands out and which errors it reports. The last test follows a picture that is held
 * only while its object is active.
 */
#include "engine/draw/Material.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "tests/fixture/GameTest.h"

#include <zstd.h>

using namespace Engine;

namespace {

class PictureStoreTests : public GameTest {
protected:
    PictureStoreTests() {
        // A page of 8 x 4 whose right half's upper row is red.
        Picture page(8, 4);
        // Row 3 is the top one, as a picture's rows count from the bottom. The list below counts
        // from the top instead.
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
    // The list's y of 0 with height 2 on a page 4 high becomes 4 - 0 - 2 = 2 from the bottom.
    EXPECT_EQ(right->PixelArea(), Rect(4, 2, 4, 2));
    EXPECT_EQ(right->Source(), Rect(0.5f, 0.5f, 0.5f, 0.5f));
    // At 2 pixels a unit, 4 x 2 pixels are 2 x 1 units. The pivot of 0.5 and 0 puts the left edge
    // at -1 and the lower edge at 0.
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

TEST_F(PictureStoreTests, ADamagedPageStaysEmptyAndIsToldOnce) {
    AddContent("art/art.txt",
        "items/left items-0 0 0 4 4 0.5 0.5 100 0 0 0 0\n"
        "items/cut cut-0 0 0 4 4 0.5 0.5 100 0 0 0 0\n"
        "items/lost lost-0 2 0 4 6 0.5 0.5 100 0 0 0 0\n"
        "items/outside items-0 4 0 400 2 0.5 0.5 100 0 0 0 0\n"
        "items/half items-0 4");
    const auto folder = DataFolder / "content/art";
    std::filesystem::copy_file(folder / "items-0.png", folder / "cut-0.png");
    // 50 bytes keep the PNG's header, which holds the size, but not the whole pixel data. So the
    // page still has its 8 x 4 texels, all empty.
    std::filesystem::resize_file(folder / "cut-0.png", 50);

    ExpectError("art.txt has a line that can't be read: items/half");
    const auto cut = LoadAsset<Sprite>("items/cut");
    ExpectError("cut-0.png can't be read");
    EXPECT_EQ(cut->Texture()->Texels().At(7, 3)[3], 0);
    EXPECT_EQ(cut->Texture()->TakeTexels().size(), 8u * 4 * 4);
    ExpectError("the build has made no picture lost-0");
    // Without a file the size comes from the part listed: 2 + 4 wide and 0 + 6 high.
    EXPECT_EQ(LoadAsset<Sprite>("items/lost")->Texture()->Size(), Vector2(6, 6));
    ExpectError("a part of a picture must lie within it");
    // The part keeps the size the list gives it, 400 x 2, although the page is only 8 wide.
    EXPECT_EQ(LoadAsset<Texture>("items/outside")->Texels().Pixels.size(), 400u * 2 * 4);
    EXPECT_EQ(LoadAsset<Texture>("items/left")->Texels().At(0, 0)[3], 0) << "the others are as they were";
}

TEST_F(PictureStoreTests, APackedPageComesBeforeItsPng) {
    std::string texels(8 * 4 * 4, '\0'), packed(ZSTD_compressBound(texels.size()), '\0');
    texels[3] = texels[7] = '\xff';  // at the lower left
    packed.resize(ZSTD_compress(packed.data(), packed.size(), texels.data(), texels.size(), 1));
    // The file starts with a mark, then width 8 and height 4 as four bytes each, lowest first. The
    // length of 14 must be given, since the text would otherwise end at its first zero byte.
    const std::string start("TEXELS\x08\0\0\0\x04\0\0\0", 14);
    AddContent("art/items-0.texels", start + packed);
    const auto page = LoadAsset<Sprite>("items/left")->Texture();
    EXPECT_EQ(page->Size(), Vector2(8, 4));
    EXPECT_EQ(page->Texels().At(1, 0)[3], 255);
    EXPECT_EQ(page->Texels().At(1, 3)[3], 0);

    const std::string file = (DataFolder / "content/art/items-0.texels").string();
    // Cut inside the packed data, right after the start, and within the start. The lengths must
    // fall, because resizing to a greater one would fill the file with zeros.
    for (const std::size_t length : {start.size() + packed.size() - 3, start.size(), start.size() - 1}) {
        std::filesystem::resize_file(file, length);
        EXPECT_THROW(Picture::Load(file), Error) << length;
    }
}

TEST_F(PictureStoreTests, AMaterialIsAFileWithAShaderBesideIt) {
    AddContent("shaders/Flicker.glsl", "uniform float _Speed;\nvec4 Shade(vec2 source, vec4 color) { return color; }\n");
    AddContent("looks/Flicker.yaml",
        "type: Material\n_shader: shaders/Flicker\n_floats: {_Speed: 2}\n_colors: {_Glow: 1 0.5 0}\n_textures: {_MainTex: items/left}\n");
    const auto material = LoadAsset<Material>("looks/Flicker");
    EXPECT_EQ(material->Float("_Speed"), 2);
    // A colour written with three numbers gets an alpha of 1.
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
    // A weak pointer doesn't keep the picture alive, so it can show that nobody else does after
    // the object is switched off.
    const std::weak_ptr<const Sprite> picture = image->Picture().Pointer();
    EXPECT_FALSE(picture.expired());
    cover->SetActive(false);
    EXPECT_TRUE(picture.expired());
}

}
