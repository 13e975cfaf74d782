// What several towns rely on that keep their knowledge in the same place, at the same time.
#include "engine/cloud/LiveQueries.h"
#include "tests/server/WireTest.h"

#include <sanitizer/allocator_interface.h>

// Like ServerTests it runs once for each store, but here several backends or threads use one store
// at the same time.
class StoreTests : public ServerTest, public testing::WithParamInterface<Store> {
protected:
    StoreTests() : ServerTest(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(In, StoreTests, testing::ValuesIn(Stores), &NameOf);

TEST_P(StoreTests, NobodyDecidesOnWhatIsNoLongerTrueAndAllSeeTheSameOrder) {
    constexpr int Towns = 4, Messages = 50;
    const Player ann = Join();
    // The watch begins before the first message, and TakeChanges clears away its first answer, so
    // what arrives later can be counted from 1.
    _backend->Watch(1, ann.Session.Token, CloudQuery("ChatMessages").Equal("channel", "westwood"));
    _backend->TakeChanges();
    std::vector<std::thread> towns;
    for (int town = 0; town < Towns; ++town)
        towns.emplace_back([this] {
            // Each thread has a backend of its own with the same settings, as separate towns on
            // one store would have.
            CloudBackend backend(Settings());
            for (int i = 0; i < Messages; ++i)
                backend.Data().Change([&] {
                    // Reading and writing lie within one Change. If two towns could read the same
                    // count, both would write the same number, one message would replace the
                    // other, and fewer than 4 * 50 = 200 would arrive.
                    const Value last = backend.Data().Get("Counters", "messages");
                    const std::int64_t number = last.IsNull() ? 1 : *last.Integer() + 1;
                    backend.Data().Set("Counters", "messages", number);
                    backend.Data().Set("ChatMessages", std::to_string(number), Map({{"channel", "westwood"}, {"number", number}}));
                });
        });
    std::int64_t last = 0;
    // Looks while the towns are still writing, for at least 10 seconds before it gives up. Each
    // change must carry the next number, so a gap, a repeat or a swap shows at once.
    for (int tries = 0; tries < 10'000 && last < Towns * Messages; ++tries) {
        for (const WatchedChanges& changes : _backend->TakeChanges())
            for (const DocumentChange& change : changes.Snapshot.Changes) EXPECT_EQ(*change.Document.Find("number")->Integer(), ++last);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    for (std::thread& town : towns) town.join();
    EXPECT_EQ(last, Towns * Messages);
}

TEST(LiveQueriesTests, WhatIsWatchedTakesLittleMoreMemoryThanItsText) {
    Value skills;
    for (int i = 0; i < 2000; ++i) skills["s" + std::to_string(i)] = i;
    std::vector<Document> duels;
    for (int i = 0; i < 50; ++i) duels.push_back({std::to_string(i), Map({{"uid", "ann"}, {"skills", skills}})});
    LiveQueries queries;
    // Taken after the duels are made, so only what the watch adds is counted. The function belongs
    // to the sanitizers' runtime, so the test has to be built with one.
    const std::size_t before = __sanitizer_get_current_allocated_bytes();
    queries.Begin(1, CloudQuery("ActiveMatches").Equal("uid", "ann"), duels);
    // Twice the JSON text of the 50 sets of skills is the most allowed; a tree of values kept for
    // each duel would take far more.
    EXPECT_LT(__sanitizer_get_current_allocated_bytes() - before, 2 * duels.size() * skills.ToJson().size());
    // Duel 0 is handed in unchanged and must not be reported. Duel 1 comes without data, which
    // means that it was deleted.
    const auto changes = queries.Compare("ActiveMatches", {duels[0], {"1", {}}});
    ASSERT_EQ(changes.size(), 1u);
    ASSERT_EQ(changes[0].Snapshot.Changes.size(), 1u) << "only one of them has changed";
    EXPECT_EQ(changes[0].Snapshot.Changes[0].Document, duels[1].Data) << "as it was last";
}

TEST_P(StoreTests, WhoWritesNowAndThenIsServedBesideOneWhoWritesAllTheTime) {
    std::atomic<bool> isOver = false;
    std::atomic<int> written = 0;
    // Writes without a pause and holds each change open for 3 milliseconds, so the store is hardly
    // ever free for the other one.
    std::thread loud([&] {
        CloudBackend backend(Settings());
        for (; !isOver; ++written)
            backend.Data().Change([&] {
                backend.Data().Set("Counters", "loud", written.load());
                std::this_thread::sleep_for(std::chrono::milliseconds(3));
            });
    });
    int most = 0;
    for (int i = 0; i < 30; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        const int before = written;
        _backend->Data().Change([&] {
            _backend->Data().Set("Counters", "quiet", i);
            // Measured inside the change, so it counts the loud writes finished while this one
            // waited for its turn. The worst of the 30 is what matters.
            most = std::max(most, written - before);
        });
    }
    // Must be set before join, or the loud thread would never end.
    isOver = true;
    loud.join();
    EXPECT_LT(most, 20) << "of the other one's writes";
}

TEST_P(StoreTests, AWatchThatCannotBeAnsweredKeepsNobodyWaiting) {
    const Player ann = Join();
    const auto watch = [&](int number, const std::string& channel) {
        _backend->Watch(number, ann.Session.Token, CloudQuery("ChatMessages").Equal("channel", channel));
    };
    using namespace std::string_literals;
    // The suffix s keeps the zero within the text. This watch is refused at once, unlike the next
    // one, which can fail only when it is looked up.
    EXPECT_THROW(watch(1, "a\0b"s), CloudBackend::Refusal);
    watch(2, "\xff");  // no text at all: PostgreSQL refuses to look for it
    watch(3, "westwood");
    std::vector<int> told;
    // The first look may throw on account of watch 2. By the second, watch 3 must have been
    // answered exactly once: neither lost with the failure nor told again.
    for (int looks = 0; looks < 2; ++looks) try {
            for (const WatchedChanges& changes : _backend->TakeChanges()) told.push_back(changes.Watches.at(0));
        } catch (const DatabaseError&) {
            // Told again by the next look.
        }
    EXPECT_EQ(std::ranges::count(told, 3), 1);
}

TEST(PostgresTests, WhoeverReadsWhenTheDatabaseGoesAwayIsToldAndTheNextOneIsServed) {
    Town::PostgresDatabase data(TemporaryPostgres::NewDatabase());
    const auto readOn = [&] {
        TemporaryPostgres::LoseConnections();
        // So many reads that the loss is met in the middle of them. Look must pass the error on
        // instead of giving back half of what was asked for.
        for (int i = 0; i < 10'000; ++i) data.Get("ChatMessages", std::to_string(i));
    };
    EXPECT_THROW(data.Look(readOn), DatabaseError);
    std::this_thread::sleep_for(std::chrono::seconds(1));  // no sooner does it try again
    data.Set("ChatMessages", "one", 1);
    EXPECT_EQ(*data.Get("ChatMessages", "one").Integer(), 1);
}

// --- towns side by side ---

class NeighbourTests : public WireTest {
protected:
    // The base is constructed first, so Settings() already describes its database when the second
    // host is started on the same one. Only a store that several hosts can share will do, hence
    // Postgres.
    NeighbourTests() : WireTest(Store::Postgres), _other(Town::Host::Settings{Settings()}) {}

    Town::Host _other;
};

TEST_F(NeighbourTests, PlayersOfOneDuelLiveInDifferentTowns) {
    const Player ann = Join(),
                 bob = WireTest::Join(std::make_shared<CloudWire>(AddressOf(_other.Port()), [](int, const DocumentSnapshot&) {}));
    const auto [id, first, second] = Fight(ann, bob);
    // The capture gives id a name of its own, as not every compiler lets a lambda capture a
    // structured binding directly.
    const auto turn = [&, &id = id](int chosenAt) {
        return Map({{"matchID", id}, {"turnData", R"({"actions":["SkipTurn"],"timestamp":)" + std::to_string(chosenAt) + "}"}});
    };
    for (int i = 1; i <= 10; ++i) {
        EXPECT_TRUE(first.Succeeds("takeTurnInActiveMatch", turn(i)));
        // The new timestamp keeps this from passing as a repeat. Once second has acted, the same
        // turn is accepted in the next round, so a refused one must leave no trace.
        EXPECT_EQ(first.Refusal("takeTurnInActiveMatch", turn(i + 1)), "It is not your turn.");
        EXPECT_TRUE(second.Succeeds("takeTurnInActiveMatch", turn(i)));
    }
    EXPECT_EQ(*LastMatch().Data.Find("turnIndex")->Integer(), 20);
    EXPECT_TRUE(second.Succeeds("forfeitActiveMatch", Map({{"matchID", id}})));
    EXPECT_EQ(first.Number("rating"), 99);
}

TEST_F(NeighbourTests, WhatIsSaidInOneTownIsHeardInTheOtherAlsoAfterTheDatabaseWasAway) {
    // Declared before the wire, whose callback refers to it, so that it outlives the wire.
    Ears ears;
    const auto wire =
        std::make_shared<CloudWire>(AddressOf(_other.Port()), [&](int, const DocumentSnapshot& snapshot) { ears.Hear(snapshot); });
    const auto annsWire = std::make_shared<CloudWire>(AddressOf(_port), [](int, const DocumentSnapshot&) {});
    const Player ann = WireTest::Join(annsWire), bob = WireTest::Join(wire);
    now += 1;
    wire->Watch(1, bob.Session.Token, Chat());
    bob.User();
    Say(ann, "one");
    EXPECT_EQ(ears.HeardAfter("one"), "one ");
    TemporaryPostgres::LoseConnections();
    const Value message = Map({{"channel", "westwood"}, {"message", "two"}});
    // Calls may fail until the town has its database back, so this tries for about 5 seconds. It
    // stops at the first success, so that "two" isn't said again.
    for (int tries = 0; tries < 100 && !Ask(*annsWire, {ann.Session.Token, "addChatMessage", message}).IsDone(); ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(ears.HeardAfter("two"), "one two ");
}
