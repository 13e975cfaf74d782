/*
 * Walks an object along a path in frames of a fiftieth of a second, and asks a smooth path
 * directly for its places, its length and the points reached.
 */
#include "engine/object/Object.h"
#include "engine/routine/Path.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class PathTests : public GameTest {};

TEST_F(PathTests, IsWalkedEvenlyAndTellsItsPoints) {
    auto walker = Object::Create("Walker");
    static std::vector<int> reached;
    reached.clear();
    auto tween = FollowPath(
        walker, [walker] { return walker->Position(); }, [walker](Vector3 p) { walker->SetPosition(p); }, {{0, 0}, {10, 0}, {10, 30}}, 0.8f,
        PathKind::Linear, [](int index) { reached.push_back(index); });
    tween.SetEase(Ease::Linear);
    walker->SetPosition({0, 0});
    // The path is 40 long and takes 0.8 seconds, which is 40 frames, so the walker covers 1 a
    // frame on both legs: ten frames to the corner, ten more to Y = 10.
    Frames(10);
    EXPECT_NEAR(walker->Position().X, 10, 0.01);
    EXPECT_NEAR(walker->Position().Y, 0, 1.1);
    Frames(10);
    EXPECT_NEAR(walker->Position().Y, 10, 1.1);
    EXPECT_EQ(reached, (std::vector<int>{0, 1}));
    Frames(21);
    EXPECT_EQ(walker->Position(), (Vector3{10, 30}));
    EXPECT_EQ(reached, (std::vector<int>{0, 1, 2}));
}

TEST_F(PathTests, ACurvePassesThroughItsPoints) {
    const Path path({{0, 0}, {10, 10}, {20, 0}}, PathKind::Smooth);
    EXPECT_EQ(path.At(0), (Vector3{0, 0}));
    EXPECT_NEAR(Vector3::Distance(path.At(0.5f), {10, 10}), 0, 0.01);
    EXPECT_GT(path.Length(), 2 * std::sqrt(200.0f));
    // A count that includes the start, not an index: just short of the middle point it is still 1.
    EXPECT_EQ(path.PointsReached(0.49f), 1);
    EXPECT_EQ(path.PointsReached(1), 3);
}
