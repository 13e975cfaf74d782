/*
 * Holds the ranked season in a single document, "current" in "Season", and derives from it what a
 * player's record is worth now, so that the end of a season rewrites no accounts. KeepCurrent
 * creates that document or moves it on. Records read through Users pass through Today, which
 * closes a past season in a copy, and Users::Set stores them with the number from PlaceOf.
 * CountMatch does both for the two players of a duel, and the seasonal chest pays for the rating
 * that Today has put aside as lastSeasonRating.
 */
#include "server/Season.h"

#include "server/Characters.h"
#include "server/Users.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::int64_t Minute = 60'000;

// The second one where it says something, else the first one.
Value Merged(Value first, const Value& second) {
    // Only maps are merged, key by key. A list or a number in the second one replaces the first
    // one's as a whole.
    if (!first.IsMap() || !second.IsMap()) return second;
    for (const auto& [key, value] : second.EntriesOfMap()) {
        const Value* known = first.Find(key);
        first[key] = known ? Merged(*known, value) : value;
    }
    return first;
}

Value OpenSeasonalChest(const Request& request) {
    const Value last = request.Data.Get("OpenedChests", request.CallerId);
    // The question is stored together with its rewards, so where it matches there are rewards to
    // find.
    if (IsAskedAgain(request, last)) return Value::MapOf({{"rewards", *last.Find("rewards")}});
    // The record comes through Today, so a chest from a season that has just ended is found
    // although the stored account doesn't show it yet.
    Value user = Users::Caller(request);
    if (!IsTrue(user, "hasSeasonalChestToOpen")) throw Refusal("There is no chest to open.");
    user["hasSeasonalChestToOpen"] = false;
    Users::Set(request, user);
    // The better the last season, the fuller the chest.
    const std::int64_t rating = std::clamp<std::int64_t>(IntegerOf(user, "lastSeasonRating"), 0, Season::FirstRating);
    // Rating 0 gives 1200 gold and 25 shards, 37 gives 830 and 18, and 100 gives 200 and 5. Losses
    // can raise a rating above 100; without the upper bound, 130 would make both amounts negative.
    const Value rewards = Value::MapOf({{"gold", 1200 - 10 * rating}, {"shards", 25 - rating / 5}});
    request.Data.Set("OpenedChests", request.CallerId, Value::MapOf({{"question", NumberOfQuestion(request)}, {"rewards", rewards}}));
    return Value::MapOf({{"rewards", rewards}});
}

// Counts the season the record stands in. Today sets both numbers to zero, so this is false from a
// season's end until the next duel.
bool HasFought(const Value& user) { return IntegerOf(user, "wins") + IntegerOf(user, "losses") > 0; }

// At least one minute, also where the setting is missing: KeepCurrent divides by this length.
std::int64_t LengthOf(const Value& content) { return std::max<std::int64_t>(IntegerOf(content, "seasonLengthInMinutes"), 1) * Minute; }

// With those who live in the town from its first day on.
void BeginFirst(const Request& request) {
    const Value content = request.Backend.ReadContent("season.json"), users = request.Backend.ReadContent("users.json");
    const std::int64_t number = IntegerOf(content, "currentSeason");
    // The accounts below are stored by Users::Set, which gives them their places, so GivePlaces
    // has nothing to do here later.
    request.Data.Set("Season", "current",
        Value::MapOf({{"currentSeason", number}, {"seasonEndsAt", request.Now + LengthOf(content)}, {"hasPlaces", true}}));
    const Value *list = users.Find("users"), *first = users.Find("firstCharacter");
    if (!list || !list->AsList()) return;
    for (const Value& given : *list->AsList()) {
        Value user = Users::NewRecord(TextOf(given, "uid"), TextOf(given, "displayName"), request.Now);
        // Otherwise given wins and losses would count as those of an earlier season, and Today
        // would close them at once. It stands before the loop so that a given value can replace
        // it.
        user["lastSeasonPlayed"] = number;
        for (const auto& [key, value] : given.EntriesOfMap())
            if (key != "character") user[key] = value;
        // Content names only what differs from "firstCharacter".
        if (const Value* character = given.Find("character"))
            Characters::Keep(request, TextOf(given, "uid"), Merged(first ? *first : Value(), *character));
        Users::TakeName(request, TextOf(user, "displayName"), TextOf(user, "uid"));
        Users::Set(request, user);
    }
}

// Once, in a town that is older than places are. Who has none stands among those who have yet to fight.
void GivePlaces(const Request& request, std::int64_t season) {
    // Works on the stored records as they are, not through Users::Get. Those who haven't fought
    // are left without a place.
    for (const Document& document : request.Data.Find(CloudQuery("Users"))) {
        if (!document.Data.IsMap() || !HasFought(document.Data)) continue;
        Value user = document.Data;
        user["lastSeasonPlayed"] = season;
        // PlaceOf reads lastSeasonPlayed, so that must be set first.
        user[Season::Place] = Season::PlaceOf(user);
        request.Data.Set("Users", document.Id, user);
    }
}

const Functions functions{{"openSeasonalChest", &OpenSeasonalChest}};

}

