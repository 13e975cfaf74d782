/*
 * Speaks the JSON protocol with a town and hides breaks of the connection from the game. CloudWire
 * posts whatever is asked to its Connection, which lives on one network thread shared by all wires
 * and so needs no lock. There Live connects again and again, Begin sends what is open on each new
 * connection, and Hear hands what arrives to the call or watch with its number. FailLateCalls runs
 * beside it once a second. Answers and changes are told on the network thread, and the destructor
 * ends all this in two steps: Finish, then End.
 */
#include "engine/cloud/CloudWire.h"

#include "engine/cloud/CloudSocket.h"
#include "engine/object/Log.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>

#include <algorithm>
#include <future>
#include <mutex>
#include <random>
#include <thread>

namespace Engine {

namespace asio = boost::asio;
using std::chrono::milliseconds, std::chrono::seconds;
using Moment = std::chrono::steady_clock::time_point;
using Status = CloudFault::Connection;

static Moment Now() { return std::chrono::steady_clock::now(); }

// Serves all wires of a process.
class CloudWire::NetworkThread {
public:
    // Holds the thread weakly: it ends with the last wire, and a later wire starts a new one. The
    // lock keeps two wires from starting one each at the same moment.
    static std::shared_ptr<NetworkThread> Get() {
        static std::mutex mutex;
        static std::weak_ptr<NetworkThread> current;
        const std::lock_guard lock(mutex);
        auto thread = current.lock();
        if (!thread) current = thread = std::make_shared<NetworkThread>();
        return thread;
    }
    ~NetworkThread() {
        Context.stop();
        _thread.join();
    }

    asio::io_context Context{1};

private:
    // Keeps run() from returning while there is nothing to do.
    asio::executor_work_guard<asio::io_context::executor_type> _work{Context.get_executor()};
    // Declared last, so that context and guard exist before the thread uses them, and the
    // destructor joins it before they go.
    std::thread _thread{[this] { Context.run(); }};
};

// Lives on the network's thread.
class CloudWire::Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(asio::io_context& context, CloudAddress address, Watcher watcher)
        : _address(std::move(address)), _watcher(std::move(watcher)), _rest(context), _second(context) {}

    asio::awaitable<void> Live();
    asio::awaitable<void> FailLateCalls();

    void Call(const Request& request, Answer answer);
    void Watch(int number, const std::string& token, CloudQuery query);
    void EndWatch(int number);
    // `ended` runs once nobody waits for an answer any more.
    void Finish(std::function<void()> ended);
    void End();

private:
    // A call until its answer. The text is kept because a call may be made before there is a
    // connection, and a patient one may need a further connection.
    struct Asked {
        std::string Text;
        CloudService::Answer Answer;
        bool IsPatient, IsSent;
        Moment Since;
    };
    // `Seen` holds the documents as the watcher was last told of them; after a break, HearChanges
    // compares the town's new list with it. `HasBegun` is set with the first full list.
    struct Watching {
        CloudQuery Query;
        Moment Since;
        std::map<std::string, Value> Seen;
        bool HasBegun = false, IsRefused = false;
    };

    void Begin();
    void Hear(const std::string& text);
    void HearAnswer(int number, const Value& message);
    void HearChanges(int number, const Value& message);
    void Ask(int number, Watching& watch);
    void Lose(Status whenNotSent);
    void LoseAfterSleep();
    void Answer(std::map<int, Asked>::iterator asked, CloudResult<Value> result);
    void UseToken(const std::string& token);
    asio::awaitable<void> Rest(milliseconds time);

    const CloudAddress _address;
    const Watcher _watcher;
    asio::steady_timer _rest, _second;
    std::shared_ptr<CloudSocket> _socket;  // none while there is no connection
    std::string _token;                    // the last one that was used
    // Kept so that the same trouble isn't logged at each try; a connection that succeeds clears
    // it.
    std::string _lastTrouble;
    std::map<int, Asked> _asked;
    std::map<int, Watching> _watches;
    // Set by Finish and run once by Answer when the last open call is gone.
    std::function<void()> _whenAnswered;
    int _lastCall = 0;
    bool _isEnding = false, _wasHeard = false, _hasSlept = false;
    std::chrono::system_clock::time_point _lastAwake = std::chrono::system_clock::now();
};

// --- the connection ---

