#include "server/Matches.h"

#include "engine/object/Guid.h"
#include "server/Characters.h"
#include "server/Season.h"
#include "server/Users.h"

#include <algorithm>
#include <limits>
#include <set>

namespace Server {

namespace {

constexpr std::int64_t Second = 1000;
// Players give up searching after five minutes; whoever is found later has left the game.
constexpr std::int64_t LongestSearch = 305 * Second;
constexpr std::int64_t KeptAfterItsEnd = 600 * Second, KeptWithoutTurns = 3600 * Second;

Value Side(const Request& request, const std::string& id, const Value& character) {
    const Value user = Users::Get(request, id);
    Value seen = Characters::WithoutPrivateFields(character);
    seen["Name"] = TextOf(user, "displayName");  // nobody fights under another one's
    return Value::MapOf({{"uid", id}, {"rating", IntegerOf(user, "rating")}, {"gearScore", IntegerOf(character, "GearScore")},
        {"level", IntegerOf(character, "Level")}, {"onlineCharacterDTO", std::move(seen)}});
}

struct Match {
    std::string Id;
    Value Data;

    std::string PlayerA() const { return TextOf(Data, "playerA.uid"); }
    std::string PlayerB() const { return TextOf(Data, "playerB.uid"); }
    std::string Other(const std::string& player) const { return player == PlayerA() ? PlayerB() : PlayerA(); }
    bool IsOver() const { return TextOf(Data, "matchState") == "COMPLETED"; }
    bool IsTurnOf(const std::string& player) const { return TextOf(Data, "currentTurn") == player; }

