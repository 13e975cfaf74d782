// A crowd in one town: how long it takes until what one player writes in the chat has reached the others. All of it happens on this machine:
// the town is a process of its own, and each process of players has 500 games. `town_crowd 2000 postgresql://...` measures only so many games,
// in a town that keeps its data there.
#include "engine/cloud/CloudWire.h"
#include "town/Host.h"
#include "town/PostgresDatabase.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <mutex>
#include <random>
#include <thread>

using namespace Engine;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds, std::chrono::seconds;

namespace {

constexpr int GamesOfProcess = 500;
// Of one player, on average. All listen to the same channel: of 2,000 who write once in five minutes come seven lines a second.
constexpr auto BetweenMessages = seconds(300), BetweenCalls = seconds(10);
constexpr auto ToSettle = seconds(5), Measured = seconds(15);

// The same for all processes of a machine.
std::int64_t MicrosecondsNow() { return std::chrono::duration_cast<std::chrono::microseconds>(Clock::now().time_since_epoch()).count(); }

// --- the town ---

void LiveAsTown(const std::string& folder, const std::string& store, int tellPort) {
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &end, nullptr);
    Town::Host::Settings settings{{folder, {"content"}, nullptr}};
    if (!store.empty()) settings.Data.OpenData = [store] { return std::make_unique<Town::PostgresDatabase>(store); };
    Town::Host host(settings);
    const std::uint16_t port = host.Port();
    if (write(tellPort, &port, sizeof port) != sizeof port) std::abort();
    int signal = 0;
    sigwait(&end, &signal);
    std::printf("    The town: %s\n", host.Report().c_str());
}

// --- the players ---

