#pragma once
#include "server/Server.h"

namespace Server {

// The ranked season. A rating is better the lower it is: five points make a rank, and rank 0 is the top.
class Season {
public:
    static constexpr int FirstRating = 100;

    // Fresh data begins with the first season and its players; an ended season gives way to the next. That touches no account: each is seen as
    // it is Today, and written so when its player does something.
    static void KeepCurrent(const Request& request);
    static std::int64_t Current(const Request& request);
    // Who has fought in an earlier season begins anew, with a chest for what he reached there.
    static Value Today(Value user, std::int64_t season);
    // By this number stored accounts stand on the season's board, the lowest first. It stays true when a season ends: whoever won in an earlier
    // one then stands behind those who win in this one, and whoever lost there before those who lose, among all who have yet to fight.
    static constexpr const char* Place = "place";
    static std::int64_t PlaceOf(const Value& user);
    // The season's rules and its end, as the game reads them.
    static Value Settings(const Request& request);
    // What a duel's healths are multiplied by, by the experience of the weaker one: at first weapons are weak for the health that one has.
    // 0 leaves it to the season's own factor.
    static double HealthFactor(const Value& settings, std::int64_t experience);
    // A ranked duel is over. Without a winner nothing changes.
    static void CountMatch(const Request& request, const std::string& winnerId, const std::string& loserId);
};

}
