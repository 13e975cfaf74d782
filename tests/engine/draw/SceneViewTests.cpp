/*
 * Checks in which order sprites are put into a draw list, which of them are left out, what bounds
 * they have and when they can share one draw. Sprites get a number as their red value; after
 * drawing, the numbers are read back from the vertices, so the expected lists read from the back
 * to the front. No pixels are looked at.
 */
#include "engine/draw/DrawList.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Picture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/SortingGroup.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class SceneViewTests : public GameTest {
protected:
    // 4 x 4 pixels at 4 a unit make a square of one unit. Its pivot is in the middle of the lower
    // edge, so it stands on its position.
    Asset<Sprite> Square{std::make_shared<Sprite>(
        Asset<Texture>(std::make_shared<Texture>(4, 4, TextureKind::Color)), Rect{0, 0, 4, 4}, Vector2{0.5f, 0}, 4.0f)};

    // Its red channel tells it in the list.
    Ref<SpriteRenderer> Add(int id, Vector3 position, int order = 0, Ref<Object> parent = {}) {
        auto renderer = Object::Create("Sprite", parent)->Add<SpriteRenderer>();
        renderer->SetPicture(Square);
        renderer->SetColor({static_cast<float>(id) / 255, 0, 0, 1});
        renderer->SetSortingOrder(order);
        renderer->Owner().SetPosition(position);
        return renderer;
    }
    std::vector<int> Drawn(LayerMask layers = LayerMask::Everything()) {
        List.Clear();
        SceneView::Draw(List, {-10, -10, 20, 20}, layers);
        std::vector<int> ids;
        // A sprite takes four vertices of the same colour, so the first of each four is enough.
        for (std::size_t i = 0; i < List.Vertices().size(); i += 4) ids.push_back(List.Vertices()[i].Color.R);
        return ids;
    }
    DrawList List;
};
using Ids = std::vector<int>;

TEST_F(SceneViewTests, LayerThenOrderThenWhoStandsLower) {
    Add(1, {0, 0});
    Add(2, {0, 3});
    Add(3, {0, -3});
    Add(4, {0, 5}, 5500);
    Add(5, {0, -9}, -1);
    Add(6, {0, 0}, 9000)->SetSortingLayer(SortingLayer::Ground);
    Add(7, {0, 0});
    Add(8, {30, 0});  // out of sight
    // 6 is first for its layer, whatever its order of 9000. Then come order -1, the sprites of
    // order 0 from the highest y to the lowest, and order 5500. 1 and 7 are level and stay as they
    // were added.
    EXPECT_EQ(Drawn(), (Ids{6, 5, 2, 1, 7, 3, 4}));
}

TEST_F(SceneViewTests, AGroupIsOneThingToOthers) {
    const auto body = Object::Create("Body");
    const auto group = body->Add<SortingGroup>();
    body->SetPosition({0, 1});
    const auto hand = Object::Create("Hand", body);
    const auto weapon = hand->Add<SortingGroup>();
    weapon->SetSortingOrder(20);
    Add(1, {0, -5}, 10, body);
    Add(2, {0, 5}, 5500, body);
    Add(3, {0, 0}, 5, hand);
    Add(4, {0, 0}, 3, hand);
    Add(10, {0, 0}, 0);  // in front of the body's place
    Add(11, {0, 2}, 0);  // behind it
    // The body sorts as a whole by its own order 0 and y of 1, between 11 at 2 and 10 at 0. Inside
    // it the orders are 10, then 20 for the weapon with 4 and 3 in it, then 5500.
    EXPECT_EQ(Drawn(), (Ids{11, 1, 4, 3, 2, 10}));

    weapon->SetEnabled(false);
    // Without the weapon's group, 4 and 3 count in the body with their own orders 3 and 5, before
    // 10.
    EXPECT_EQ(Drawn(), (Ids{11, 4, 3, 1, 2, 10}));
    group->SetEnabled(false);
    EXPECT_EQ(Drawn(), (Ids{11, 10, 4, 3, 1, 2}));
    hand->SetParent(nullptr);
    group->SetEnabled(true);
    // The hand has left the body, so the body's group no longer holds 4 and 3 together with 1 and
    // 2.
    EXPECT_EQ(Drawn(), (Ids{11, 1, 2, 10, 4, 3}));
}

TEST_F(SceneViewTests, OnlyWhatIsSwitchedOnAndInTheLayers) {
    const auto first = Add(1, {0, 0});
    const auto second = Add(2, {0, 0});
    Add(3, {0, 0})->Owner().SetLayer(5);
    Add(4, {0, 0})->SetAlpha(0);
    second->SetEnabled(false);
    EXPECT_EQ(Drawn(), (Ids{1, 3}));
    EXPECT_EQ(Drawn(LayerMask::Of(5)), (Ids{3}));
    first->Owner().Destroy();
    second->SetEnabled(true);
    Frames(1);
    // 2 was made before 3, but among equals one that is switched on again comes last.
    EXPECT_EQ(Drawn(), (Ids{3, 2}));
}

TEST_F(SceneViewTests, BoundsFollowTurnsAndSizesAlsoOfInactiveOnes) {
    const auto sprite = Add(1, {3, 1});
    sprite->Owner().SetActive(false);
    EXPECT_EQ(sprite->Bounds(), Rect(2.5f, 1, 1, 1));
    sprite->SetSize({4, 1});
    EXPECT_EQ(sprite->Bounds(), Rect(1, 1, 4, 1));
    sprite->Owner().SetLocalRotation(Quaternion::AboutZ(90));
    // The sprite reached from -2 to 2 across and 0 to 1 up from its pivot. Turned left by 90
    // degrees it reaches from -1 to 0 across and -2 to 2 up, around (3, 1).
    EXPECT_NEAR(sprite->Bounds().X, 2, 1e-5f);
    EXPECT_NEAR(sprite->Bounds().Y, -1, 1e-5f);
    EXPECT_NEAR(sprite->Bounds().Height, 4, 1e-5f);
    sprite->SetPicture(nullptr);
    EXPECT_EQ(sprite->Bounds(), Rect());
}

TEST_F(SceneViewTests, ACopyOfAMaterialIsDrawnWithItsOriginalUntilMoreThanColourDiffers) {
    const Asset<Material> water(std::make_shared<Material>(Asset<Shader>(std::make_shared<Shader>("// _Speed"))));
    for (int i = 1; i <= 3; ++i) Add(i, {0, 0})->SetSharedMaterial(water);
    const auto own = Add(4, {0, 0});
    own->SetSharedMaterial(water);
    own->OwnMaterial().SetColor("_Color", {0.5f, 1, 1, 0.5f});
    Drawn();
    ASSERT_EQ(List.Sorted().size(), 1u);
    // Vertex 12 is the first of the fourth sprite. The material's colour has gone into it: 4 * 0.5
    // = 2 for red, and half of 255, rounded up, for alpha.
    EXPECT_EQ(List.Vertices()[12].Color.R, 2);
    EXPECT_EQ(List.Vertices()[12].Color.A, 128);
    own->OwnMaterial().SetFloat("_Speed", 2);
    Drawn();
    EXPECT_EQ(List.Sorted().size(), 2u);
    EXPECT_EQ(List.Sorted()[1].Material, &own->OwnMaterial());
    EXPECT_FALSE(water->Has("_Speed"));
}

}
