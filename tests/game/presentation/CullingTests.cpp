/*
 * Checks which things are told that they came into view or left it, and how the manager keeps
 * their spheres. NotedCulling writes each call down as a plus or a minus, and Take reads that
 * record and empties it, so every look covers only what happened since the last one. Scenes come
 * from Open, which gives the manager room for three spheres; one test goes without a manager.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/presentation/CullingBehaviour.h"
#include "game/presentation/CullingComponent.h"
#include "game/presentation/CullingManager.h"
#include "tests/game/WorldTest.h"

using namespace Util::Culling;
using Engine::Vector3;

class NotedCulling : public CullingBehaviour {
public:
    std::string Heard;
    void Cull(bool visible) override { Heard += visible ? "+" : "-"; }

    REFLECTED
};
REFLECT(NotedCulling, Util::Culling::CullingBehaviour)
END

class CullingTests : public WorldTest {
protected:
    // The camera sees ten units up and down, and as much to the sides.
    void Open(const std::string& objects) {
        OpenScene(
            "objects:\n  Eye: {position: 0 0 -10, Camera: {_orthographicSize: 10}}\n  Manager: {CullingManager: {_camera: Eye, "
            "_initialCapacity: 3}}\n" +
            objects);
    }
    static std::string Take(const char* name) { return std::exchange(Engine::FindActiveByName(name)->Get<NotedCulling>()->Heard, {}); }
};

TEST_F(CullingTests, ThingsHearWhenTheyCanBeSeen) {
    Open(R"(
  Near: {position: 5 0, NotedCulling: {cullingRadius: 1}}
  Far: {position: 100 0, NotedCulling: {cullingRadius: 1}}
  Walker: {position: 100 0, NotedCulling: {cullingRadius: 1, isStatic: false}}
  Off: {NotedCulling: {enableCulling: false}}
)");
    Frames(1);
    EXPECT_EQ(Take("Near").substr(0, 2), "-+") << "unseen at first, looked up at the end of the frame";
    EXPECT_EQ(Take("Far").find('+'), std::string::npos);
    // Emptied here so that the next look shows only what the move to the middle brought.
    Take("Walker");
    for (const char* name : {"Far", "Walker"}) Engine::FindActiveByName(name)->SetPosition({0, 0, 0});
    Frames(3);
    EXPECT_EQ(Take("Far"), "") << "what is static stays where it was";
    EXPECT_EQ(Take("Walker"), "+");
    EXPECT_EQ(Take("Off"), "");
}

TEST_F(CullingTests, ScaleChangesTheSphere) {
    Open(R"(
  Parent:
    scale: 2 3
    children:
      None: {position: 1 0, scale: 0.5 0.25, NotedCulling: {scalingType: None, offset: 1 1}}
      Global: {position: 1 0, NotedCulling: {offset: 1 1}}
      Local: {position: 1 0, scale: 0.5 0.25, NotedCulling: {scalingType: Local, offset: 1 1}}
)");
    const struct {
        const char* Name;
        Vector3 Center;
        float Radius;
    } cases[] = {{"None", {3, 1, 0}, 10}, {"Global", {4, 3, 0}, 30}, {"Local", {2.5f, 0.25f, 0}, 5}};
    for (const auto& c : cases) {
        const auto culling = Engine::FindActiveByName(c.Name)->Get<NotedCulling>();
        EXPECT_EQ(culling->CullingPosition(), c.Center) << c.Name;
        EXPECT_EQ(culling->CullingRadius(), c.Radius) << c.Name;
    }
}

TEST_F(CullingTests, SpheresStayPackedWhenOneLeaves) {
    Open("");
    const auto owner = Engine::MakeShared<Engine::SharedObject>();
    std::vector<Engine::Shared<CullingComponent>> spheres;
    std::string heard;
    for (int i = 0; i < 3; ++i) {
        spheres.push_back(Engine::MakeShared<CullingComponent>());
        spheres.back()->Setup(
            {i == 2 ? 0.0f : 50.0f, 0, 0}, 1, {owner, [&heard, i](bool visible) { heard += std::to_string(i) + (visible ? "+" : "-"); }});
    }
    Frames(2);
    heard.clear();
    // The last sphere moves into the gap, so sphere 2 takes slot 0 while sphere 1 keeps slot 1 and
    // hears nothing.
    spheres[0]->CleanUp();
    EXPECT_EQ(spheres[0]->Index(), -1);
    EXPECT_EQ(spheres[2]->Index(), 0);
    Frames(1);
    EXPECT_TRUE(heard.ends_with("2+")) << heard;
    EXPECT_EQ(heard.find('1'), std::string::npos);
    spheres[1]->Setup({}, 1, {});
    EXPECT_EQ(spheres[1]->Index(), 1) << "one sphere, at its new place";
    // Letting go of the last reference must free the slot too. Sphere 2 is then alone, and three
    // more fill slots 1 to 3.
    spheres[1] = nullptr;
    for (int i = 0; i < 3; ++i) {
        spheres.push_back(Engine::MakeShared<CullingComponent>());
        spheres.back()->Setup({}, 1, {});
    }
    EXPECT_EQ(CullingManager::Instance->Capacity(), 54) << "the fourth makes room for fifty more";
    EXPECT_EQ(spheres.back()->Index(), 3);
}

TEST_F(CullingTests, WithoutAManagerEverythingCountsAsSeen) {
    OpenScene("objects:\n  Thing: {NotedCulling: {isStatic: false}}\n");
    Frames(3);
    // Exactly one plus in three frames: it is told once and not again each frame.
    EXPECT_EQ(Take("Thing"), "+");
}
