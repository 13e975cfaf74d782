// A crowd in one town: how long it takes until what one player writes in the chat has reached the others, and how long those wait who play. All of
// it happens on this machine: the town is a process of its own, and each process of players has 500 games. Only so many games are measured with
// `town_crowd 2000`; `full` is a town that 100,000 have been in, `villains` live beside the players, `postgresql://...` keeps the town's data.
#include "bench/crowd/Villains.h"
#include "engine/cloud/CloudWire.h"
#include "server/Season.h"
#include "server/Users.h"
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
constexpr int Writers = 40;
// A few more, in a process of their own, play, chat and open a board all the time.
constexpr int BusyGames = 10;
constexpr auto BetweenDeeds = milliseconds(600);
constexpr int AccountsOfFullTown = 100'000;

struct Situation {
    int Games = 0;
    bool IsFull = false, HasVillains = false;
    std::string Store;
};

// The same for all processes of a machine.
std::int64_t MicrosecondsNow() { return std::chrono::duration_cast<std::chrono::microseconds>(Clock::now().time_since_epoch()).count(); }

// --- the town ---

// As if so many had played there.
void Fill(const CloudBackend::Settings& settings) {
    CloudBackend backend(settings);
    backend.Call("", "getClientBootstrapData", Value::MapOf({{"clientVersion", "1.0"}}));  // the season begins
    CloudDatabase& data = backend.Data();
    data.Change([&] {
        for (int i = 0; i < AccountsOfFullTown; ++i) {
            const std::string id = "player" + std::to_string(i), name = "Wanderer" + std::to_string(i);
            Value user = Server::Users::NewRecord(id, name, backend.Now());
            user["rating"] = i % 200;
            user["totalWins"] = i % 300;
            user[Server::Season::Place] = Server::Season::PlaceOf(user);
            data.Set("Accounts", id, Value::MapOf({{"uid", id}, {"email", ""}, {"createdAt", backend.Now()}}));
            data.Set("Users", id, user);
            data.Set("Names", name, Value::MapOf({{"uid", id}}));
            data.Set("Characters", id, Value::MapOf({{"Name", "Hero"}, {"Level", 7}}));
        }
    });
}

// Those who write are here since yesterday: of newcomers who share an address a town hears little. Each is known by his name.
std::string NameOfWriter(int number) { return "writer" + std::to_string(number); }
void KnowWriters(const CloudBackend::Settings& settings) {
    CloudBackend backend(settings);
    for (int i = 0; i < Writers + BusyGames; ++i) {
        const std::string name = NameOfWriter(i);
        backend.Data().Set("Accounts", name, Value::MapOf({{"uid", name}, {"email", ""}, {"createdAt", 0}}));
        backend.Data().Set("Sessions", name, Value::MapOf({{"uid", name}}));
    }
}

void LiveAsTown(const std::string& folder, const Situation& situation, int tellPort) {
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &end, nullptr);
    Town::Host::Settings settings{{folder, Town::Host::ContentFolders(), nullptr}};
    if (const auto& store = situation.Store; !store.empty())
        settings.Data.OpenData = [store] { return std::make_unique<Town::PostgresDatabase>(store); };
    if (situation.IsFull) Fill(settings.Data);
    KnowWriters(settings.Data);
    Town::Host host(settings);
    const std::uint16_t port = host.Port();
    if (write(tellPort, &port, sizeof port) != sizeof port) std::abort();
    int signal = 0;
    sigwait(&end, &signal);
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    std::printf("    The town: %s It took up to %ld MB.\n", host.Report().c_str(), used.ru_maxrss / 1000);
}

// --- the players ---

using Times = std::vector<std::int32_t>;  // in microseconds

