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
constexpr std::size_t LongestTurn = 10'000;  // bytes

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

// --- a player's duels ---

// What each collection keeps of them is {"at": ..., "duels": [...]}, the first one first.
Value::List DuelsIn(const Request& request, const char* collection, const std::string& player) {
    const Value stored = request.Data.Get(collection, player);
    const Value* duels = stored.Find("duels");
    return duels && duels->AsList() ? *duels->AsList() : Value::List();
}

void KeepIn(const Request& request, const char* collection, const std::string& player, Value::List duels) {
    request.Data.Set(collection, player, Value::MapOf({{"at", request.Now}, {"duels", std::move(duels)}}));
}

// "Duels" holds those that are stored, {"id": ..., "isOver": ...}: nobody has to read two whole characters to know that.
void NoteEnd(const Request& request, const Match& match) {
    for (const std::string& player : {match.PlayerA(), match.PlayerB()}) {
        Value::List duels = DuelsIn(request, "Duels", player);
        const auto duel = std::ranges::find_if(duels, [&](const Value& each) { return TextOf(each, "id") == match.Id; });
        if (duel == duels.end()) continue;
        (*duel)["isOver"] = true;
        KeepIn(request, "Duels", player, std::move(duels));
    }
}

// Those of a player's last day that came to nothing: {"with": the other one, "at": ..., "isRankedWithoutWinner": ...}.
Value::List VainDuels(const Request& request, const std::string& player) {
    constexpr std::int64_t Day = 86'400 * Second;
    Value::List duels = DuelsIn(request, "VainDuels", player);
    std::erase_if(duels, [&](const Value& duel) { return request.Now - IntegerOf(duel, "at") >= Day; });
    return duels;
}

void KeepAsVain(const Request& request, const Match& match, bool isRankedWithoutWinner) {
    constexpr std::size_t Most = 200;
    for (const std::string& player : {match.PlayerA(), match.PlayerB()}) {
        Value::List duels = VainDuels(request, player);
        if (duels.size() >= Most) duels.erase(duels.begin());
        duels.push_back(
            Value::MapOf({{"with", match.Other(player)}, {"at", request.Now}, {"isRankedWithoutWinner", isRankedWithoutWinner}}));
        KeepIn(request, "VainDuels", player, std::move(duels));
    }
}

// How much of his health a player has lost, from 0 to 1, by the last figures that both games have accepted.
double PartLost(const Match& match, const char* health) {
    const auto full = static_cast<double>(IntegerOf(match.Data, std::string("firstHealths.") + health));
    return full > 0 ? 1 - static_cast<double>(IntegerOf(match.Data, std::string("acceptedHealths.") + health)) / full : 0;
}

// Any game may say that the two have parted, and then nobody has won. So that nobody calls off whatever he is about to lose, from the third such duel
// of a day on it is lost by whoever was behind: he had lost more than half of his health, and more of it than the other one of his. Whose game said
// it doesn't matter, since an honest one does when it is lied to. A few villains can't make a loser of anybody: they must beat him first.
std::string WinnerByFigures(const Request& request, const Match& match) {
    constexpr int Free = 2;  // in a day
    const double lostByA = PartLost(match, "playerAHealthAtStart"), lostByB = PartLost(match, "playerBHealthAtStart");
    if (lostByA == lostByB || std::max(lostByA, lostByB) <= 0.5) return "";
    const std::string loser = lostByA > lostByB ? match.PlayerA() : match.PlayerB();
    const auto isCounted = [](const Value& duel) { return IsTrue(duel, "isRankedWithoutWinner"); };
    return std::ranges::count_if(VainDuels(request, loser), isCounted) > Free ? match.Other(loser) : "";
}

// --- the end ---

// Without a winner it is cancelled.
Value End(const Request& request, Match match, std::string winner) {
    request.Data.Delete("Claims", match.Id);
    if (match.IsOver()) return {};
    const bool isRanked = TextOf(match.Data, "matchType") == "RANKED";
    if (winner.empty()) {
        KeepAsVain(request, match, isRanked);
        if (isRanked) winner = WinnerByFigures(request, match);
    }
    match.Data["winner"] = winner;
    match.Data["matchState"] = "COMPLETED";
    match.Data["lastTurnAt"] = request.Now;
    request.Data.Set("ActiveMatches", match.Id, match.Data);
    NoteEnd(request, match);
    if (!winner.empty() && isRanked) Season::CountMatch(request, winner, match.Other(winner));
    return {};
}

