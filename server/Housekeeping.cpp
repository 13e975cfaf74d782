// What happens by itself. The server has no clock of its own: whoever calls it finds everything done whose time has come.
#include "server/Matches.h"
#include "server/Season.h"

namespace Server {

namespace {

constexpr std::int64_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;

// Each with the time that it carries, and how long that is of interest.
struct Passing {
    const char *Collection, *Time;
    std::int64_t Lasts;
    const char* MatchState = nullptr;
};
constexpr Passing Things[] = {{"ActiveMatches", "lastTurnAt", 10 * Minute, "COMPLETED"}, {"ActiveMatches", "lastTurnAt", Hour, "STARTED"},
    {"ActiveMatches", "lastTurnAt", Hour, "ACTIVE"}, {"Duels", "at", Day}, {"VainDuels", "at", Day},
    {"FriendlyChallenges", "timestamp", 10 * Minute}, {"Searches", "since", 10 * Minute}, {"ChatMessages", "timestamp", 30 * Day}};

const Indexes indexes{{"ActiveMatches", "matchState", "lastTurnAt"}, {"Duels", "", "at"}, {"VainDuels", "", "at"},
    {"FriendlyChallenges", "", "timestamp"}, {"Searches", "", "since"}, {"ChatMessages", "", "timestamp"}};

// Each call takes a few away, so that nobody waits for it. Once there are none, they cost nothing for a minute.
void ForgetOldThings(const Request& request) {
    constexpr int Few = 10;
    const std::int64_t last = IntegerOf(request.Data.Get("Counters", "housekeeping"), "at");
    if (request.Now >= last && request.Now - last < Minute) return;
    bool isTidy = !request.Data.ForgetDeletions(Few);
    for (const Passing& thing : Things) {
        CloudQuery oldest(thing.Collection);
        if (thing.MatchState) oldest.Equal("matchState", thing.MatchState);
        for (const Document& document : request.Data.Find(oldest.First(Few, thing.Time))) {
            if (request.Now - IntegerOf(document.Data, thing.Time) <= thing.Lasts) break;
            request.Data.Delete(thing.Collection, document.Id);
            isTidy = false;
        }
    }
    if (isTidy) request.Data.Set("Counters", "housekeeping", Value::MapOf({{"at", request.Now}}));
}

void Prepare(const Request& request) {
    Matches::Settle(request);  // in the season in which they were fought
    Season::KeepCurrent(request);
    ForgetOldThings(request);
}

const bool isPrepared = (Engine::CloudBackend::SetPreparation(&Prepare), true);

}

}
