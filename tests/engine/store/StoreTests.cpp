#include "engine/object/Reflect.h"
#include "engine/store/Encryption.h"
#include "engine/store/Files.h"
#include "engine/store/FolderLock.h"
#include "engine/store/Json.h"
#include "engine/store/Preferences.h"
#include "engine/store/Value.h"
#include "tests/fixture/GameTest.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

namespace StoreTestTypes {
enum class Metal { Iron = 1, Gold };
struct Coin {
    Metal Kind = Metal::Iron;
    float Weight = 0.1f;
};
struct Purse {
    std::string Owner = "nobody";
    std::int64_t Count = 0;
    bool IsOpen = false;
    double Age = 1;
    std::vector<int> Numbers{7};
    std::array<int, 3> Three{1, 2, 3};
    Shared<std::vector<Coin>> Coins;
    OrderedMap<Metal, int> Stock;
    std::optional<DateTime> Opened;
    Vector2 Place;
    Color Tint;
    Shared<Coin> Best;
    std::optional<int> Tip;
};
}
using namespace StoreTestTypes;
REFLECT_ENUM(StoreTestTypes::Metal, Iron, Gold)
REFLECT(StoreTestTypes::Coin)
    FIELD(Kind)
    FIELD(Weight)
END
REFLECT(StoreTestTypes::Purse)
    FIELD(Owner)
    FIELD(Count)
    FIELD(IsOpen)
    FIELD(Age)
    FIELD(Numbers)
    FIELD(Three)
    FIELD(Coins)
    FIELD(Stock)
    FIELD(Opened)
    FIELD(Place)
    FIELD(Tint)
    FIELD(Best)
    FIELD(Tip)
END

class StoreTests : public GameTest {};

TEST_F(StoreTests, JsonKeepsEverythingInItsForm) {
    Purse purse;
    purse.Owner = "Mi\"l\n";
    purse.Count = 9007199254740993;
    purse.Coins = MakeShared<std::vector<Coin>>(std::vector<Coin>{{Metal::Gold, 1}});
    purse.Stock[Metal::Gold] = 2;
    purse.Stock[static_cast<Metal>(9)] = 3;
    purse.Opened = DateTime(2024, 1, 2, 3, 4, 5, DateTime::Kind::Utc);
    purse.Best = MakeShared<Coin>();
    const std::string text = WriteJson(purse);
    EXPECT_EQ(text,
        R"({"Owner":"Mi\"l\n","Count":9007199254740993,"IsOpen":false,"Age":1.0,"Numbers":[7],"Three":[1,2,3],)"
        R"("Coins":[{"Kind":2,"Weight":1.0}],"Stock":{"Gold":2,"9":3},"Opened":"2024-01-02T03:04:05Z","Place":{"x":0.0,"y":0.0},)"
        R"("Tint":{"r":1.0,"g":1.0,"b":1.0,"a":1.0},"Best":{"Kind":1,"Weight":0.1},"Tip":null})");
    Purse read;
    read.Numbers.clear();
    ReadJson(text, read);
    EXPECT_EQ(WriteJson(read), text);
}