asio::awaitable<void> CloudWire::Connection::Live() {
    // Runs detached, so it keeps the connection alive itself.
    const auto self = shared_from_this();
    constexpr milliseconds Shortest(500), Longest(8000);
    milliseconds pause = Shortest;
    std::minstd_rand random(std::random_device{}());
    while (!_isEnding) {
        // Without calls or watches no connection is made. Call and Watch cancel this rest; they
        // run on the same thread, so none can slip in between the check and the wait.
        if (_asked.empty() && _watches.empty()) {
            co_await Rest(seconds(3600));
            continue;
        }
        Status trouble = Status::NotMade;
        try {
            // A second owner is needed here, since LoseAfterSleep may clear `_socket` while Read
            // still waits on it.
            const auto socket = _socket = co_await CloudSocket::Connect(_address);
            _lastTrouble.clear();
            Begin();
            while (true) Hear(co_await socket->Read());
        } catch (const boost::system::system_error& error) {
            const auto& kind = error.code().category();
            // Only errors in looking up the name count as such; what else fails on the way remains
            // NotMade.
            if (kind == asio::error::get_netdb_category() || kind == asio::error::get_addrinfo_category())
                trouble = Status::NameNotResolved;
            const std::string last = std::exchange(_lastTrouble, error.code().message());
            if (!_isEnding && !_hasSlept && last != _lastTrouble) Log::Warning("No connection to {0}: {1}", _address.Host, _lastTrouble);
        } catch (const std::exception& error) {
            Log::Warning("{0} can't be understood: {1}", _address.Host, error.what());
        }
        // LoseAfterSleep has already done the work of Lose, and the next try comes without a
        // pause.
        if (std::exchange(_hasSlept, false)) continue;  // what was asked since waits for the next connection
        Lose(trouble);
        // Pauses double from 500 ms up to 8000 ms until a text arrives. Half of each is fixed and
        // half is chance: with 1000 ms the rest takes 500 to 999 ms.
        if (std::exchange(_wasHeard, false)) pause = Shortest;
        // When a town is back, not all come in the same moment.
        if (!_isEnding) co_await Rest(pause / 2 + milliseconds(random() % static_cast<unsigned>(pause.count())) / 2);
        pause = std::min(pause * 2, Longest);
    }
}

// Until there is something to do.
asio::awaitable<void> CloudWire::Connection::Rest(milliseconds time) {
    // A cancelled timer reports an error, which here just means that the rest is over early.
    boost::system::error_code ignored;
    _rest.expires_after(time);
    co_await _rest.async_wait(asio::redirect_error(asio::use_awaitable, ignored));
}

void CloudWire::Connection::Begin() {
    constexpr std::size_t LongestText = 64'000'000;
    _socket->SetLongestText(LongestText);
    // Each watch is asked again in full, and HearChanges finds out what is new.
    for (auto& [number, watch] : _watches) Ask(number, watch);
    // The map is ordered by number, so calls go out in the order in which they were made.
    for (auto& [number, asked] : _asked) {
        _socket->Send(asked.Text);
        asked.IsSent = true;
    }
}

void CloudWire::Connection::Lose(Status whenNotSent) {
    if (_socket) _socket->Close();
    _socket = nullptr;
    for (auto asked = _asked.begin(); asked != _asked.end();) {
        // Steps on before Answer erases the entry. An answer that calls again only posts its work,
        // so the map doesn't change otherwise during the loop.
        const auto each = asked++;
        const bool wasSent = std::exchange(each->second.IsSent, false);
        // On a silent line each try takes its full time: one is enough. Whoever has asked only just before its end may try again.
        const bool hasWaited = Now() - each->second.Since > seconds(5);
        // A call made 2 s ago and never sent gets `whenNotSent`; one that was sent, or has waited
        // for 6 s, gets TimedOut. A patient one stays, and Begin sends it again even if it had
        // been sent before.
        if (!each->second.IsPatient || _isEnding)
            Answer(each, CloudFault::OfConnection(wasSent || hasWaited ? Status::TimedOut : whenNotSent));
    }
}

// While a phone sleeps, its connection may end without a word. What is asked now must not go there, since nobody would ask it again.
void CloudWire::Connection::LoseAfterSleep() {
    const auto now = std::chrono::system_clock::now();  // the steady one may sleep as well
    // FailLateCalls comes by every second, so a gap of 7 s means that the process stood still. The
    // time is noted in any case, also without a connection.
    if (now - std::exchange(_lastAwake, now) <= seconds(5) || !_socket) return;
    Lose(Status::NotMade);
    // Live learns of the closed socket only later. The flag keeps it from failing calls that were
    // made in between.
    _hasSlept = true;
}

// --- calls ---

