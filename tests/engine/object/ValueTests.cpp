/*
 * Checks the small value types that other code builds on: random numbers, dates, ordered maps,
 * pooled lists and enum names. Most expectations are exact, since stored data or the order of
 * iteration would change with them.
 */
#include "engine/object/DateTime.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Pooled.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class ValueTests : public GameTest {};

// Recorded once: saves and duels depend on these sequences.
TEST_F(ValueTests, RandomNumbersAreTheSameEverywhere) {
    RandomGenerator random(12345);
    std::vector<int> drawn;
    for (int i = 0; i < 5; ++i) drawn.push_back(random.Range(0, 1000));
    EXPECT_EQ(drawn, (std::vector{716, 756, 199, 970, 589}));
    random.Seed(7);
    EXPECT_FLOAT_EQ(random.Value(), 0.49020988f);
    const RandomState state = random.State();
    const float next = random.Value();
    // Going back to a saved state repeats the very next draw.
    random.SetState(state);
    EXPECT_EQ(random.Value(), next);
    // A range with equal ends gives that end.
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(StableHash("Milena"), 279772265);
}

TEST_F(ValueTests, DatesKeepTheirKindAsText) {
    // With local time two hours ahead, the text ending in +02:00 is a local date. The three texts
    // thus cover no kind, UTC and local.
    Clock.SetLocalOffsetTicks(2 * 3600 * TimeSpan::TicksPerSecond);
    const char* texts[] = {"0001-01-01T00:00:00", "2024-02-29T23:59:59.1234567Z", "2024-07-01T08:00:00.5+02:00"};
    for (const char* text : texts) {
        const auto date = DateTime::ParseIso(text);
        ASSERT_TRUE(date) << text;
        EXPECT_EQ(date->ToIso(), text);
    }
    // Among the refused are a leap day in a common year, an hour of 25 and an offset without its
    // minutes.
    for (const char* text : {"", "2023-02-29", "2024-01-01T25:00:00", "2024-01-01T00:00:00+2", "yesterday"})
        EXPECT_FALSE(DateTime::ParseIso(text)) << text;
    // Taking off 14 hours would lead below the first tick, so the result stops at 0.
    EXPECT_EQ(DateTime::ParseIso("0001-01-01T00:00:00+14:00")->ToUtc().Ticks(), 0) << "nothing is earlier";
    // The leap day has no counterpart in 2025 and becomes the 28th.
    EXPECT_EQ(DateTime(2024, 2, 29).AddYears(1), DateTime(2025, 2, 28));
    EXPECT_EQ(DateTime(2024, 1, 7).DayOfWeek(), 0);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(1704067200000), DateTime(2024, 1, 1));
    EXPECT_GT((DateTime::UtcNow() - DateTime()).TotalDays(), 365 * 2000) << "'never' is far away and overflows nothing";
}

TEST_F(ValueTests, MapsKeepOrderAndReuseTheLastFreedPlace) {
    OrderedMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
    map["b"] = 20;
    map.Remove("a");
    // The freed places are now the first and the third, and the last freed is taken first: e goes
    // to the third, f to the first, and g to the end. Changing b leaves it where it is, which
    // gives f, b, e, d, g.
    map.Remove("c");
    map["e"] = 5;
    map["f"] = 6;
    map["g"] = 7;
    std::string keys;
    for (const auto& [key, value] : map) keys += key;
    EXPECT_EQ(keys, "fbedg");
    EXPECT_EQ(map.Get("absent"), 0);
    EXPECT_FALSE(map.Contains("absent"));
}

TEST_F(ValueTests, TemporaryListsComeEmptyAndKeepTheirMemory) {
    const int* memory = nullptr;
    try {
        PooledList<int> list;
        list->assign(100, 7);
        memory = list->data();
        const PooledList<int> nested;
        EXPECT_TRUE(nested->empty());
        const PooledList<int> owner = std::move(list);
        EXPECT_EQ(owner->data(), memory);
        // Leaves by an exception to show that the lists go back to the pool then, too.
        throw 1;
    } catch (int) {}
    // Two are taken because either may be the one that gets the old memory.
    PooledList<int> first, second;
    EXPECT_TRUE(first->empty() && second->empty());
    EXPECT_TRUE(first->data() == memory || second->data() == memory);
}

namespace ValueTestTypes {
// Gold follows Iron as 2, and the gap before 10 leaves 7 without a name.
enum class Metal { Iron = 1, Gold, Silver = 10 };
}
REFLECT_ENUM(ValueTestTypes::Metal, Iron, Gold, Silver)

TEST_F(ValueTests, EnumNames) {
    using ValueTestTypes::Metal;
    EXPECT_EQ(EnumName(Metal::Silver), "Silver");
    EXPECT_EQ(EnumName(static_cast<Metal>(7)), "7");
    EXPECT_EQ(ParseEnum<Metal>(" Gold "), Metal::Gold);
    EXPECT_EQ(ParseEnum<Metal>("gold"), std::nullopt);
    EXPECT_EQ(ParseEnum<Metal>("gold", true), Metal::Gold);
    // A number is accepted even where no member has it, so callers that need a real member ask
    // IsEnumMember.
    EXPECT_EQ(ParseEnum<Metal>("7"), static_cast<Metal>(7));
    EXPECT_FALSE(IsEnumMember(static_cast<Metal>(7)));
    EXPECT_EQ(EnumTypeOf<Metal>().FullName(), "ValueTestTypes.Metal");
}
