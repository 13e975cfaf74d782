// What the game asks for before anybody has signed in, and presents for those who know a word.
#include "engine/object/DateTime.h"
#include "engine/object/Guid.h"
#include "server/Season.h"
#include "server/Users.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

namespace Server {

namespace {

// Versions are dotted numbers; missing ones count as 0.
bool IsOlder(const std::string& version, const std::string& than) {
    // Compares part by part as numbers, so 1.9 is older than 1.10, though not as text.
    std::istringstream a(version), b(than);
    std::string left, right;
    while (true) {
        const bool hasLeft = static_cast<bool>(std::getline(a, left, '.')), hasRight = static_cast<bool>(std::getline(b, right, '.'));
        // Both ended without a difference, so neither is older: 1.2 and 1.2.0 meet here, after 0
        // was compared with 0.
        if (!hasLeft && !hasRight) return false;
        const long mine = hasLeft ? std::strtol(left.c_str(), nullptr, 10) : 0;
        const long other = hasRight ? std::strtol(right.c_str(), nullptr, 10) : 0;
        // The first difference decides, and later parts no longer count: 1.3.9 is older than 2.0.
        if (mine != other) return mine < other;
    }
}

// Dates are written as people write them, and sent as seconds.
Value::List News(const Request& request) {
    Value::List news;
    const Value content = request.Backend.ReadContent("news.json");
    const Value* items = content.Find("news");
    // Content without a list of news gives an empty list, not a refusal.
    if (!items || !items->AsList()) return news;
    // Each item is a copy, as its date is replaced below.
    for (Value item : *items->AsList()) {
        const auto date = Engine::DateTime::ParseIso(TextOf(item, "date"));
        // One unreadable date costs only its own item; the others are still sent.
        if (!date) continue;
        const std::int64_t ticks = (*date - Engine::DateTime::FromUnixMilliseconds(0)).Ticks;
        // A tick is 100 nanoseconds. One and a half seconds after the start of 1970 are 15,000,000
        // ticks: 1 second, and a rest of 5,000,000 ticks that becomes 500,000,000 nanoseconds.
        item["date"] = Value::MapOf(
            {{"_seconds", ticks / Engine::TimeSpan::TicksPerSecond}, {"_nanoseconds", ticks % Engine::TimeSpan::TicksPerSecond * 100}});
        news.push_back(std::move(item));
    }
    return news;
}

Value GetClientBootstrapData(const Request& request) {
    const std::string& version = request.Text("clientVersion");
    const Value versions = request.Backend.ReadContent("versions.json");
    // The two answers are independent. With 1.4 as the oldest supported and 1.6 as the newest, a
    // game of 1.5 is supported and should update, one of 1.3 is no longer supported, and one of
    // 1.6 needs nothing.
    return Value::MapOf(
        {{"versionStatus",
             Value::MapOf({{"isSupported", !IsOlder(version, TextOf(versions, "oldestSupported"))},
                 {"shouldUpdate", IsOlder(version, TextOf(versions, "newest"))}, {"message", TextOf(versions, "message")}})},
            {"pvpSettings", Season::Settings(request)}, {"events", request.Backend.ReadContent("events.json")},
            {"devNews", News(request)}});
}

Value GetServerTime(const Request& request) { return Value::MapOf({{"timestamp", request.Now}}); }

Value TrackDungeonEntered(const Request& request) {
    Value count = request.Data.Get("Counters", "dungeonsEntered");
    count["count"] = IntegerOf(count, "count") + 1;
    request.Data.Set("Counters", "dungeonsEntered", count);
    return {};
}

Value RedeemCode(const Request& request) {
    constexpr double MostPerMinute = 60;  // from one address: the town believes that there is such a character, and remembers it
    std::string code = request.Text("code");
    // Typed codes are forgiven spaces and small letters: " ab 12" becomes "AB12". The keys in
    // codes.json must therefore be written in capitals and without spaces, or nobody can redeem
    // them.
    std::erase_if(code, [](unsigned char c) { return std::isspace(c); });
    std::transform(code.begin(), code.end(), code.begin(), [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
    const Value codes = request.Backend.ReadContent("codes.json");
    const Value* present = codes.Find(code);
    if (!present) throw Refusal("There is no such code.");
    // Whoever may use the code once: the account, or, for a code per character, the account and
    // the character together. Any other value of "oncePer" counts per account.
    std::string owner = request.CallerId;
    if (TextOf(*present, "oncePer") == "character") {
        const auto character = Engine::Guid::Parse(TextOf(request.Payload, "characterGuid"));
        if (character.IsEmpty()) throw Refusal("This code is for a character. Load one first.");
        // Written anew from the parsed GUID, so that different spellings of one character lead to
        // the same place.
        owner += "/" + character.ToText();
    }
    const std::string place = code + "/" + owner;
    const Value use = request.Data.Get("UsedCodes", place);
    // A game that lost the answer may ask the same question again and gets the present again. The
    // number stored with the use tells such a repetition from a second attempt.
    if (!use.IsNull() && !IsAskedAgain(request, use)) throw Refusal("You have used this code already.");
    if (use.IsNull()) {
        // Only a first use counts towards the limit, and it is checked before the use is stored:
        // whoever is told to wait still has his code.
        if (!request.IsAllowedToAddress("redeem", MostPerMinute)) throw Refusal("Many are using codes now. Wait a moment.");
        request.Data.Set("UsedCodes", place, Value::MapOf({{"at", request.Now}, {"question", NumberOfQuestion(request)}}));
    }
    // What the code's entry leaves out is sent as 0, so the answer has all three fields.
    const auto field = [&](const char* key) {
        const Value* value = present->Find(key);
        return value ? *value : Value(0);
    };
    return Value::MapOf(
        {{"rewardData", Value::MapOf({{"redeem", field("redeem")}, {"data1", field("data1")}, {"data2", field("data2")}})}});
}

// These need no caller. Redeeming is kept out of this table, because it stores each use under
// CallerId.
const Functions forEverybody{
    {{"getClientBootstrapData", &GetClientBootstrapData}, {"getServerTime", &GetServerTime}, {"trackDungeonEntered", &TrackDungeonEntered}},
    Access::Everybody};
const Functions functions{{"redeemCodeForPlayer", &RedeemCode}};

}

}