void CloudWire::Connection::Call(const Request& request, CloudService::Answer answer) {
    LoseAfterSleep();
    UseToken(request.Token);
    // Numbers start at 1, since Hear takes 0 for a missing number.
    Value message = Value::MapOf({{"call", ++_lastCall}, {"token", request.Token}, {"function", request.Function}});
    message["payload"] = request.Payload;
    const auto& asked =
        _asked.emplace(_lastCall, Asked{message.ToJson(), std::move(answer), request.IsPatient, _socket != nullptr, Now()}).first->second;
    // Without a connection the text waits for Begin; the cancel cuts short a pause between two
    // tries.
    if (_socket) _socket->Send(asked.Text);
    else _rest.cancel();
}

void CloudWire::Connection::Answer(std::map<int, Asked>::iterator asked, CloudResult<Value> result) {
    const auto answer = std::move(asked->second.Answer);
    // Erased before the answer runs, so that each call is answered once and no longer counts as
    // open.
    _asked.erase(asked);
    answer(std::move(result));
    // Taken out before it runs, as it fulfils a promise, which can be done only once.
    if (_asked.empty() && _whenAnswered) std::exchange(_whenAnswered, {})();
}

asio::awaitable<void> CloudWire::Connection::FailLateCalls() {
    constexpr seconds Patience(120);  // a backup may be on its way through a slow network
    const auto self = shared_from_this();
    while (!_isEnding) {
        boost::system::error_code ignored;
        _second.expires_after(seconds(1));
        co_await _second.async_wait(asio::redirect_error(asio::use_awaitable, ignored));
        // Also keeps `_lastAwake` fresh: otherwise a game that makes no call for a while would
        // seem to have slept.
        LoseAfterSleep();
        for (auto asked = _asked.begin(); asked != _asked.end();)
            if (const auto each = asked++; Now() - each->second.Since > Patience && !each->second.IsPatient)
                Answer(each, CloudFault::OfConnection(Status::TimedOut));
    }
}

void CloudWire::Connection::Hear(const std::string& text) {
    _wasHeard = true;
    // An error raised while a text is read ends the connection: Live logs it and connects anew.
    const Value message = Value::FromJson(text);
    // Gives 0 when the key is missing or no integer. A watch with the number 0 would thus never
    // hear of changes.
    const auto number = [&](const char* key) {
        const Value* value = message.Find(key);
        return value && value->Integer() ? static_cast<int>(*value->Integer()) : 0;
    };
    if (const int answer = number("answer")) HearAnswer(answer, message);
    if (const int watch = number("watch")) HearChanges(watch, message);
    if (const auto refused = _watches.find(number("refused")); refused != _watches.end()) refused->second.IsRefused = true;
}

void CloudWire::Connection::HearAnswer(int number, const Value& message) {
    const auto asked = _asked.find(number);
    // FailLateCalls may have given up the call before its answer came.
    if (asked == _asked.end()) return;
    const Value* value = message.Find("value");
    if (value) Answer(asked, *value);
    else Answer(asked, CloudFault{TextOf(message, "fault"), TextOf(message, "message"), {}, {}, false});
}

// --- watches ---

void CloudWire::Connection::Watch(int number, const std::string& token, CloudQuery query) {
    UseToken(token);
    // A number used again starts afresh, with nothing seen and its first list still to come.
    const auto [watch, isNew] = _watches.insert_or_assign(number, Watching{std::move(query), Now(), {}});
    if (_socket) Ask(number, watch->second);
    else _rest.cancel();
}

void CloudWire::Connection::EndWatch(int number) {
    // Without a connection it is enough to forget the watch, as Begin asks only for those that are
    // left.
    if (_watches.erase(number) && _socket) _socket->Send(Value::MapOf({{"endWatch", number}}).ToJson());
}

void CloudWire::Connection::Ask(int number, Watching& watch) {
    watch.IsRefused = false;
    // A copy, so that the waiting time isn't added to the kept query. A watch that had to wait 3 s
    // for its connection passes 3000.
    CloudQuery query = watch.Query;
    // The window is that of its first start, however late the town hears of it.
    if (!watch.HasBegun) query.AskedBefore(std::chrono::duration_cast<milliseconds>(Now() - watch.Since).count());
    // Uses the latest token, not the one the watch began with, which may have been renewed since.
    _socket->Send(Value::MapOf({{"watch", number}, {"token", _token}, {"query", query.ToValue()}}).ToJson());
}

// Who is signed in anew goes on watching what is his.
void CloudWire::Connection::UseToken(const std::string& token) {
    // An empty token belongs to a call without a session and doesn't replace the one in use.
    if (token.empty() || token == _token) return;
    _token = token;
    for (auto& [number, watch] : _watches)
        if (watch.IsRefused && _socket) Ask(number, watch);
}