TEST_F(StoreTests, JsonFillsWhatIsThere) {
    Purse purse;
    JsonReport report;
    ReadJson(
        R"({"owner":"A","Numbers":[8],"Three":[9],"unknown":{"deep":[1,{"x":2}]},"Stock":{"Gold":1,"Tin":5},"Coins":[{"Kind":"Gold"},{}],"Place":{"y":2.5},"Tip":4})",
        purse, &report);
    EXPECT_EQ(purse.Owner, "A");
    EXPECT_EQ(purse.Numbers, (std::vector{7, 8})) << "lists are added to";
    EXPECT_EQ(purse.Three, (std::array{9, 0, 0})) << "arrays are replaced";
    EXPECT_EQ(purse.Stock.Count(), 1u);
    EXPECT_EQ(report.SkippedKeys, (std::vector<std::string>{"Stock.Tin"}));
    EXPECT_EQ((*purse.Coins)[0].Kind, Metal::Gold);
    EXPECT_EQ(purse.Coins->size(), 2u);
    EXPECT_EQ(purse.Place, (Vector2{0, 2.5f}));
    EXPECT_EQ(purse.Tip, 4);
    ReadJson(R"({"Count":"9007199254740993","Age":"-Infinity"})", purse);
    EXPECT_EQ(purse.Count, 9007199254740993);
    EXPECT_EQ(purse.Age, -std::numeric_limits<double>::infinity());
    ReadJson(R"({"Numbers":null,"Coins":null,"Owner":null,"Count":null,"Best":null})", purse);
    EXPECT_TRUE(purse.Numbers.empty() && !purse.Coins && purse.Owner.empty());
    const struct {
        const char* Text;
        const char* Error;
    } wrong[] = {{R"({"Coins":[{},{"Kind":"Tin"}]})", "Coins[1].Kind"}, {R"({"Numbers":[99999999999]})", "Numbers"},
        {R"({"Count":"x"})", "Count"}, {R"({"Count":"NaN"})", "Count"}, {R"({"Place":5})", "Place"}, {"[1]", "StoreTestTypes.Purse"},
        {R"({"Owner":)", "wrong at"}};
    for (const auto& [text, error] : wrong) {
        try {
            ReadJson(text, purse);
            ADD_FAILURE() << text;
        } catch (const FormatError& caught) {
            EXPECT_NE(std::string(caught.what()).find(error), std::string::npos) << caught.what();
        }
    }
    EXPECT_THROW(Value::FromJson(std::string(5000, '[')), FormatError);
}

// A name may come from the clipboard, and whatever it holds, the save must open again.
TEST_F(StoreTests, BrokenCharactersNeverMakeTextUnreadable) {
    const struct {
        const char *Text, *Read;
    } cases[] = {{"Mil\xC3\xA4na \xF0\x9F\x90\xBA", "Mil\xC3\xA4na \xF0\x9F\x90\xBA"}, {"a\xC3", "a\uFFFD"},
        {"\xFF"
         "b",
            "\uFFFD"
            "b"},
        {"\xC3\"", "\uFFFD\""}};
    for (const auto& [text, read] : cases) EXPECT_EQ(*Value::FromJson(Value(text).ToJson()).Text(), read);
}

TEST_F(StoreTests, CloudValuesKeepIntegersAndDoublesApart) {
    const char* text = R"({"a":1,"b":1.0,"c":[null,true,"x"],"d":{"e":-2}})";
    const Value value = Value::FromJson(text);
    EXPECT_TRUE(value.Find("a")->Integer() && value.Find("b")->Double());
    EXPECT_EQ(*value.FindPath("d.e")->Integer(), -2);
    EXPECT_EQ(value.ToJson(), text);
    EXPECT_EQ(Value(0.1f).ToJson(), "0.1");
    EXPECT_EQ(Value::FromJson(R"({"a":1,"b":2,"a":3})").ToJson(), R"({"a":3,"b":2})") << "the last one counts";
}

// Keys of 16 letters and signs to which std::hash gives the same number: the second half of each is computed back from its first.
static std::vector<std::string> KeysOfOneHash(std::size_t count) {
    constexpr std::uint64_t Factor = 0xc6a4a7935bd1e995, Begin = 0xc70f6907 ^ 16 * Factor, AnyHash = 1;
    std::uint64_t inverse = Factor;
    for (int i = 0; i < 5; ++i) inverse *= 2 - Factor * inverse;
    const auto mix = [](std::uint64_t word) { return word ^ word >> 47; };
    std::vector<std::string> keys;
    for (std::uint64_t i = 0; keys.size() < count; ++i) {
        std::uint64_t halves[2] = {};
        for (int digit = 0; digit < 8; ++digit) halves[0] = halves[0] << 8 | 0x40 | (i >> 4 * digit & 0xf);
        const std::uint64_t between = (Begin ^ mix(halves[0] * Factor) * Factor) * Factor;
        halves[1] = mix((between ^ AnyHash * inverse) * inverse) * inverse;
        if ((halves[1] & 0x8080808080808080) == 0) keys.emplace_back(reinterpret_cast<const char*>(halves), sizeof halves);
    }
    return keys;
}

