/*
 * Checks how a real camera follows virtual ones and how a culling group reports spheres that enter
 * or leave its view. The fixture makes one real camera that follows; tests add virtual cameras
 * with a priority and perhaps a target, and the highest enabled one leads. Changes take effect
 * when a frame runs, so tests set things up, run frames and then compare. The culling tests record
 * the reports in a listener.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/CullingGroup.h"
#include "engine/draw/VirtualCamera.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class ViewTests : public GameTest {
protected:
    ViewTests() {
        // Real is declared further down, but its initializer has run before this body.
        Real->SetFollowsVirtualCameras(true);
        Real->Owner().SetPosition({0, 0, -10});
    }
    Ref<VirtualCamera> AddVirtual(int priority, Vector3 position, Ref<Object> target = {}) {
        auto camera = Object::Create("Virtual")->Add<VirtualCamera>();
        camera->SetPriority(priority);
        camera->SetTarget(target);
        camera->Owner().SetPosition(position);
        return camera;
    }
    Ref<Camera> Real = Object::Create("Real")->Add<Camera>();
};

TEST_F(ViewTests, TheLeaderCatchesUpWithItsTarget) {
    const auto player = Object::Create("Player");
    const auto world = AddVirtual(10, {5, 5, -20}, player);
    world->SetOrthographicSize(7);
    world->Owner().Add<CameraOffset>()->SetOffset({0, 2, 0});
    Frames(1);  // begins at its target
    // x and y come from the target and z from the virtual camera. The offset of 2 reaches only the
    // real camera; the virtual one stays at y 0.
    EXPECT_EQ(Real->Owner().Position(), Vector3(0, 2, -20));
    EXPECT_EQ(Real->OrthographicSize(), 7);
    EXPECT_EQ(world->Owner().Position(), Vector3(0, 0, -20));

    player->SetPosition({100, 0});
    Frames(1);
    // One frame brings it only part of the way. After 25 frames of 0.02 s about a hundredth of the
    // 100 units is left.
    EXPECT_GT(Real->Owner().Position().X, 5);
    EXPECT_LT(Real->Owner().Position().X, 50);
    Frames(24);  // 0.5 s in all
    EXPECT_NEAR(Real->Owner().Position().X, 99, 0.1f);

    player->SetPosition({0, 0});
    // Without this the camera would glide back from 99 over many frames instead of being at 0
    // after one.
    world->ForgetPrevious();
    Frames(1);
    EXPECT_EQ(Real->Owner().Position().X, 0);
    player->Destroy();
    Frames(2);
    EXPECT_EQ(Real->Owner().Position().X, 0);
}

TEST_F(ViewTests, ANewLeaderIsACut) {
    const auto fighter = Object::Create("Fighter");
    fighter->SetPosition({50, 0});
    AddVirtual(10, {1, 0});
    // Its target is at 50, so on taking the lead it must show 50 at once, neither its own 30 nor a
    // point on the way from 1.
    const auto arena = AddVirtual(-1, {30, 0}, fighter);
    Real->SetEnabled(false);
    Frames(1);
    EXPECT_EQ(Real->Owner().Position().X, 1);
    arena->SetPriority(666);
    Frames(1);
    EXPECT_EQ(Real->Owner().Position().X, 50);
    arena->SetEnabled(false);
    Frames(1);
    EXPECT_EQ(Real->Owner().Position().X, 1);
}

struct Listener : SharedObject {
    std::vector<std::pair<int, bool>> Heard;
    std::function<void(CullingGroup::Change)> Then;
    void OnChange(CullingGroup::Change change) {
        // The report is noted before Then runs, so it is kept whatever Then changes in the group.
        Heard.emplace_back(change.Index, change.IsVisible);
        if (Then) Then(change);
    }
};
using Reports = std::vector<std::pair<int, bool>>;

TEST_F(ViewTests, SpheresAreReportedWhenTheyComeAndGo) {
    Real->SetOrthographicSize(5);
    const float edge = 5 * Real->Aspect();
    const auto listener = std::make_shared<Listener>();
    const Shared<std::vector<BoundingSphere>> spheres(std::make_shared<std::vector<BoundingSphere>>(4));
    *spheres = {{{0, 0}, 1}, {{edge + 0.9f, 0}, 1}, {{0, 6.1f}, 1}, {{0, 0}, 1}};
    CullingGroup group;
    group.SetCamera(Real);
    group.SetSpheres(spheres);
    group.SetCount(3);
    group.SetListener({listener, [l = listener.get()](CullingGroup::Change change) { l->OnChange(change); }});
    Frames(2);
    // Two frames give one report each for 0 and 1, and none for a sphere that begins out of sight.
    EXPECT_EQ(listener->Heard, (Reports{{0, true}, {1, true}}));
    EXPECT_FALSE(group.IsVisible(2));

    listener->Heard.clear();
    (*spheres)[2].Center.Y = 5;
    Frames(1);
    EXPECT_EQ(listener->Heard, (Reports{{2, true}}));

    Real->SetEnabled(false);
    (*spheres)[0].Center.X = 100;
    Frames(1);
    // With the camera off nothing is reported and the last answers stay. The move of sphere 0 is
    // told once the camera is on again.
    EXPECT_EQ(listener->Heard.size(), 1u);
    EXPECT_TRUE(group.IsVisible(1));
    Real->SetEnabled(true);
    Frames(1);
    EXPECT_EQ(listener->Heard.back(), std::pair(0, false));
}

TEST_F(ViewTests, AReportMayRemoveAndAddSpheres) {
    const auto listener = std::make_shared<Listener>();
    const Shared<std::vector<BoundingSphere>> spheres(std::make_shared<std::vector<BoundingSphere>>(4, BoundingSphere{{}, 1}));
    CullingGroup group;
    group.SetCamera(Real);
    group.SetSpheres(spheres);
    group.SetCount(3);
    listener->Then = [&](CullingGroup::Change change) {
        // This shrinks the group in the middle of its reports. 1 and 2 are in sight too, but must
        // not be reported any more.
        if (change.Index == 0) group.SetCount(1);
    };
    group.SetListener({listener, [l = listener.get()](CullingGroup::Change change) { l->OnChange(change); }});
    Frames(1);
    EXPECT_EQ(listener->Heard, (Reports{{0, true}}));
    listener->Then = nullptr;
    group.SetCount(2);
    EXPECT_TRUE(group.IsVisible(1));  // before the first report
    Frames(1);
    EXPECT_EQ(listener->Heard, (Reports{{0, true}, {1, true}}));
}

}
