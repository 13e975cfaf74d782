/*
 * Answers requests for leaderboards and takes in new records. A board is a sorted selection of
 * users plus the caller's own entry, which is sent whether or not he is among them. Records are
 * fields of the user's document: Raise writes them, Records reads them under the same key, so both
 * must use the same spelling.
 */
#include "server/Season.h"
#include "server/Users.h"

#include <charconv>

namespace Server {

namespace {

constexpr int LongestBoard = 100;
// Limits both the record's text and, through RequestWith at the end, the request that carries it.
constexpr std::size_t LongestRecord = 100'000;  // bytes
// Further than anybody gets. A record that nobody can beat would lead its board for ever.
constexpr std::int64_t DeepestDepth = 1000, MostReincarnations = 100'000;

Value Board(const Request& request, std::vector<Value> users) {
    return Value::MapOf({{"leaderboard", Value::List(std::move(users))}, {"currentUser", Users::Caller(request)}});
}
// The highest lead. Nobody stands here without any.
Value Records(const Request& request, const char* record) {
    auto users = Users::First(request, LongestBoard, record, true);
    // Sifted after the selection, so a board may be shorter than asked for: if 97 of the first 100
    // have a record above 0, 97 are sent.
    std::erase_if(users, [&](const Value& user) { return IntegerOf(user, record) <= 0; });
    return Board(request, std::move(users));
}

// Sorted the other way round than records, as the first place has the lowest number.
Value Seasonal(const Request& request) { return Board(request, Users::First(request, LongestBoard, Season::Place, false)); }
Value AllTime(const Request& request) { return Records(request, "totalWins"); }
// No list, only the caller's own entry.
Value Clans(const Request& request) { return Board(request, {}); }
Value ReincarnateEnemy(const Request& request) { return Records(request, "reincarnateEnemyRecord"); }
Value DungeonRecords(const Request& request) { return Records(request, "ClearedDepth"); }

Value Raise(const Request& request, const char* key, std::int64_t record, std::int64_t highest) {
    // Both ends are allowed: a depth of 1000 is taken, 1001 refused.
    if (record < 0 || record > highest) throw Refusal("Nobody gets that far.");
    Value user = Users::Caller(request);
    // Records only rise. With 12 stored, a 9 or another 12 writes nothing and is still answered
    // without a refusal.
    if (record > IntegerOf(user, key)) {
        user[key] = record;
        Users::Set(request, user);
    }
    return {};
}

Value UpdateReincarnateEnemyRecord(const Request& request) {
    const std::string& text = request.Text("reincarnateEnemyRecord");
    std::int64_t record = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), record);
    // The whole text must be one number: "12a" stops before its end, and a number too large for 64
    // bits sets the error. A minus sign passes here and is refused by Raise.
    if (error != std::errc() || end != text.data() + text.size()) throw Refusal("The record is no number.");
    return Raise(request, "reincarnateEnemyRecord", record, MostReincarnations);
}

Value UpdateDungeonRecord(const Request& request) {
    return Raise(request, "ClearedDepth", IntegerOf(ReadMap(request, "dungeonRecordJson", LongestRecord), "ClearedDepth"), DeepestDepth);
}

const Functions functions{{"getSeasonalLeaderboard", &Seasonal}, {"getAllTimeLeaderboard", &AllTime}, {"getClansLeaderboard", &Clans},
    {"getReincarnateEnemyLeaderboard", &ReincarnateEnemy}, {"getDungeonRecordLeaderboard", &DungeonRecords},
    {"updateReincarnateEnemyRecord", &UpdateReincarnateEnemyRecord}};
// Stands apart because its requests may be larger than those of the functions above.
const Functions ofRecords{{{"updateDungeonRecord", &UpdateDungeonRecord}}, Access::SignedIn, RequestWith(LongestRecord)};
const Indexes indexes{
    {"Users", "", Season::Place}, {"Users", "", "totalWins"}, {"Users", "", "reincarnateEnemyRecord"}, {"Users", "", "ClearedDepth"}};

}

}
