/*
 * Checks number patterns, the lookup of texts by language, and the filling of placeholders. The
 * fixture writes small tables for three languages with gaps in them and then installs them, so
 * that the tests can watch a lookup fall back. Panel and Highlight stand for the two outside
 * sources a placeholder can ask: a reflected property and a registered function.
 */
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/store/Preferences.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// Halves round away from zero, by the decimal digits as written: 1.005 gives 1.01 though the
// double lies slightly below. The sections for positive, negative and zero are chosen after
// rounding, so -0.04 with one decimal takes the zero section. With two sections, zero takes the
// first.
TEST(NumberFormats, Patterns) {
    const struct {
        double Value;
        const char* Pattern;
        const char* Text;
    } cases[] = {
        {1.25, "0.0", "1.3"},
        {-1.25, "0.0", "-1.3"},
        {1.005, "0.##", "1.01"},
        {0.4, "#.#", ".4"},
        {3, "+#;-#;0", "+3"},
        {-3, "+#;-#;0", "-3"},
        {0.2, "+#;-#;0", "0"},
        {0, "+#;-#;+0", "+0"},
        {-0.04, "+0.#;-0.#;0", "0"},
        {0.15, "+0.#;-0.#;0", "+0.2"},
        {-12.5, "+0.0;-0.0", "-12.5"},
        {0, "+0.0;-0.0", "+0.0"},
        {0.125, "P", "12.50 %"},
        {0.896, "P0", "90 %"},
        {0.5, "0%", "50%"},
        {9.996, "F2", "10.00"},
        {1234567, "0", "1234567"},
        {99.95, "0.0", "100.0"},
        {0.00004, "0.##", "0"},
        {-0.001, "0.0", "0.0"},
    };
    for (const auto& [value, pattern, text] : cases) EXPECT_EQ(FormatNumber(value, pattern), text) << value << " as " << pattern;
    EXPECT_EQ(FormatNumber(5.9999995f, "0.##"), "6");
    EXPECT_EQ(FormatNumber(2.5, "0.0", Culture::Of("de")), "2,5");
    EXPECT_EQ(ParseInt(" 12 "), 12);
    EXPECT_EQ(ParseInt("12.5"), std::nullopt);
    EXPECT_EQ(ParseBool("TRUE"), true);
    // UTF-16 units, not bytes: 1 for the a, 1 for the two bytes of ä, and 2 for the character of
    // four bytes, 4 together.
    EXPECT_EQ(Utf16Length("a\xC3\xA4\xF0\x9F\x90\xBA"), 4);
}

namespace {
class Panel : public Component {
public:
    int Tier() const { return 3; }
};
// A source answers nullopt to a selector it doesn't know.
std::optional<SmartArgument> Highlight(std::string_view selector) {
    if (selector == "hi") return SmartArgument("<b>");
    return std::nullopt;
}
}
REFLECT(Panel, Engine::Component)
    PROPERTY(Tier)
END

class LocalizationTests : public GameTest {
protected:
    LocalizationTests() {
        AddContent("texts/languages.yaml", "[en, de, pl]");
        AddContent("texts/en/Game.yaml", "Name: Name\nOnly/English: English\nWolves: \"{0} {0:plural:wolf|wolves}\"\n");
        AddContent("texts/en/Game/more.yaml", "More: More\n");
        AddContent("texts/de/Game.yaml", "Name: Der Name\nHalf: \"{0}\"\n");
        AddContent("texts/pl/Game.yaml", "Wolves: \"{0:plural:{} wilk|{} wilki|{} wilków|{} wilka}\"\n");
        Localization::Install();
    }
    void OnChanged() { ++Changes; }
    int Changes = 0;
};

TEST_F(LocalizationTests, FallsBackToEnglishAndThenToTheKey) {
    EXPECT_EQ(Localization::Get("Game", "More"), "More");
    EXPECT_TRUE(Localization::Select("de"));
    EXPECT_EQ(Localization::Get("Game", "Name"), "Der Name");
    EXPECT_EQ(Localization::Get("Game", "Only/English"), "English");
    // TryGet looks in the selected language alone, while Get goes on to English and at last
    // returns the key.
    EXPECT_EQ(Localization::TryGet("Game", "Only/English"), std::nullopt);
    EXPECT_EQ(Localization::Get("Game", "No such Key"), "No such Key");
    EXPECT_EQ(LocalizedString("Game", "Half").Get(0.5f), "0,5");
    EXPECT_FALSE(Localization::Select("xx"));
    // Installing again acts as a new start; the failed selection of "xx" has left "de" in place.
    Localization::Install();
    EXPECT_EQ(Localization::SelectedLocale().Code, "de") << "kept for the next start";
    EXPECT_EQ(Localization::SelectedLocale().GetCulture().NativeName(), "Deutsch");
    EXPECT_EQ(Localization::SelectedLocale().GetCulture().EnglishName(), "German");
}

TEST_F(LocalizationTests, PluralsFollowTheLanguage) {
    const LocalizedString wolves("Game", "Wolves");
    EXPECT_EQ(wolves.Get(1), "1 wolf");
    EXPECT_EQ(wolves.Get(0), "0 wolves");
    Localization::Select("pl");
    // The forms are for one, few, many and fractions. 3 and 22 take the second, 5 the third. The
    // same LocalizedString follows the selected language at each Get.
    EXPECT_EQ(wolves.Get(1) + wolves.Get(3) + wolves.Get(5) + wolves.Get(22), "1 wilk3 wilki5 wilków22 wilki");
}

TEST_F(LocalizationTests, PlaceholdersAskArgumentsSourcesAndProperties) {
    ClearSmartSources();
    AddSmartSource(&Highlight);
    const auto panel = Object::Create("Shop")->Add<Panel>();
    const auto format = [](const char* pattern, std::initializer_list<SmartArgument> arguments) {
        return FormatSmart(pattern, std::span(arguments.begin(), arguments.size()), Culture::Invariant());
    };
    EXPECT_EQ(format("{hi}{0}{{x}} {1:0.0}", {5.9999995f, 2}), "<b>6{x} 2.0");
    // 7 is neither 0 nor 1, so the extra option at the end is taken, and the empty braces in it
    // repeat the value.
    EXPECT_EQ(format("{0:choose(0|1):none|one|many {}}", {7}), "many 7");
    EXPECT_EQ(format("Tier {Tier} of {0}", {panel}), "Tier 3 of Shop");
    EXPECT_THROW(format("{1}", {5}), FormatError);
    EXPECT_THROW(format("{nothing}", {5}), FormatError);
    EXPECT_THROW(format("{0:plural:a|b", {5}), FormatError);
}