Value GiveUp(const Request& request, const Match& match, const std::string& player) {
    if (!match.IsOver() && IntegerOf(match.Data, "turnIndex") < 2) KeepAsVain(request, match, false);  // before both had acted
    return End(request, match, match.Other(player));
}

// Three at most, so that nobody fills the town with them. An honest game plays one at a time, but a dead line may leave one open. Only who has
// three open ones has given up the first of them; it stays until his next one, since the other player must hear of it.
void NoteBegin(const Request& request, const std::string& player, const std::string& id) {
    constexpr std::size_t Most = 3;
    const auto isOver = [](const Value& duel) { return IsTrue(duel, "isOver"); };
    Value::List duels = DuelsIn(request, "Duels", player);
    while (duels.size() >= Most) {
        const auto over = std::ranges::find_if(duels, isOver);
        if (over == duels.end()) break;
        request.Data.Delete("ActiveMatches", TextOf(*over, "id"));
        duels.erase(over);
    }
    Match givenUp;
    if (duels.size() >= Most) {
        givenUp.Id = TextOf(duels.front(), "id");
        givenUp.Data = request.Data.Get("ActiveMatches", givenUp.Id);
        if (givenUp.Data.IsNull()) duels.erase(duels.begin());  // it was forgotten long ago
    }
    duels.push_back(Value::MapOf({{"id", id}, {"isOver", false}}));
    KeepIn(request, "Duels", player, std::move(duels));
    if (!givenUp.Data.IsNull()) GiveUp(request, givenUp, player);
}

// --- turns ---

// What it says only the games know, and both judge it.
bool IsAction(const Value& value) {
    constexpr std::size_t Longest = 100;
    const auto isSign = [](unsigned char c) { return c < 128 && (std::isalnum(c) || c == ':'); };
    return value.Text() && !value.Text()->empty() && value.Text()->size() <= Longest && std::ranges::all_of(*value.Text(), isSign);
}

// The other game performs what stands here.
Value ReadTurn(const Request& request) {
    constexpr std::size_t MostActions = 30;
    const Value given = ReadMap(request, "turnData", LongestTurn);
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

Value Healths(const Value& turn) {
    return Value::MapOf({{"playerAHealthAtStart", IntegerOf(turn, "playerAHealthAtStart")},
        {"playerBHealthAtStart", IntegerOf(turn, "playerBHealthAtStart")}});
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
    // Whoever answers a turn has accepted its figures. Before that they may be a lie.
    const std::int64_t turnIndex = IntegerOf(match.Data, "turnIndex");
    if (turnIndex >= 1) {
        const Value healths = Healths(match.Data["turnData"]);
        match.Data["acceptedHealths"] = healths;
        if (turnIndex == 1) match.Data["firstHealths"] = healths;
    }
    match.Data["turnData"] = turn;
    match.Data["turnsChosenAt"][request.CallerId] = chosenAt;
    match.Data["turnIndex"] = turnIndex + 1;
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

Value Forfeit(const Request& request) { return GiveUp(request, Get(request), request.CallerId); }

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
    for (const Value& duel : VainDuels(request, request.CallerId))
        if (request.Now - IntegerOf(duel, "at") < Pause) others.insert(TextOf(duel, "with"));
    return others;
}

// Begins a duel with whoever has waited longest. False when there is nobody for him. Only then are their characters read.
bool MeetSomebody(const Request& request, const std::string& version, const std::set<std::string>& avoided) {
    constexpr std::int64_t LongestSilence = 20 * Second;  // a game that waits asks every five seconds
    for (const Document& waiting : request.Data.Find(CloudQuery("Searches").Equal("version", version).OrderBy("since"))) {
        const std::int64_t silence = request.Now - IntegerOf(waiting.Data, "askedAt");
        const bool isThere = silence >= 0 && silence <= LongestSilence;
        if (waiting.Id == request.CallerId || !isThere || avoided.contains(waiting.Id)) continue;
        const Value own = Characters::Get(request, request.CallerId);
        if (own.IsNull() || TextOf(own, "Version") != version) return false;
        request.Data.Delete("Searches", waiting.Id);
        const Value other = Characters::Get(request, waiting.Id);
        if (other.IsNull() || !Matches::CanMeet(other, own)) continue;
        request.Data.Delete("Searches", request.CallerId);
        Matches::Begin(request, "RANKED", waiting.Id, other, request.CallerId, own);
        return true;
    }
    return false;
}

// Both fight with the characters that they last played.
Value RequestMatch(const Request& request) {
    const Value character = Characters::Read(request);
    Users::Caller(request);
    Characters::Keep(request, request.CallerId, character);
    const std::string version = TextOf(character, "Version");
    if (!MeetSomebody(request, version, MetInVain(request)))
        request.Data.Set(
            "Searches", request.CallerId, Value::MapOf({{"since", request.Now}, {"askedAt", request.Now}, {"version", version}}));
    return {};
}

// When an opponent was found meanwhile, the match reaches the player before this answer does, and goes ahead.
Value CancelRequest(const Request& request) {
    request.Data.Delete("Searches", request.CallerId);
    return {};
}

const Functions ofCharacters{{{"requestPVPMatch", &RequestMatch}}, Access::SignedIn, Characters::LongestRequest};
const Functions ofTurns{{{"takeTurnInActiveMatch", &TakeTurn}}, Access::SignedIn, RequestWith(LongestTurn)};
const Functions functions{{"cancelPVPMatchRequest", &CancelRequest}, {"forfeitActiveMatch", &Forfeit}, {"winActiveMatch", &Win},
    {"complainAboutActiveMatch", &Complain}};
const Urgent urgent{"takeTurnInActiveMatch", "forfeitActiveMatch", "winActiveMatch", "complainAboutActiveMatch", "cancelPVPMatchRequest"};
const Queries queries{{"ActiveMatches", "playerA.uid", "createdAtUnix"}, {"ActiveMatches", "playerB.uid", "createdAtUnix"}};
const Indexes indexes{{"ActiveMatches", "playerA.uid"}, {"ActiveMatches", "playerB.uid"}, {"Searches", "version"}, {"Claims", "", "due"}};

}

