/*
 * Checks small helpers for numbers, colours, texts, times, directions and translation keys,
 * without a world. Several tests run a table of inputs and results, picked at the edges where a
 * simpler formula would give another answer.
 */
#include "game/character/LookDirection.h"
#include "game/core/LocalizationHelper.h"
#include "game/util/ColorExtensions.h"
#include "game/util/FloatExtensions.h"
#include "game/util/StringExtensions.h"
#include "game/util/TimeExtensions.h"
#include "game/util/ValueComparison.h"
#include "game/util/VectorExtensions.h"
#include "tests/fixture/GameTest.h"

#include <limits>

using namespace Util::ExtensionMethods;

TEST(Extensions, RoundingGoesHalfToEvenAndNeverOverflows) {
    // Halves go to the even neighbour. 0.49999997 is listed because adding 0.5 to it as a float
    // gives exactly 1, so cutting off after that sum would yield 1 instead of 0. 3e9 doesn't fit
    // an int and stops at its limit.
    const struct {
        float Value;
        int Rounded;
    } cases[] = {{0.5f, 0}, {1.5f, 2}, {2.5f, 2}, {3.5f, 4}, {-0.5f, 0}, {-1.5f, -2}, {-2.5f, -2}, {0.49999997f, 0}, {0.5000001f, 1},
        {3e9f, 2147483647}, {-3e9f, -2147483647 - 1}, {std::numeric_limits<float>::infinity(), -2147483647 - 1},
        {std::numeric_limits<float>::quiet_NaN(), 0}};
    for (const auto& [value, rounded] : cases) EXPECT_EQ(FloatExtensions::RoundToInt(value), rounded) << value;
    EXPECT_EQ(TupleExtensions::Scale({3, 5}, 0.5f), (std::pair{2, 2}));
}

TEST(Extensions, ToleranceGrowsWithTheNumbers) {
    using namespace FloatExtensions;
    // The tolerance scales: a gap of 0.001 passes at 1000, while 0.000002 is too much at 1. At 0
    // even 1e-30 counts as different.
    EXPECT_TRUE(ApproximatelyEqual(0, -0.0f) && ApproximatelyEqual(1, 1.0000005f) && ApproximatelyEqual(1000, 1000.001f));
    EXPECT_FALSE(ApproximatelyEqual(1, 1.000002f) || ApproximatelyEqual(0, 1e-30f));
    EXPECT_FALSE(ApproximatelyGreaterThan(1.0000005f, 1));
    EXPECT_TRUE(ApproximatelyGreaterThanOrEqualTo(0.9999995f, 1));
    EXPECT_THROW(Util::ValueComparisonExtensions::Evaluate(static_cast<Util::ValueComparison>(9), 1, 2), Engine::OutOfRangeError);
}

TEST(Extensions, PlayersTextsCantEscapeTheirProtection) {
    // Taking out one tag can join the text around it into another, so one pass isn't enough: in
    // the third input the inner tag goes first, the halves close up to a closing tag, and that
    // must go too, leaving x.
    const struct {
        const char* Input;
        const char* Text;
    } cases[] = {{"hi", "hi"}, {"<b>x</NoParse>", "<b>x"}, {"</nop<noparse>arse>x", "x"}, {"</nop</noparse>arse><no</noparse>parse>", ""},
        {"<nopar<nopar<noparse>se>se>a", "a"}};
    for (const auto& [input, text] : cases)
        EXPECT_EQ(StringExtensions::NoParse(input), "<noparse>" + std::string(text) + "</noparse>") << input;
    EXPECT_EQ(StringExtensions::SplitPascalCase("HelloWorld"), "Hello World");
    EXPECT_EQ(StringExtensions::SplitPascalCase("item2HandABC"), "Item2 Hand ABC");
    EXPECT_EQ(StringExtensions::AddColorTag("x", Engine::Color{1, 0.5f, 0, 1}), "<#FF8000FF>x</color>");
}

TEST(Extensions, Countdowns) {
    // 93784 is 86400 + 2 * 3600 + 3 * 60 + 4, hence one day, 2 hours, 3 minutes and 4 seconds.
    // Leading units that are zero are left out.
    const struct {
        int Seconds;
        const char* Text;
    } cases[] = {{93784, "01:02:03:04"}, {3600, "01:00:00"}, {65, "01:05"}, {9, "9"}, {-75, "-15"}, {0, "0"}, {8640000, "100:00:00:00"}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(TimeSpanExtensions::ToColonSeparatedString(Engine::TimeSpan::FromSeconds(seconds)), text);
    // 999 nanoseconds hold 9 whole ticks of 100; the rest is cut off, not rounded up to 10.
    EXPECT_EQ(DateTimeExtensions::FromFirebaseTime(0, 999).Ticks() % 100, 9);
}

TEST(Extensions, WalkingLevelShowsTheFront) {
    using Character::LookDirection;
    EXPECT_EQ(VectorExtensions::GetLookDirection({0, 0}), LookDirection::None);
    // Standing still shows South here, where GetLookDirection says None. A slight rise of 0.1
    // still shows the front; 0.5 turns to the north.
    const struct {
        Engine::Vector2 Vector;
        LookDirection Direction;
    } cases[] = {{{0, 0}, LookDirection::South}, {{1, 0.1f}, LookDirection::SouthEast}, {{1, 0.5f}, LookDirection::NorthEast},
        {{-1, -0.19f}, LookDirection::SouthWest}};
    for (const auto& [vector, direction] : cases) EXPECT_EQ(VectorExtensions::GetMovementLookDirection(vector), direction);
}

TEST(Extensions, PluralTags) {
    using Localization::LocalizationHelper;
    // Braces inside a form don't end the tag, and a plain {0} isn't one.
    EXPECT_EQ(LocalizationHelper::FindPluralTags("{0} {0:Plural:a|{} b} and {1:plural:c|d|e}"),
        (std::vector<std::string>{"{0:Plural:a|{} b}", "{1:plural:c|d|e}"}));
    EXPECT_TRUE(LocalizationHelper::FindPluralTags("{0:plural:a|b").empty());
    EXPECT_EQ(LocalizationHelper::GetPluralFormsFromPluralText("{0:plural:one|few|many}"), 3);
    EXPECT_THROW(LocalizationHelper::GetPluralFormsForLocale("pt"), Engine::OutOfRangeError);
    std::string table, key;
    // The first slash ends the table; the later one belongs to the key.
    EXPECT_TRUE(LocalizationHelper::SplitFullKeyToTableAndKey("Dialogue/Intro/Line1", table, key));
    EXPECT_EQ(table + "|" + key, "Dialogue|Intro/Line1");
    EXPECT_FALSE(LocalizationHelper::SplitFullKeyToTableAndKey("Items/Sword", table, key));
}