    // How long whoever is to act may take. First he watches what the other one has done.
    std::int64_t TimeForTurn() const {
        constexpr std::int64_t ToGetReady = 60 * Second, ToChoose = 40 * Second, ToWatchAnAction = 4 * Second;
        if (IntegerOf(Data, "turnIndex") == 0) return ToGetReady;
        const Value* actions = Data.FindPath("turnData.actions");
        return ToChoose + (actions && actions->AsList() ? std::ssize(*actions->AsList()) * ToWatchAnAction : 0);
    }
};

// The caller must take part in it.
Match Get(const Request& request) {
    const std::string& id = request.Text("matchID");
    Match match{id, request.Data.Get("ActiveMatches", id)};
    if (match.Data.IsNull() || (match.PlayerA() != request.CallerId && match.PlayerB() != request.CallerId))
        throw Refusal("There is no such match.");
    return match;
}

// Without a winner it is cancelled.
Value End(const Request& request, Match match, const std::string& winner) {
    request.Data.Delete("Claims", match.Id);
    if (match.IsOver()) return {};
    match.Data["winner"] = winner;
    if (winner.empty()) match.Data["cameToNothing"] = true;
    match.Data["matchState"] = "COMPLETED";
    match.Data["lastTurnAt"] = request.Now;
    request.Data.Set("ActiveMatches", match.Id, match.Data);
    if (!winner.empty() && TextOf(match.Data, "matchType") == "RANKED") Season::CountMatch(request, winner, match.Other(winner));
    return {};
}

// --- turns ---

bool IsName(std::string_view text) {
    return !text.empty() && text.size() <= 64 && std::ranges::all_of(text, [](unsigned char c) { return c < 128 && std::isalnum(c); });
}
bool AreDigits(std::string_view text) {
    return !text.empty() && text.size() <= 9 && std::ranges::all_of(text, [](unsigned char c) { return c >= '0' && c <= '9'; });
}

// "SkipTurn", "Smite", "Consume:Consumable2" or "RegularWeaponAttack:Right:20".
bool IsAction(const Value& value) {
    if (!value.Text()) return false;
    const std::string_view action = *value.Text();
    const std::size_t first = action.find(':');
    if (first == std::string_view::npos) return IsName(action);
    const std::string_view what = action.substr(0, first), rest = action.substr(first + 1);
    if (what == "Consume") return IsName(rest);
    const std::size_t second = rest.find(':');
    return what == "RegularWeaponAttack" && second != std::string_view::npos && IsName(rest.substr(0, second)) &&
        AreDigits(rest.substr(second + 1));
}

// The other game performs what stands here.
Value ReadTurn(const Request& request) {
    constexpr std::size_t MostActions = 30;
    const Value given = ReadMap(request, "turnData", 10'000);
    const Value* actions = given.Find("actions");
    const auto* list = actions ? actions->AsList() : nullptr;
    if (!list || list->size() > MostActions || !std::ranges::all_of(*list, IsAction)) throw Refusal("The turn can't be read.");
    Value turn = Value::MapOf({{"actions", *actions}, {"timestamp", IntegerOf(given, "timestamp")}});
    for (const char* health : {"playerAHealthAtStart", "playerBHealthAtStart"}) {
        const Value* number = given.Find(health);
        if (number && (!number->Integer() || !std::in_range<std::int32_t>(*number->Integer()))) throw Refusal("The turn can't be read.");
        turn[health] = IntegerOf(given, health);
    }
    return turn;
}

Value TakeTurn(const Request& request) {
    Match match = Get(request);
    const Value turn = ReadTurn(request);
    // A game that has not heard the answer sends its turn again. By then the other one may have acted, too.
    const std::int64_t chosenAt = IntegerOf(turn, "timestamp");
    if (chosenAt != 0 && chosenAt == IntegerOf(match.Data, "turnsChosenAt." + request.CallerId)) return {};
    if (match.IsOver()) throw Refusal("The match is over.");
    if (!match.IsTurnOf(request.CallerId)) throw Refusal("It is not your turn.");
    const Value claim = request.Data.Get("Claims", match.Id);
    request.Data.Delete("Claims", match.Id);
    // One game says that the fight is over, the other one goes on: nobody can tell who is right.
    if (TextOf(claim, "says") == "won" && TextOf(claim, "by") != request.CallerId) return End(request, match, "");
    match.Data["turnData"] = turn;
    match.Data["turnsChosenAt"][request.CallerId] = chosenAt;
    match.Data["turnIndex"] = IntegerOf(match.Data, "turnIndex") + 1;
    match.Data["currentTurn"] = match.Other(request.CallerId);
    match.Data["matchState"] = "ACTIVE";
    match.Data["lastTurnAt"] = request.Now;
    request.Data.Set("ActiveMatches", match.Id, match.Data);
    return {};
}

// --- who has won ---

// The caller says that he has won, or that the other one is late. It counts once the other's time is up without a word from him.
Value Claim(const Request& request, const char* says) {
    const Match match = Get(request);
    if (match.IsOver()) return {};
    const Value other = request.Data.Get("Claims", match.Id);
    if (!other.IsNull()) {
        const bool contradicts = TextOf(other, "by") != request.CallerId && TextOf(other, "says") == "won";
        return contradicts ? End(request, match, "") : Value();
    }
    const bool isOwnTurn = match.IsTurnOf(request.CallerId);
    if (isOwnTurn && std::string_view(says) == "late") return {};  // it is he who is waited for
    // In his own turn the other one must get the time to say that he waits in vain.
    const std::int64_t time = match.TimeForTurn() * (isOwnTurn ? 2 : 1);
    request.Data.Set(
        "Claims", match.Id, Value::MapOf({{"by", request.CallerId}, {"says", says}, {"due", IntegerOf(match.Data, "lastTurnAt") + time}}));
    Matches::Settle(request);
    return {};
}

Value Forfeit(const Request& request) {
    Match match = Get(request);
    if (IntegerOf(match.Data, "turnIndex") < 2) match.Data["cameToNothing"] = true;  // before both had acted
    return End(request, match, match.Other(request.CallerId));
}

Value Win(const Request& request) { return Claim(request, "won"); }

Value Complain(const Request& request) {
    const Match match = Get(request);
    const std::string& complaint = request.Text("complaint");
    if (complaint == "HealthDesync") return End(request, match, "");
    if (complaint == "OpponentDidNotTakeTurn") return Claim(request, "late");
    if (complaint != "OpponentCanNotAffordAbilities" && complaint != "OpponentDoesNotHaveAbility")
        throw Refusal("There is no such complaint.");
    // Both games skip such a turn. Who often hears this plays with a game of his own making.
    const std::string accused = match.Other(request.CallerId);
    Value record = request.Data.Get("Complaints", accused);
    record[complaint] = IntegerOf(record, complaint) + 1;
    record["lastMatch"] = match.Id;
    request.Data.Set("Complaints", accused, record);
    return {};
}

// --- the search ---

// Those with whom his last duels came to nothing. They don't meet again at once: whoever ends each duel as it begins is always the next one
// who waits, and would keep all others from each other.
std::set<std::string> MetInVain(const Request& request) {
    constexpr std::int64_t Pause = 300 * Second;
    std::set<std::string> others;
    for (const char* side : {"playerA.uid", "playerB.uid"})
        for (Document& document : request.Data.Find(CloudQuery("ActiveMatches").Equal(side, request.CallerId))) {
            const Match match{document.Id, std::move(document.Data)};
            if (IsTrue(match.Data, "cameToNothing") && request.Now - IntegerOf(match.Data, "lastTurnAt") < Pause)
                others.insert(match.Other(request.CallerId));
        }
    return others;
}

Value RequestMatch(const Request& request) {
    const Value character = Characters::Read(request);
    Users::Caller(request);
    request.Data.Delete("Searches", request.CallerId);
    const std::set<std::string> metInVain = MetInVain(request);
    for (const Document& waiting : request.Data.Find(CloudQuery("Searches").OrderBy("since"))) {
        const Value* other = waiting.Data.Find("character");
        const std::int64_t age = request.Now - IntegerOf(waiting.Data, "since");
        if (!other || !Characters::IsReadable(*other) || age > LongestSearch || age < 0) {
            request.Data.Delete("Searches", waiting.Id);
            continue;
        }
        if (metInVain.contains(waiting.Id) || !Matches::CanMeet(*other, character)) continue;
        request.Data.Delete("Searches", waiting.Id);
        Matches::Begin(request, "RANKED", waiting.Id, *other, request.CallerId, character);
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

const Functions functions{{"requestPVPMatch", &RequestMatch}, {"cancelPVPMatchRequest", &CancelRequest},
    {"takeTurnInActiveMatch", &TakeTurn}, {"forfeitActiveMatch", &Forfeit}, {"winActiveMatch", &Win},
    {"complainAboutActiveMatch", &Complain}};
const Queries queries{{"ActiveMatches", "playerA.uid", "createdAtUnix"}, {"ActiveMatches", "playerB.uid", "createdAtUnix"}};
const Indexes indexes{{"ActiveMatches", "playerA.uid"}, {"ActiveMatches", "playerB.uid"}};

}

bool Matches::CanMeet(const Value& characterA, const Value& characterB) {
    return TextOf(characterA, "Version") == TextOf(characterB, "Version");
}

void Matches::Settle(const Request& request) {
    for (const Document& claim : request.Data.Find(CloudQuery("Claims"))) {
        if (request.Now < IntegerOf(claim.Data, "due")) continue;
        const Match match{claim.Id, request.Data.Get("ActiveMatches", claim.Id)};
        if (match.Data.IsNull()) request.Data.Delete("Claims", claim.Id);
        else End(request, match, TextOf(claim.Data, "by"));
    }
}

void Matches::ForgetOld(const Request& request) {
    for (const Document& match : request.Data.Find(CloudQuery("ActiveMatches"))) {
        const std::int64_t age = request.Now - IntegerOf(match.Data, "lastTurnAt");
        if (age > (TextOf(match.Data, "matchState") == "COMPLETED" ? KeptAfterItsEnd : KeptWithoutTurns))
            request.Data.Delete("ActiveMatches", match.Id);
    }
}

void Matches::Begin(const Request& request, const char* type, const std::string& playerA, const Value& characterA,
    const std::string& playerB, const Value& characterB) {
    // Games fight by the level that follows from it, whatever level somebody claims.
    const std::int64_t experience = std::min(IntegerOf(characterA, "Experience"), IntegerOf(characterB, "Experience"));
    request.Data.Set("ActiveMatches", Engine::Guid::New().ToText(),
        Value::MapOf({{"playerA", Side(request, playerA, characterA)}, {"playerB", Side(request, playerB, characterB)},
            {"createdAt", Value::MapOf({{"_seconds", request.Now / 1000}, {"_nanoseconds", request.Now % 1000 * 1'000'000}})},
            {"createdAtUnix", request.Now}, {"lastTurnAt", request.Now}, {"turnIndex", 0},
            {"turnData", Value::MapOf({{"actions", Value::List()}})}, {"randomSeed", RandomBelow(std::numeric_limits<std::int32_t>::max())},
            {"currentTurn", RandomBelow(2) == 0 ? playerA : playerB}, {"matchType", type}, {"matchState", "STARTED"},
            {"maridHPBuff", Season::HealthFactor(request.Backend.ReadContent("season.json"), experience)}}));
}

}