class Crowd {
public:
    Crowd(std::uint16_t port, int games, int firstWriter = 0) {
        for (int i = 0; i < games; ++i)
            _games.push_back(std::make_unique<Game>(
                CloudAddress{"localhost", std::to_string(port), false}, [this](int, const DocumentSnapshot& snapshot) { Hear(snapshot); }));
        for (int i = 0; i < games; ++i) Come(*_games[static_cast<std::size_t>(i)], i < Writers ? NameOfWriter(firstWriter + i) : "");
    }
    // How long each message took to each listener.
    Times Live() {
        std::minstd_rand random(static_cast<unsigned>(getpid()));
        const auto oneOf = [&](std::size_t count) -> Game& { return *_games[random() % count]; };
        const auto pause = [&](auto between) { return std::chrono::microseconds(between) / GamesOfProcess; };
        const auto begin = Clock::now(), end = begin + ToSettle + Measured;
        auto nextMessage = begin, nextCall = begin;
        for (auto now = begin; now < end; now = Clock::now()) {
            _isMeasuring = now > begin + ToSettle;
            if (now >= nextMessage) {
                Ask(oneOf(Writers), "addChatMessage",
                    Value::MapOf({{"channel", "global"}, {"message", std::to_string(MicrosecondsNow())}}));
                nextMessage += pause(BetweenMessages);
            }
            if (now >= nextCall) {
                Ask(oneOf(_games.size()), "getUserData", {});
                nextCall += pause(BetweenCalls);
            }
            std::this_thread::sleep_until(std::min(nextMessage, nextCall));
        }
        _isMeasuring = false;
        _games.clear();
        return std::move(_heard);
    }
    // How long each answer took.
    Times Play() {
        const std::pair<const char*, Value> deeds[] = {{"requestPVPMatch", Value::MapOf({{"characterDataJson", "{}"}})},
            {"getSeasonalLeaderboard", {}}, {"getUserData", {}},
            {"addChatMessage", Value::MapOf({{"channel", "westwood"}, {"message", "Hello"}})}};
        Times answered;  // the network's thread writes there
        const auto begin = Clock::now(), end = begin + ToSettle + Measured;
        for (std::size_t i = 0; Clock::now() < end; ++i) {
            const auto& [function, payload] = deeds[i / _games.size() % std::size(deeds)];
            Game& game = *_games[i % _games.size()];
            game.Wire.Call({game.Token, function, payload}, [&, asked = Clock::now()](const CloudResult<Value>& result) {
                const auto time = std::chrono::duration_cast<std::chrono::microseconds>(Clock::now() - asked).count();
                if (asked > begin + ToSettle) answered.push_back(result.IsDone() ? static_cast<std::int32_t>(time) : INT32_MAX);
            });
            std::this_thread::sleep_for(BetweenDeeds / BusyGames);
        }
        _games.clear();
        return answered;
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
    static void Come(Game& game, const std::string& writer) {
        const Value session = Ask(game.Wire, {writer, writer.empty() ? "signInAnonymously" : "restoreSession", {}});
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
            if (change.Change == DocumentChange::Kind::Added && _isMeasuring && std::atoll(TextOf(change.Document, "message").c_str()) != 0)
                _heard.push_back(static_cast<std::int32_t>(now - std::atoll(TextOf(change.Document, "message").c_str())));
    }

    std::atomic<bool> _isMeasuring = false;
    Times _heard;
    std::vector<std::unique_ptr<Game>> _games;
};

void Write(const std::string& path, const Times& times) {
    std::FILE* const file = std::fopen(path.c_str(), "wb");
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

// In milliseconds, from the least to the most.
class Results {
public:
    explicit Results(const std::vector<std::string>& files) {
        for (const std::string& path : files) {
            Times some(std::filesystem::file_size(path) / sizeof(std::int32_t));
            std::FILE* const file = std::fopen(path.c_str(), "rb");
            if (std::fread(some.data(), sizeof some[0], some.size(), file) != some.size()) std::abort();
            std::fclose(file);
            _times.insert(_times.end(), some.begin(), some.end());
        }
        std::ranges::sort(_times);
    }
    double After(double part) const {
        return _times.empty() ? 0.0 : _times[static_cast<std::size_t>(static_cast<double>(_times.size() - 1) * part)] / 1000.0;
    }
    std::size_t Count() const { return _times.size(); }

private:
    Times _times;
};

void Measure(const Situation& situation) {
    const auto folder = std::filesystem::temp_directory_path() / ("lodestar-crowd-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    int ports[2];
    if (pipe(ports) != 0) std::abort();
    const pid_t town = Begin([&] { LiveAsTown((folder / "town").string(), situation, ports[1]); });
    std::uint16_t port = 0;
    if (read(ports[0], &port, sizeof port) != sizeof port) std::abort();
    std::vector<pid_t> players;
    std::vector<std::string> crowds;
    const std::string busy = (folder / "busy").string();
    for (int i = 0; i < situation.Games / GamesOfProcess; ++i) {
        crowds.push_back((folder / std::to_string(i)).string());
        players.push_back(Begin([&] { Write(crowds.back(), Crowd(port, GamesOfProcess).Live()); }));
    }
    players.push_back(Begin([&] { Write(busy, Crowd(port, BusyGames, Writers).Play()); }));
    const pid_t villains = situation.HasVillains ? Begin([&] { LiveAsVillains(port); }) : 0;
    for (const pid_t process : players) waitpid(process, nullptr, 0);
    const auto end = [](pid_t process, int signal) {
        kill(process, signal);
        waitpid(process, nullptr, 0);
    };
    if (villains) end(villains, SIGKILL);
    end(town, SIGTERM);

    const Results heard(crowds), answered({busy});
    std::filesystem::remove_all(folder);
    std::printf("%d games%s%s: what one writes reaches another in %.1f ms (median), %.1f ms (99 %%); heard %zu times\n", situation.Games,
        situation.IsFull ? " in a full town" : "", situation.HasVillains ? " beside villains" : "", heard.After(0.5), heard.After(0.99),
        heard.Count());
    std::printf(
        "    Who plays, chats and opens a board is answered in %.1f ms (median), %.1f ms (99 %%), %.1f ms at most; asked %zu times\n",
        answered.After(0.5), answered.After(0.99), answered.After(1), answered.Count());
}

}

int main(int count, char** arguments) {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    Situation asked;
    for (const std::string& word : std::vector<std::string>(arguments + 1, arguments + count))
        if (word == "full") asked.IsFull = true;
        else if (word == "villains") asked.HasVillains = true;
        else if (word.starts_with("postgresql:")) asked.Store = word;
        else asked.Games = std::atoi(word.c_str());
    if (asked.Games > 0) return Measure(asked), EXIT_SUCCESS;
    for (const Situation& situation : {Situation{500}, {1000}, {2000}, {1000, true}, {1000, true, true}}) Measure(situation);
}
