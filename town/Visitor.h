#pragma once
#include "engine/cloud/Allowance.h"
#include "engine/cloud/CloudSocket.h"
#include "engine/store/Value.h"
#include "town/Desk.h"

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <string>

namespace Town {

// What the visitors of a town share. It outlives them.
struct Square {
    // What people may ask, counted in short questions. Thousands may come from one address: the customers of a provider share it. So whoever says
    // little has an allowance of his own, however loud his neighbours are.
    Engine::Allowance ForUser{300}, ForQuietVisitor{60}, ForAddress{100'000}, ForPassword{10};
    // Each guest stays for ever, and may do once more what one may do.
    Engine::Allowance ForNewGuests{10, 5000};

    // Who watches what. The desk's thread uses it.
    struct Watcher {
        std::weak_ptr<class Visitor> Visitor;
        int Number;  // his own
        std::int64_t Time;
    };
    std::map<int, Watcher> Watchers;
    int LastWatch = 0;
    void TellChanges(const std::vector<Engine::WatchedChanges>& changes);

    std::atomic<int> Players = 0, LastVisitor = 0;
    // Of the answers since the last report, in milliseconds.
    std::mutex TimesMutex;
    std::vector<double> Times;

    // A password takes long to check: nobody else waits for that.
    Desk *MainDesk = nullptr, *PasswordDesk = nullptr;
};

// One connection: a game, or anybody at all. What he says is believed nowhere, and harms only himself.
class Visitor : public std::enable_shared_from_this<Visitor> {
public:
    Visitor(Square& square, std::shared_ptr<Engine::CloudSocket> socket, boost::asio::any_io_executor executor, std::string address);

    // Until he leaves, or says what no game would.
    boost::asio::awaitable<void> Stay();
    // Who has come and asked nothing is no game.
    void LeaveIfSilent();
    // Any thread may tell him something, or ask him to go once he has heard all of it.
    void Tell(std::string text) { _socket->Send(std::move(text)); }
    void SendAway();

private:
    struct Call;
    boost::asio::awaitable<void> WaitUntilHeMaySay(std::size_t size);
    void Hear(Engine::Value message, std::size_t size);
    void HearCall(int number, Engine::Value message, std::size_t size);
    void BringCallsToDesk();
    // So that no crowd of them waits at the desk.
    void ChangeWatches(Desk::Job change);
    void HearWatch(int number, const Engine::Value& message);
    void HearEndWatch(int number);
    void Answer(const std::shared_ptr<Call>& call, std::string answer);
    void Leave();

    // At the desk. False when he has asked too much already.
    bool MayAsk(Engine::CloudBackend& backend, const std::string& token, double weight);
    void EndWatch(Engine::CloudBackend& backend, int number);

    Square& _square;
    const std::shared_ptr<Engine::CloudSocket> _socket;
    const boost::asio::any_io_executor _executor;
    const Desk::Row _row;                      // at both desks
    std::deque<std::shared_ptr<Call>> _calls;  // that wait here
    int _callsAtDesk = 0;
    std::atomic<std::size_t> _changesAtDesk = 0;
    bool _hasSpoken = false;
    std::atomic<bool> _hasLeft = false;

    // The desk's own.
    struct Watch {
        int Number;  // the square's
        std::string Collection;
        std::vector<std::pair<std::string, std::string>> Texts;
    };
    std::map<int, Watch> _watches;  // by his own numbers
    std::string _token;             // the last one
    std::string _name;              // by which he is counted: the user's id, or his number until it is known
    bool _isPlayer = false;
};

}
