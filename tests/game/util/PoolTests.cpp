/*
 * Borrows instances of one prototype from a pool, gives them back in several ways, and checks the
 * order in which they are reused and that none is held twice. The fixture creates the pool and the
 * prototype. Take hands out an active instance, so a test can end the loan by Return, by
 * deactivating or by destroying. The last test covers the list helpers and needs nothing from the
 * pool.
 */
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/CullingPooledObjectSpawner.h"
#include "game/util/PoolManager.h"
#include "tests/game/WorldTest.h"

using Engine::Object;
using Engine::Ref;
using Util::Pooling::PooledObject;
using Util::Pooling::PoolManager;

class PoolTests : public WorldTest {
protected:
    PoolTests() {
        Object::Create("Pool")->Add<PoolManager>();
        AddContent("templates/Spark.yaml", "Util.Pooling.PooledObject:\n");
        Prototype = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Spark"))->Get<PooledObject>();
        Prototype->Owner().SetActive(false);
    }
    Ref<PooledObject> Take() {
        auto instance = PoolManager::Instance->GetInstance(Prototype, {1, 2, 0}, {});
        instance->Owner().SetActive(true);
        return instance;
    }
    Ref<PooledObject> Prototype;
};

TEST_F(PoolTests, InstancesComeBackInReverseAndNeverTwice) {
    const auto a = Take(), b = Take();
    EXPECT_EQ(a->Owner().Position(), (Engine::Vector3{1, 2, 0}));
    a->Return();
    // Two ways of giving back are used on b, yet it may be stored only once. If it were stored
    // twice, the two takes below would both yield b instead of b and then a.
    b->Owner().SetActive(false);
    b->Return();
    EXPECT_EQ(Take(), b);
    EXPECT_EQ(Take(), a);
    const auto c = Take();
    EXPECT_NE(c, a);
    c->ReturnInSeconds(5);
    // The later call replaces the earlier delay: c is still out after 0.9 seconds and back after
    // 1.1.
    c->ReturnInSeconds(1);
    Seconds(0.9);
    EXPECT_TRUE(c->Owner().IsActive());
    Seconds(0.2);
    EXPECT_FALSE(c->Owner().IsActive());
    c->Owner().Destroy();
    EXPECT_NE(Take(), c) << "a dying one is never handed out";
}

TEST_F(PoolTests, ALongRandomRunNeverHandsOutOneInstanceTwice) {
    Engine::Random::Seed(3);
    std::vector<Ref<PooledObject>> held;
    for (int step = 0; step < 3000; ++step) {
        // The upper bound is exclusive, so 0 and 1 take, 2 returns, 3 deactivates and 4 destroys.
        const int action = Engine::Random::Range(0, 5);
        if (action < 2 || held.empty()) {
            const auto taken = Take();
            ASSERT_EQ(std::find(held.begin(), held.end(), taken), held.end()) << "step " << step;
            held.push_back(taken);
            continue;
        }
        const int index = Engine::Random::Range(0, static_cast<int>(held.size()));
        const auto instance = held[static_cast<std::size_t>(index)];
        held.erase(held.begin() + index);
        if (action == 2) instance->Return();
        else if (action == 3) instance->Owner().SetActive(false);
        else instance->Owner().Destroy();
        // Several steps share a frame, so takes also happen before the engine has had a frame to
        // clear up what was destroyed.
        if (step % 7 == 0) Frames(1);
    }
}

namespace {
struct Entry {
    int Id;
    // The sign tells the search where to go on: looking for 5, Id 4 gives -1 (further right) and
    // Id 9 gives 4 (further left).
    int BinarySearchCompareAscending(int target) const { return Id - target; }
    int BinarySearchCompareDescending(int target) const { return target - Id; }
};
}

TEST_F(PoolTests, CollectionsAreSearchedAndShuffled) {
    const Entry entries[] = {{1}, {4}, {9}};
    const std::vector<const Entry*> list{&entries[0], &entries[1], &entries[2]};
    using namespace Util::ExtensionMethods::ListExtensions;
    EXPECT_EQ(BinarySearch(list, 9, true), 2);
    EXPECT_EQ(BinarySearch(list, 5, true), -1);
    std::vector one{5};
    const Engine::RandomState state = Engine::Random::State();
    Shuffle(one);
    EXPECT_TRUE(state == Engine::Random::State());
    std::vector numbers{1, 2, 3, 4};
    Engine::Random::Seed(1);
    Shuffle(numbers);
    Engine::RandomGenerator same(1);
    // Both generators start from seed 1, so equal states show that shuffling four elements drew
    // three times.
    for (int i = 0; i < 3; ++i) same.Range(0, 4);
    EXPECT_TRUE(same.State() == Engine::Random::State()) << "one draw fewer than elements";
}
