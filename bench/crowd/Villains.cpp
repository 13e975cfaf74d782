#include "bench/crowd/Villains.h"

#include "engine/store/Value.h"
#include "tests/server/Stranger.h"

#include <chrono>
#include <exception>
#include <thread>
#include <vector>

using Engine::Value;

namespace {

class Guest {
public:
    Guest(std::uint16_t port, std::uint32_t address) : _stranger(port, address) {
        _stranger.Say(Stranger::Greeting);
        const std::string answer = Call("signInAnonymously", Value()), key = "\"token\":\"";
        const std::size_t begin = answer.rfind(key);
        if (begin != std::string::npos) _token = answer.substr(begin + key.size(), 36);
    }
    // How the answer begins; empty once the town has had enough of him.
    std::string Call(const char* function, const Value& payload) {
        Value call = Value::MapOf({{"call", ++_lastCall}, {"token", _token}, {"function", function}});
        call["payload"] = payload;
        _stranger.Say(Stranger::Frame(call.ToJson()));
        _stranger.HearUpTo("\"answer\":" + std::to_string(_lastCall) + ",");
        return _stranger.HearUpTo("}");
    }

private:
    Stranger _stranger;
    std::string _token;
    int _lastCall = 0;
};

// Without end, by so many at once. Whoever is thrown out comes back.
template <class Deed>
std::vector<std::jthread> Repeat(int villains, std::uint32_t address, Deed deed) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < villains; ++i)
        threads.emplace_back([address, deed] {
            while (true) try {
                    deed(address);
                } catch (const std::exception&) {
                    std::this_thread::sleep_for(std::chrono::milliseconds(100));
                }
        });
    return threads;
}

}

void LiveAsVillains(std::uint16_t port) {
    const auto announcers = Repeat(1, 2, [&](std::uint32_t address) {
        std::vector<Stranger> crowd;
        for (int i = 0; i < 200; ++i) {
            crowd.emplace_back(port, address);
            crowd.back().Say(Stranger::Greeting + Stranger::Frame("{", 4'900'000));
        }
        std::this_thread::sleep_for(std::chrono::seconds(1));
    });
    const auto readers = Repeat(4, 3, [&](std::uint32_t address) {
        Guest guest(port, address);
        while (guest.Call("getSeasonalLeaderboard", Value()).find("leaderboard") != std::string::npos) {}
    });
    const auto searchers = Repeat(4, 4, [&](std::uint32_t address) {
        std::vector<Guest> guests;
        for (int i = 0; i < 20; ++i) {
            const std::string character = "{\"Version\":\"" + std::to_string(std::chrono::steady_clock::now().time_since_epoch().count()) +
                "\",\"Nothing\":\"" + std::string(9'000, 'x') + "\"}";
            guests.emplace_back(port, address).Call("requestPVPMatch", Value::MapOf({{"characterDataJson", character}}));
        }
    });
    const auto talkers = Repeat(4, 5, [&](std::uint32_t address) {
        Guest guest(port, address);
        for (int i = 0; i < 5; ++i) guest.Call("addChatMessage", Value::MapOf({{"channel", "global"}, {"message", "0"}}));
    });
    const auto senders = Repeat(4, 6, [&](std::uint32_t address) {
        static const std::string text =
            Stranger::Frame(R"({"call":1,"token":"","function":"getClientBootstrapData","payload":{"clientVersion":")" +
                std::string(4'900'000, '1') + "\"}}");
        Stranger stranger(port, address);
        stranger.Say(Stranger::Greeting);
        while (stranger.Say(text)) stranger.HearUpTo("\"answer\":1,");
    });
}