bool Matches::CanMeet(const Value& characterA, const Value& characterB) {
    return TextOf(characterA, "Version") == TextOf(characterB, "Version");
}

void Matches::LookAgain(const Request& request) {
    // Players give up after five minutes.
    constexpr std::int64_t LongWait = 30 * Second, LongestSearch = 305 * Second;
    Value search = request.Data.Get("Searches", request.CallerId);
    const std::int64_t waited = request.Now - IntegerOf(search, "since");
    if (search.IsNull() || waited > LongestSearch) return;
    // In all this time nobody else has come.
    const auto avoided = waited < LongWait ? MetInVain(request) : std::set<std::string>();
    if (MeetSomebody(request, TextOf(search, "version"), avoided)) return;
    search["askedAt"] = request.Now;
    request.Data.Set("Searches", request.CallerId, search);
}

void Matches::Settle(const Request& request) {
    constexpr int Few = 10;  // the next call goes on
    for (const Document& claim : request.Data.Find(CloudQuery("Claims").First(Few, "due"))) {
        if (request.Now < IntegerOf(claim.Data, "due")) return;
        const Match match{claim.Id, request.Data.Get("ActiveMatches", claim.Id)};
        if (match.Data.IsNull()) request.Data.Delete("Claims", claim.Id);
        else End(request, match, TextOf(claim.Data, "by"));
    }
}

void Matches::Begin(const Request& request, const char* type, const std::string& playerA, const Value& characterA,
    const std::string& playerB, const Value& characterB) {
    // Games fight by the level that follows from it, whatever level somebody claims.
    const std::int64_t experience = std::min(IntegerOf(characterA, "Experience"), IntegerOf(characterB, "Experience"));
    const std::string id = Engine::Guid::New().ToText();
    for (const std::string& player : {playerA, playerB}) NoteBegin(request, player, id);
    request.Data.Set("ActiveMatches", id,
        Value::MapOf({{"playerA", Side(request, playerA, characterA)}, {"playerB", Side(request, playerB, characterB)},
            {"createdAt", Value::MapOf({{"_seconds", request.Now / 1000}, {"_nanoseconds", request.Now % 1000 * 1'000'000}})},
            {"createdAtUnix", request.Now}, {"lastTurnAt", request.Now}, {"turnIndex", 0},
            {"turnData", Value::MapOf({{"actions", Value::List()}})}, {"randomSeed", RandomBelow(std::numeric_limits<std::int32_t>::max())},
            {"currentTurn", RandomBelow(2) == 0 ? playerA : playerB}, {"matchType", type}, {"matchState", "STARTED"},
            {"maridHPBuff", Season::HealthFactor(request.Backend.ReadContent("season.json"), experience)}}));
}

}