void Season::KeepCurrent(const Request& request) {
    Value season = request.Data.Get("Season", "current");
    if (season.IsNull()) return BeginFirst(request);
    if (!IsTrue(season, "hasPlaces")) {
        GivePlaces(request, IntegerOf(season, "currentSeason"));
        season["hasPlaces"] = true;
        request.Data.Set("Season", "current", season);
    }
    const std::int64_t end = IntegerOf(season, "seasonEndsAt");
    if (request.Now < end) return;
    const std::int64_t length = LengthOf(request.Backend.ReadContent("season.json"));
    season["currentSeason"] = IntegerOf(season, "currentSeason") + 1;
    // Ends stay on the grid of the first one, however late this is called. With an end at 1000, a
    // length of 100 and the time 1250, the new end is 1000 + (2 + 1) * 100 = 1300. The season's
    // number still rises by one only.
    season["seasonEndsAt"] = end + ((request.Now - end) / length + 1) * length;
    request.Data.Set("Season", "current", season);
}

std::int64_t Season::Current(const Request& request) { return IntegerOf(request.Data.Get("Season", "current"), "currentSeason"); }

// Works on its own copy and stores nothing. lastSeasonPlayed stays as it is; the zeroed wins and
// losses keep a second pass from closing the same season again.
Value Season::Today(Value user, std::int64_t season) {
    const auto end = [&](std::int64_t rating) {
        // A chest that still waits loses nothing by another season.
        const std::int64_t last = IntegerOf(user, "lastSeasonRating");
        user["lastSeasonRating"] = IsTrue(user, "hasSeasonalChestToOpen") ? std::min(rating, last) : rating;
    };
    const std::int64_t played = IntegerOf(user, "lastSeasonPlayed");
    // Someone who reached 40 in season 3 and is seen in season 5 gets lastSeasonRating 40, rating
    // 100 and a chest. The season he missed then calls end(100), but the waiting chest keeps the
    // better 40.
    if (played < season && HasFought(user)) {
        // Before the chest is marked below: otherwise the rating would be compared with one whose
        // chest has been opened long ago.
        end(IntegerOf(user, "rating"));
        user["rating"] = FirstRating;
        for (const char* key : {"wins", "losses", "winStreak"}) user[key] = 0;
        user["hasSeasonalChestToOpen"] = true;
    }
    if (played + 1 < season) end(FirstRating);  // the last one passed without him
    return user;
}

// For season 7, a rating of 90 gives -7000010, exactly 100 gives -7000000 and 105 gives 7000005. A
// 90 from season 6 gives -6000010 and so comes after all of season 7 up to 100. Who hasn't fought
// counts with season 0 and stands near 0, in the middle.
std::int64_t Season::PlaceOf(const Value& user) {
    constexpr std::int64_t BetweenSeasons = 1'000'000;
    const std::int64_t rating = IntegerOf(user, "rating"), season = HasFought(user) ? IntegerOf(user, "lastSeasonPlayed") : 0;
    return (rating - FirstRating) + (rating <= FirstRating ? -season : season) * BetweenSeasons;
}

Value Season::Settings(const Request& request) {
    Value settings = request.Backend.ReadContent("season.json");
    const Value current = request.Data.Get("Season", "current");
    // The stored values win, so "currentSeason" in the content matters only for the first season.
    for (const auto& [key, value] : current.EntriesOfMap()) settings[key] = value;
    return settings;
}

double Season::HealthFactor(const Value& settings, std::int64_t experience) {
    double factor = 0;
    const Value* steps = settings.Find("HealthByLevel");
    if (!steps || !steps->AsList()) return factor;
    // The last step that fits wins, not the highest, so the list has to rise by experience. With
    // steps at 0 and 500, an experience of 600 takes the second.
    for (const Value& step : *steps->AsList())
        if (IntegerOf(step, "experience") <= experience && step.Find("factor")) factor = step.Find("factor")->Number();
    return factor;
}

void Season::CountMatch(const Request& request, const std::string& winnerId, const std::string& loserId) {
    const std::int64_t season = Current(request);
    const auto count = [&](const std::string& id, bool hasWon) {
        // Get has already closed an earlier season, so this duel is added to fresh counts and a
        // fresh rating.
        Value user = Users::Get(request, id);
        if (user.IsNull()) return;
        const auto add = [&](const char* key, std::int64_t amount) { user[key] = IntegerOf(user, key) + amount; };
        add("matchesPlayed", 1);
        add(hasWon ? "wins" : "losses", 1);
        add(hasWon ? "totalWins" : "totalLosses", 1);
        user["winStreak"] = hasWon ? IntegerOf(user, "winStreak") + 1 : 0;
        // A win takes a point off and a loss adds one. At 0 a winner stays where he is; upwards
        // there is no bound.
        user["rating"] = std::max<std::int64_t>(IntegerOf(user, "rating") + (hasWon ? -1 : 1), 0);
        user["lastSeasonPlayed"] = season;
        Users::Set(request, user);
    };
    count(winnerId, true);
    count(loserId, false);
}

}
