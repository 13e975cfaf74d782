// What a player costs the others who live in his town: in a village of ten, and in a city with everything that gathers there.
#include "engine/cloud/CloudBackend.h"
#include "server/Users.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace Benchmarks {

using Engine::CloudBackend, Engine::Value;

// Milliseconds, handed to each backend as its clock. It stands still unless a benchmark moves it,
// and carries on from one town to the next, since it is shared by all of them.
static std::int64_t townTime = 1'700'000'000'000;

// On a disk in memory: what is measured is the work, not the disk.
class Town {
public:
    explicit Town(bool isCity) : _folder(std::filesystem::temp_directory_path() / "lodestar-bench-town") {
        // The folder's name is fixed, so what an interrupted run left behind must go before the
        // backend opens it. For the same reason only one Town may exist at a time.
        std::filesystem::remove_all(_folder);
        _backend = std::make_unique<CloudBackend>(CloudBackend::Settings{_folder.string(), {"content"}, [] { return townTime; }});
        Ann = Join();
        Bob = Join();
        auto& data = _backend->Data();
        // In the city this one change writes 10,000 users, 200 * 100 = 20,000 messages and 1,000
        // matches; in the village 10, 100 and 1.
        data.Change([&] {
            for (int i = 0; i < (isCity ? 10'000 : 10); ++i) {
                const std::string id = "citizen" + std::to_string(i);
                Value user = Server::Users::NewRecord(id, id, townTime);
                // Ratings repeat from 0 to 99: in the city a hundred citizens share each, in the
                // village all ten differ.
                user["rating"] = i % 100;
                data.Set("Users", id, user);
            }
            for (int channel = 0; channel < (isCity ? 200 : 1); ++channel)
                for (int i = 0; i < 100; ++i)
                    data.Set("ChatMessages", std::to_string(channel) + "/" + std::to_string(i),
                        Value::MapOf({{"channel", "street" + std::to_string(channel)}, {"message", "Good evening"}, {"uid", "citizen1"},
                            {"displayName", "Citizen"}, {"timestamp", townTime - 1000 * i}}));
            // These matches are over and belong to citizen1 and citizen2, so MatchOf never finds
            // them for Ann or Bob.
            for (int i = 0; i < (isCity ? 1000 : 1); ++i)
                data.Set("ActiveMatches", "old" + std::to_string(i),
                    Value::MapOf({{"playerA", Value::MapOf({{"uid", "citizen1"}})}, {"playerB", Value::MapOf({{"uid", "citizen2"}})},
                        {"matchState", "COMPLETED"}, {"lastTurnAt", townTime}, {"createdAtUnix", townTime}}));
        });
        Call(Ann, "getUserData");  // the hourly tidying is done
    }
    ~Town() {
        // Members are destroyed only after this body, so the backend must be released by hand
        // before its folder is deleted.
        _backend.reset();
        std::filesystem::remove_all(_folder);
    }
    CloudBackend::Session Join() { return _backend->SignInAnonymously(); }
    Value Call(const CloudBackend::Session& who, const char* function, const Value& payload = {}) {
        return _backend->Call(who.Token, function, payload);
    }
    void MakeAccount(const CloudBackend::Session& who) {
        _backend->Data().Set("Accounts", who.UserId, Value::MapOf({{"uid", who.UserId}, {"email", "ann@example.org"}}));
    }
    // A player may stand on either side of a match, hence two queries. The first hit wins; without
    // one the answer is an empty string.
    std::string MatchOf(const CloudBackend::Session& who) {
        for (const char* side : {"playerA.uid", "playerB.uid"})
            for (const auto& match : _backend->Data().Find(Engine::CloudQuery("ActiveMatches").Equal(side, who.UserId))) return match.Id;
        return "";
    }

    CloudBackend::Session Ann, Bob;

private:
    std::filesystem::path _folder;
    std::unique_ptr<CloudBackend> _backend;
};

static void ChatMessage(benchmark::State& state) {
    Town town(state.range(0) != 0);
    // Both towns have a "street0" with a hundred messages at the start, so village and city differ
    // only in what surrounds it.
    const Value message = Value::MapOf({{"channel", "street0"}, {"message", "Good evening"}});
    for (auto _ : state) {
        // By the town's clock 11 seconds pass before each message: 200 iterations make 2,200
        // seconds, less than an hour.
        townTime += 11'000;
        town.Call(town.Ann, "addChatMessage", message);
    }
}
// 0 is the village, 1 the city. The fixed number of iterations keeps the library from calling the
// function again and again to find one, which would fill the town anew each time.
BENCHMARK(ChatMessage)->ArgName("city")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMicrosecond);

static void OpenABoard(benchmark::State& state) {
    Town town(state.range(0) != 0);
    for (auto _ : state) town.Call(town.Ann, "getSeasonalLeaderboard");
}
BENCHMARK(OpenABoard)->ArgName("city")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMicrosecond);

static void SearchForADuel(benchmark::State& state) {
    Town town(state.range(0) != 0);
    const Value character = Value::MapOf({{"characterDataJson", R"({"Name":"Ann","Level":3})"}});
    for (auto _ : state) {
        town.Call(town.Ann, "requestPVPMatch", character);
        // Taken back at once, so that the next iteration can ask afresh. The time covers both
        // calls, and Bob never asks here.
        town.Call(town.Ann, "cancelPVPMatchRequest");
    }
}
BENCHMARK(SearchForADuel)->ArgName("city")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMicrosecond);

static void TurnOfADuel(benchmark::State& state) {
    Town town(state.range(0) != 0);
    const Value character = Value::MapOf({{"characterDataJson", R"({"Name":"Ann","Level":3})"}});
    // Both must have asked before MatchOf can find the match they share; its id goes into every
    // turn below.
    for (const auto& player : {town.Ann, town.Bob}) town.Call(player, "requestPVPMatch", character);
    const Value turn = Value::MapOf({{"matchID", town.MatchOf(town.Ann)}, {"turnData", R"({"actions":["SkipTurn"]})"}});
    // One iteration is two turns, Ann's and then Bob's, so the time shown is for the pair.
    for (auto _ : state)
        for (const auto& player : {town.Ann, town.Bob}) town.Call(player, "takeTurnInActiveMatch", turn);
}
BENCHMARK(TurnOfADuel)->ArgName("city")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMicrosecond);

// Everybody waits meanwhile: of short things as many as there may be.
static void KeepTheLargestCharacter(benchmark::State& state) {
    Town town(false);
    town.MakeAccount(town.Ann);
    std::string lists = "[]";
    // With the one it starts from, 99,001 empty lists in 297,002 characters.
    for (int i = 0; i < 99'000; ++i) lists += ",[]";
    const std::string text = "{\"guid\":\"01234567-89ab-cdef-0123-456789abcdef\",\"deeds\":[" + lists + "],\"story\":\"";
    // The story is padded until the text has 1,999,000 characters; the closing quote and brace
    // make it 1,999,002. The part before the padding must stay shorter than that, since the
    // subtraction is unsigned and would wrap around.
    const Value character = Value::MapOf({{"characterData", text + std::string(1'999'000 - text.size(), 'x') + "\"}"}});
    for (auto _ : state) {
        const Value answer = town.Call(town.Ann, "saveCharacterBackupFunction", character);
        if (!answer.Find("guid")) state.SkipWithError("it was refused");
        // The answer to saving, with its guid, serves unchanged as the request for loading.
        town.Call(town.Ann, "getCharacterBackupFunction", answer);
    }
}
BENCHMARK(KeepTheLargestCharacter)->Iterations(20)->Unit(benchmark::kMillisecond);

}