class Crowd {
public:
    explicit Crowd(std::uint16_t port) {
        for (int i = 0; i < GamesOfProcess; ++i)
            _games.push_back(std::make_unique<Game>(
                CloudAddress{"localhost", std::to_string(port), false}, [this](int, const DocumentSnapshot& snapshot) { Hear(snapshot); }));
        for (auto& game : _games) Come(*game);
    }
    void Live() {
        std::minstd_rand random(static_cast<unsigned>(getpid()));
        const auto oneOf = [&]() -> Game& { return *_games[random() % _games.size()]; };
        const auto pause = [&](auto between) { return std::chrono::microseconds(between) / GamesOfProcess; };
        const auto begin = Clock::now(), end = begin + ToSettle + Measured;
        auto nextMessage = begin, nextCall = begin;
        for (auto now = begin; now < end; now = Clock::now()) {
            _isMeasuring = now > begin + ToSettle;
            if (now >= nextMessage) {
                Ask(oneOf(), "addChatMessage", Value::MapOf({{"channel", "global"}, {"message", std::to_string(MicrosecondsNow())}}));
                nextMessage += pause(BetweenMessages);
            }
            if (now >= nextCall) {
                Ask(oneOf(), "getUserData", {});
                nextCall += pause(BetweenCalls);
            }
            std::this_thread::sleep_until(std::min(nextMessage, nextCall));
        }
        _isMeasuring = false;
    }
    // Of each message and listener, in microseconds.
    std::vector<std::int32_t> Times() {
        _games.clear();
        return std::move(_times);
    }

private:
    struct Game {
        Game(const CloudAddress& town, CloudService::Watcher watcher) : Wire(town, std::move(watcher)) {}
        CloudWire Wire;
        std::string Token;
    };
    static Value Ask(CloudWire& wire, CloudService::Request request) {
        std::promise<CloudResult<Value>> answer;
        wire.Call(std::move(request), [&](CloudResult<Value> result) { answer.set_value(std::move(result)); });
        return answer.get_future().get().Value;
    }
    static void Ask(Game& game, const char* function, Value payload) {
        game.Wire.Call({game.Token, function, std::move(payload)}, [](const CloudResult<Value>&) {});
    }
    // As a game does whose player opens the chat and the duels.
    static void Come(Game& game) {
        const Value session = Ask(game.Wire, {"", "signInAnonymously", {}});
        game.Token = TextOf(session, "token");
        const std::string me = TextOf(session, "uid");
        Ask(game.Wire, {game.Token, "clientInitChatAndPVP", Value::MapOf({{"characterDataJson", R"({"Name":"Hero","Level":7})"}})});
        game.Wire.Watch(
            1, game.Token, CloudQuery("ChatMessages").Equal("channel", "global").NotOlderThan("timestamp", 0).OrderBy("timestamp", true));
        game.Wire.Watch(2, game.Token, CloudQuery("ActiveMatches").Equal("playerA.uid", me).NotOlderThan("createdAtUnix", 10'000));
        game.Wire.Watch(3, game.Token, CloudQuery("ActiveMatches").Equal("playerB.uid", me).NotOlderThan("createdAtUnix", 10'000));
        game.Wire.Watch(4, game.Token, CloudQuery("FriendlyChallenges").Equal("challenger.uid", me).NotOlderThan("timestamp", 10'000));
        game.Wire.Watch(5, game.Token, CloudQuery("FriendlyChallenges").Equal("opponent.uid", me).NotOlderThan("timestamp", 10'000));
    }
    // On the network's thread, one after another.
    void Hear(const DocumentSnapshot& snapshot) {
        const std::int64_t now = MicrosecondsNow();
        for (const auto& change : snapshot.Changes)
            if (change.Change == DocumentChange::Kind::Added && _isMeasuring)
                _times.push_back(static_cast<std::int32_t>(now - std::atoll(TextOf(change.Document, "message").c_str())));
    }

    std::atomic<bool> _isMeasuring = false;
    std::vector<std::int32_t> _times;
    std::vector<std::unique_ptr<Game>> _games;
};

void LiveAsPlayers(std::uint16_t port, const std::string& results) {
    Crowd crowd(port);
    crowd.Live();
    const auto times = crowd.Times();
    std::FILE* const file = std::fopen(results.c_str(), "wb");
    std::fwrite(times.data(), sizeof times[0], times.size(), file);
    std::fclose(file);
}

// --- both ---

// In a process of its own.
template <class Life>
pid_t Begin(Life live) {
    std::fflush(stdout);
    const pid_t process = fork();
    if (process != 0) return process;
    live();
    std::fflush(stdout);
    _exit(0);
}

void Measure(int games, const std::string& store = {}) {
    const auto folder = std::filesystem::temp_directory_path() / ("lodestar-crowd-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    int ports[2];
    if (pipe(ports) != 0) std::abort();
    const pid_t town = Begin([&] { LiveAsTown((folder / "town").string(), store, ports[1]); });
    std::uint16_t port = 0;
    if (read(ports[0], &port, sizeof port) != sizeof port) std::abort();
    std::vector<pid_t> players;
    const auto resultsOf = [&](std::size_t process) { return (folder / std::to_string(process)).string(); };
    for (std::size_t i = 0; i < static_cast<std::size_t>(games / GamesOfProcess); ++i)
        players.push_back(Begin([&] { LiveAsPlayers(port, resultsOf(i)); }));
    for (const pid_t process : players) waitpid(process, nullptr, 0);
    kill(town, SIGTERM);
    waitpid(town, nullptr, 0);

    std::vector<std::int32_t> times;
    for (std::size_t i = 0; i < players.size(); ++i) {
        std::vector<std::int32_t> some(std::filesystem::file_size(resultsOf(i)) / sizeof(std::int32_t));
        std::FILE* const file = std::fopen(resultsOf(i).c_str(), "rb");
        if (std::fread(some.data(), sizeof some[0], some.size(), file) != some.size()) std::abort();
        std::fclose(file);
        times.insert(times.end(), some.begin(), some.end());
    }
    std::filesystem::remove_all(folder);
    std::ranges::sort(times);
    const auto after = [&](double part) {
        return times.empty() ? 0.0 : times[static_cast<std::size_t>(static_cast<double>(times.size() - 1) * part)] / 1000.0;
    };
    std::printf("%d games: what one writes reaches another in %.1f ms (median), %.1f ms (99 %%); heard %zu times\n", games, after(0.5),
        after(0.99), times.size());
}

}

int main(int count, char** arguments) {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    if (count > 1) Measure(std::atoi(arguments[1]), count > 2 ? arguments[2] : "");
    else
        for (const int games : {500, 1000, 2000}) Measure(games);
}