TEST_F(StoreTests, NoChoiceOfKeysMakesAMapSlowToRead) {
    const auto timeToRead = [](const std::vector<std::string>& keys) {
        std::vector<Value::Entry> entries;
        for (const std::string& key : keys) entries.emplace_back(key, 1);
        const std::string text = Value::MapOf(std::move(entries)).ToJson();
        const auto begin = std::chrono::steady_clock::now();
        const Value map = Value::FromJson(text);
        const auto time = std::chrono::steady_clock::now() - begin;
        EXPECT_EQ(map.EntriesOfMap().size(), keys.size());
        return time;
    };
    constexpr std::size_t Many = 20'000;
    const std::vector<std::string> chosen = KeysOfOneHash(Many);
    ASSERT_EQ(std::hash<std::string>()(chosen.front()), std::hash<std::string>()(chosen.back())) << "this library has another hash";
    std::vector<std::string> usual;
    for (std::size_t i = 0; i < Many; ++i) usual.push_back("a key with number " + std::to_string(i));
    EXPECT_LT(timeToRead(chosen), 20 * timeToRead(usual));
}

TEST_F(StoreTests, EncryptionRefusesWhatItDidNotMake) {
    const std::string key = "0123456789abcdef", vector = "fedcba9876543210";
    for (const std::string& plain : {std::string(), std::string("a"), std::string(16, 'x'), std::string(1000, '\0')})
        EXPECT_EQ(Decrypt(FromBase64(ToBase64(Encrypt(plain, key, vector))), key, vector), plain);
    EXPECT_THROW(Decrypt("short", key, vector), CryptographicError);
    EXPECT_THROW(Encrypt("a", "short", vector), CryptographicError);
    for (const char* text : {"abc", "ab=c", "a===", "ab\nc", "abcd=", "===="}) EXPECT_THROW(FromBase64(text), FormatError) << text;
    EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    const std::string hash = HashPassword("secret");
    EXPECT_TRUE(IsPassword("secret", hash));
    EXPECT_FALSE(IsPassword("Secret", hash));
}

TEST_F(StoreTests, ADataFolderServesOneGameAtATime) {
    {
        const FolderLock first(DataFolder.string());
        EXPECT_THROW(FolderLock second(DataFolder.string()), FileError);
    }
    const FolderLock next(DataFolder.string());
}

TEST_F(StoreTests, PreferencesKeepTheirTypes) {
    Preferences::SetInt("i", 5);
    Preferences::SetFloat("f", 0.1f);
    Preferences::SetText("t", "5");
    EXPECT_EQ(Preferences::GetInt("t", 9), 0) << "another type reads 0, not the default";
    EXPECT_EQ(Preferences::GetText("i", "x"), "");
    EXPECT_EQ(Preferences::GetInt("none", 9), 9);
    Preferences::Flush();
    Preferences::SetInt("i", 6);
    Preferences::Install();
    EXPECT_EQ(Preferences::GetInt("i"), 5);
    EXPECT_EQ(Preferences::GetFloat("f"), 0.1f);
    Files::Write("preferences.json", "{damaged");
    ExpectError("reading the preferences");
    Preferences::Install();
    EXPECT_FALSE(Preferences::Has("i"));
}

// A player's battery can die at any moment.
TEST_F(StoreTests, ASafeWriteSurvivesAKillAtAnyMoment) {
    Files::WriteSafely("state", std::string(200'000, 'a'));
    for (int round = 0; round < 25; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (char c = 'a';; c = c == 'z' ? 'a' : static_cast<char>(c + 1)) Files::WriteSafely("state", std::string(200'000, c));
        }
        usleep(static_cast<useconds_t>(500 + round * 397));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string state = Files::ReadAll("state");
        ASSERT_EQ(state.size(), 200'000u);
        ASSERT_EQ(state.find_first_not_of(state[0]), std::string::npos);
    }
}
