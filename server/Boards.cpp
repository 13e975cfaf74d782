#include "server/Users.h"

#include <algorithm>
#include <charconv>

namespace Server {

namespace {

constexpr std::size_t LongestBoard = 100;
// Further than anybody gets. A record that nobody can beat would lead its board for ever.
constexpr std::int64_t DeepestDepth = 1000, MostReincarnations = 100'000;

enum class Best { Lowest, Highest };

// Nobody stands on a board of records with none.
Value Board(const Request& request, const char* key, Best best) {
    auto users = Users::All(request);
    if (best == Best::Highest) std::erase_if(users, [&](const Value& user) { return IntegerOf(user, key) <= 0; });
    std::stable_sort(users.begin(), users.end(), [&](const Value& a, const Value& b) {
        return best == Best::Lowest ? IntegerOf(a, key) < IntegerOf(b, key) : IntegerOf(a, key) > IntegerOf(b, key);
    });
    if (users.size() > LongestBoard) users.resize(LongestBoard);
    return Value::MapOf({{"leaderboard", Value::List(std::move(users))}, {"currentUser", Users::Caller(request)}});
}

Value Seasonal(const Request& request) { return Board(request, "rating", Best::Lowest); }
Value AllTime(const Request& request) { return Board(request, "totalWins", Best::Highest); }
Value Clans(const Request& request) { return Value::MapOf({{"leaderboard", Value::List()}, {"currentUser", Users::Caller(request)}}); }
Value ReincarnateEnemy(const Request& request) { return Board(request, "reincarnateEnemyRecord", Best::Highest); }
Value DungeonRecords(const Request& request) { return Board(request, "ClearedDepth", Best::Highest); }

Value Raise(const Request& request, const char* key, std::int64_t record, std::int64_t highest) {
    if (record < 0 || record > highest) throw Refusal("Nobody gets that far.");
    Value user = Users::Caller(request);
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
    if (error != std::errc() || end != text.data() + text.size()) throw Refusal("The record is no number.");
    return Raise(request, "reincarnateEnemyRecord", record, MostReincarnations);
}

Value UpdateDungeonRecord(const Request& request) {
    const Value record = ReadMap(request, "dungeonRecordJson", 100'000);
    request.Data.Set("DungeonRecords", request.CallerId, record);
    return Raise(request, "ClearedDepth", IntegerOf(record, "ClearedDepth"), DeepestDepth);
}

const Functions functions{{"getSeasonalLeaderboard", &Seasonal}, {"getAllTimeLeaderboard", &AllTime}, {"getClansLeaderboard", &Clans},
    {"getReincarnateEnemyLeaderboard", &ReincarnateEnemy}, {"getDungeonRecordLeaderboard", &DungeonRecords},
    {"updateReincarnateEnemyRecord", &UpdateReincarnateEnemyRecord}, {"updateDungeonRecord", &UpdateDungeonRecord}};

}

}
