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
};
constexpr Passing Things[] = {
    {"FriendlyChallenges", "timestamp", 10 * Minute}, {"Searches", "since", 10 * Minute}, {"ChatMessages", "timestamp", 30 * Day}};

// Once an hour, so that old things cost nobody anything in between.
void ForgetOldThings(const Request& request) {
    const std::int64_t last = IntegerOf(request.Data.Get("Counters", "housekeeping"), "at");
    if (request.Now >= last && request.Now - last < Hour) return;
    request.Data.Set("Counters", "housekeeping", Value::MapOf({{"at", request.Now}}));
    Matches::ForgetOld(request);
    for (const Passing& thing : Things)
        for (const Document& document : request.Data.Find(CloudQuery(thing.Collection)))
            if (request.Now - IntegerOf(document.Data, thing.Time) > thing.Lasts) request.Data.Delete(thing.Collection, document.Id);
}

void Prepare(const Request& request) {
    Matches::Settle(request);  // in the season in which they were fought
    Season::KeepCurrent(request);
    ForgetOldThings(request);
}

const bool isPrepared = (Engine::CloudBackend::SetPreparation(&Prepare), true);

}

}
