#include "server/Matches.h"

#include "engine/object/Guid.h"
#include "server/Season.h"
#include "server/Users.h"

#include <limits>

namespace Server {

namespace {

constexpr std::int64_t Second = 1000;
// Players give up searching after five minutes; whoever is found later has left the game.
constexpr std::int64_t LongestSearch = 305 * Second;
constexpr std::int64_t TurnTime = 35 * Second;
constexpr std::int64_t KeptAfterItsEnd = 600 * Second, KeptWithoutTurns = 3600 * Second;

Value Side(const Request& request, const std::string& id, const Value& character) {
    const Value user = Users::Get(request, id);
    return Value::MapOf({{"uid", id}, {"rating", IntegerOf(user, "rating")}, {"gearScore", IntegerOf(character, "GearScore")},
        {"level", IntegerOf(character, "Level")}, {"onlineCharacterDTO", Users::WithoutPrivateFields(character)}});
}

void ForgetOldMatches(const Request& request) {
    for (const Document& match : request.Data.Find(CloudQuery("ActiveMatches"))) {
        const std::int64_t age = request.Now - IntegerOf(match.Data, "lastTurnAt");
        if (age > (TextOf(match.Data, "matchState") == "COMPLETED" ? KeptAfterItsEnd : KeptWithoutTurns))
            request.Data.Delete("ActiveMatches", match.Id);
    }
}

struct Match {
    std::string Id;
    Value Data;

    std::string PlayerA() const { return TextOf(*Data.Find("playerA"), "uid"); }
    std::string PlayerB() const { return TextOf(*Data.Find("playerB"), "uid"); }
    std::string Other(const std::string& player) const { return player == PlayerA() ? PlayerB() : PlayerA(); }
    bool IsOver() const { return TextOf(Data, "matchState") == "COMPLETED"; }
};

// The caller must take part in it.
Match Get(const Request& request) {
    const std::string& id = request.Text("matchID");
    Match match{id, request.Data.Get("ActiveMatches", id)};
    if (match.Data.IsNull() || (match.PlayerA() != request.CallerId && match.PlayerB() != request.CallerId))
        throw Refusal("There is no such match.");
    return match;
}

// Without a winner it is cancelled. Both players may come to the same end: the first word counts.
Value End(const Request& request, Match match, const std::string& winner) {
    if (match.IsOver()) return {};
    match.Data["winner"] = winner;
    match.Data["matchState"] = "COMPLETED";
    match.Data["lastTurnAt"] = request.Now;
    request.Data.Set("ActiveMatches", match.Id, match.Data);
    if (!winner.empty() && TextOf(match.Data, "matchType") == "RANKED") Season::CountMatch(request, winner, match.Other(winner));
    return {};
}

// --- what the game asks for ---

Value RequestMatch(const Request& request) {
    const Value character = ReadMap(request, "characterDataJson");
    Users::Caller(request);
    request.Data.Delete("Searches", request.CallerId);
    for (const Document& waiting : request.Data.Find(CloudQuery("Searches").OrderBy("since"))) {
        request.Data.Delete("Searches", waiting.Id);
        if (request.Now - IntegerOf(waiting.Data, "since") > LongestSearch) continue;
        Matches::Begin(request, "RANKED", waiting.Id, *waiting.Data.Find("character"), request.CallerId, character);
        return {};
    }
    request.Data.Set("Searches", request.CallerId, Value::MapOf({{"since", request.Now}, {"character", character}}));
    return {};
}

// When an opponent was found meanwhile, the match reaches the player before this answer does, and goes ahead.
Value CancelRequest(const Request& request) {
    request.Data.Delete("Searches", request.CallerId);
    return {};
}

Value TakeTurn(const Request& request) {
    Match match = Get(request);
    if (match.IsOver()) throw Refusal("The match is over.");
    if (TextOf(match.Data, "currentTurn") != request.CallerId) throw Refusal("It is not your turn.");
    match.Data["turnData"] = ReadMap(request, "turnData");
    match.Data["turnIndex"] = IntegerOf(match.Data, "turnIndex") + 1;
    match.Data["currentTurn"] = match.Other(request.CallerId);
    match.Data["matchState"] = "ACTIVE";
    match.Data["lastTurnAt"] = request.Now;
    request.Data.Set("ActiveMatches", match.Id, match.Data);
    return {};
}

Value Forfeit(const Request& request) {
    const Match match = Get(request);
    return End(request, match, match.Other(request.CallerId));
}

Value Win(const Request& request) { return End(request, Get(request), request.CallerId); }

Value Complain(const Request& request) {
    const Match match = Get(request);
    const std::string& complaint = request.Text("complaint");
    if (complaint == "HealthDesync" || complaint == "OpponentCanNotAffordAbilities" || complaint == "OpponentDoesNotHaveAbility")
        return End(request, match, "");
    if (complaint != "OpponentDidNotTakeTurn") throw Refusal("There is no such complaint.");
    const bool isLate =
        TextOf(match.Data, "currentTurn") != request.CallerId && request.Now - IntegerOf(match.Data, "lastTurnAt") >= TurnTime;
    if (!match.IsOver() && !isLate) throw Refusal("Your opponent still has time.");
    return End(request, match, request.CallerId);
}

const Functions functions{{"requestPVPMatch", &RequestMatch}, {"cancelPVPMatchRequest", &CancelRequest},
    {"takeTurnInActiveMatch", &TakeTurn}, {"forfeitActiveMatch", &Forfeit}, {"winActiveMatch", &Win},
    {"complainAboutActiveMatch", &Complain}};

}

void Matches::Begin(const Request& request, const char* type, const std::string& playerA, const Value& characterA,
    const std::string& playerB, const Value& characterB) {
    ForgetOldMatches(request);
    request.Data.Set("ActiveMatches", Engine::Guid::New().ToText(),
        Value::MapOf({{"playerA", Side(request, playerA, characterA)}, {"playerB", Side(request, playerB, characterB)},
            {"createdAt", Value::MapOf({{"_seconds", request.Now / 1000}, {"_nanoseconds", request.Now % 1000 * 1'000'000}})},
            {"createdAtUnix", request.Now}, {"lastTurnAt", request.Now}, {"turnIndex", 0},
            {"turnData", Value::MapOf({{"actions", Value::List()}})}, {"randomSeed", RandomBelow(std::numeric_limits<std::int32_t>::max())},
            {"currentTurn", RandomBelow(2) == 0 ? playerA : playerB}, {"matchType", type}, {"matchState", "STARTED"}}));
}

}