void CloudWire::Connection::HearChanges(int number, const Value& message) {
    const auto found = _watches.find(number);
    const Value *changes = message.Find("changes"), *time = message.Find("time");
    if (found == _watches.end() || !changes) return;
    Watching& watch = found->second;
    DocumentSnapshot snapshot = DocumentSnapshot::FromValue(*changes);
    // Only a full list has a time; without one these are changes to what is already known.
    if (time && time->Integer()) {
        // All documents there are: what was seen before the connection broke is no news.
        std::map<std::string, Value> before = std::exchange(watch.Seen, {});
        // If A1, B1 and C1 were seen and the town now lists A1, B2 and D1, then A is dropped, B
        // becomes Modified and D stays as the town sent it. C is left in `before` and is told as
        // Removed below.
        std::erase_if(snapshot.Changes, [&](DocumentChange& change) {
            watch.Seen.emplace(change.Id, change.Document);
            const auto known = before.extract(change.Id);
            if (known) change.Change = DocumentChange::Kind::Modified;
            return known && known.mapped() == change.Document;
        });
        for (auto& [id, document] : before) snapshot.Changes.push_back({DocumentChange::Kind::Removed, id, std::move(document)});
        // Comes after the removals were added, so that they are sorted with the rest.
        watch.Query.Sort(snapshot);
        watch.Query.FixTimes(*time->Integer());
        // The first list is passed on even when empty, since it tells the watcher that there are
        // no documents. Later an empty one means that nothing changed during the break.
        if (std::exchange(watch.HasBegun, true) && snapshot.Changes.empty()) return;
    } else {
        // Keeps `Seen` up to date, or the next full list would be compared with old documents.
        for (const DocumentChange& change : snapshot.Changes)
            if (change.Change == DocumentChange::Kind::Removed) watch.Seen.erase(change.Id);
            else watch.Seen.insert_or_assign(change.Id, change.Document);
    }
    _watcher(number, std::move(snapshot));
}

// --- the end ---

void CloudWire::Connection::Finish(std::function<void()> ended) {
    // Without a connection no answer can be expected soon, so the end isn't held up.
    if (_asked.empty() || !_socket) return ended();
    _whenAnswered = std::move(ended);
}

void CloudWire::Connection::End() {
    // Set first, because closing the socket and cancelling the timers wake both coroutines, which
    // leave their loops when they see it. Calls still open are dropped without an answer.
    _isEnding = true;
    _whenAnswered = {};
    _asked.clear();
    _watches.clear();
    if (_socket) _socket->Close();
    _rest.cancel();
    _second.cancel();
}

// --- the game's side ---

template <class Work>
void CloudWire::Post(Work work) {
    // The work holds the connection and not the wire. Work posted by one thread runs in the order
    // in which it was posted.
    asio::post(_thread->Context, [connection = _connection, work = std::move(work)]() mutable { work(*connection); });
}

CloudWire::CloudWire(CloudAddress address, Watcher watcher)
    : _thread(NetworkThread::Get()), _connection(std::make_shared<Connection>(_thread->Context, std::move(address), std::move(watcher))) {
    asio::co_spawn(_thread->Context, [connection = _connection] { return connection->Live(); }, asio::detached);
    asio::co_spawn(_thread->Context, [connection = _connection] { return connection->FailLateCalls(); }, asio::detached);
}

// Must not run on the network's thread, such as from within an answer: it waits for work that is
// done there.
CloudWire::~CloudWire() {
    constexpr seconds ForAnswers(2);
    // Shared, since an answer may still fulfil the first promise after the wait for it was given
    // up.
    const auto answered = std::make_shared<std::promise<void>>(), ended = std::make_shared<std::promise<void>>();
    Post([answered](Connection& connection) { connection.Finish([answered] { answered->set_value(); }); });
    answered->get_future().wait_for(ForAnswers);
    Post([ended](Connection& connection) {
        connection.End();
        ended->set_value();
    });
    // Has no time limit: only after End is it certain that neither watcher nor answers are called
    // any more.
    ended->get_future().wait();
}

void CloudWire::Call(Request request, Answer answer) {
    Post([request = std::move(request), answer = std::move(answer)](
             Connection& connection) mutable { connection.Call(request, std::move(answer)); });
}

void CloudWire::Watch(int number, const std::string& token, CloudQuery query) {
    Post([number, token, query = std::move(query)](Connection& connection) mutable { connection.Watch(number, token, std::move(query)); });
}

void CloudWire::EndWatch(int number) {
    Post([number](Connection& connection) { connection.EndWatch(number); });
}

}
