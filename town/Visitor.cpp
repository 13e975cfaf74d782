/*
 * Serves one connection: each text from the socket is paid for from shared allowances, parsed as
 * JSON and turned into jobs at a desk, whose results go back as JSON. Calls queue with the visitor
 * and go to a desk a few at a time; each answer frees a place for the next. Watches live at the
 * main desk under two numbers, the visitor's own and one for the whole square, by which changes
 * find their way back to him. Jobs share ownership of the visitor, so a shared pointer must hold
 * him before Stay begins.
 */
#include "town/Visitor.h"

#include "engine/cloud/CloudResult.h"
#include "engine/object/Finally.h"
#include "engine/object/Guard.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>

#include <chrono>

namespace Town {

using Engine::CloudBackend, Engine::CloudQuery, Engine::FormatError, Engine::TextOf, Engine::Value;
using Clock = std::chrono::steady_clock;

static constexpr std::size_t LongestText = 5'000'000;  // a backup of 2 MB, in which each quotation mark is written as two
static constexpr std::size_t LargestValue = 100;       // about, in memory and without its text
// Holds for the whole text of a message without a call, so a query and its token must fit in it
// together.
static constexpr std::size_t LongestWatch = 1000;
// Twenty bounds two things: the watches he has, and the changes to them that still wait at the
// desk.
static constexpr std::size_t MostCalls = 100, MostWatches = 20;  // at once; games have five watches

// Long texts cost as much as many short questions, and a new guest stays for ever.
static double WeightOf(std::size_t size) { return 1 + static_cast<double>(size / 50'000); }
static constexpr double WeightOfNewGuest = 20;

// --- the square ---

void Square::TellChanges(const std::vector<Engine::WatchedChanges>& changes) {
    for (const auto& [watches, snapshot, isFirst] : changes) {
        // The tail is the same for all who watch this, so it is written once. A watcher with
        // Number 3 and Time 1700 first gets {"watch":3,"time":1700,"changes":...}, and later the
        // same without the time.
        const std::string text = ",\"changes\":" + snapshot.ToValue().ToJson() + "}";
        for (const int watch : watches) {
            const auto found = Watchers.find(watch);
            if (found == Watchers.end()) continue;
            const Watcher& watcher = found->second;
            const std::string time = isFirst ? ",\"time\":" + std::to_string(watcher.Time) : "";
            if (const auto visitor = watcher.Visitor.lock()) visitor->Tell("{\"watch\":" + std::to_string(watcher.Number) + time + text);
        }
    }
}

// --- what a visitor says ---

struct Visitor::Call {
    int Number;
    std::string Token, Function;
    Value Payload;
    // Taken from the socket's memory in HearCall and given back in Answer, so it must not change
    // between them.
    std::size_t Memory;
    double Weight;
    Clock::time_point Begin;
    bool ChecksPassword;
    // Stays empty for a password check or a call that failed; then the length of the answer costs
    // nothing.
    std::string Who;  // pays for the answer
};

// _name is made from _row, so _row must stay declared before it. Visitor number 7 starts as
// "visitor 7".
Visitor::Visitor(Square& square, std::shared_ptr<Engine::CloudSocket> socket, boost::asio::any_io_executor executor, std::string address)
    : _square(square),
      _socket(std::move(socket)),
      _executor(std::move(executor)),
      _row{std::move(address), ++square.LastVisitor},
      _name("visitor " + std::to_string(_row.Visitor)) {
    _socket->SetLongestText(LongestText);
}

// The next text is read only after this one is paid for and heard, so whoever sends too fast holds
// up only himself. An exception from any step ends the loop and leads to Leave.
boost::asio::awaitable<void> Visitor::Stay() {
    const auto self = shared_from_this();
    const Engine::Finally leave{[this] { Engine::Guard([this] { Leave(); }, [] { return "a visitor's leaving"; }); }};
    try {
        while (true) {
            std::string text = co_await _socket->Read();
            // Measured now, because the text is moved away before giveBack needs its size.
            const std::size_t size = text.size();
            const Engine::Finally giveBack{[&] { _socket->Memory().GiveBack(size); }};
            if (!_socket->Memory().Take(size)) throw FormatError("there is no room for it");
            co_await WaitUntilHeMaySay(size);
            Hear(Value::FromJson(std::exchange(text, {}), CloudBackend::MostValues), size);
        }
    } catch (const std::exception&) {
        // He has left, or is no game. What he said may hold a password, so nothing of it is written down.
    }
}

void Visitor::Leave() {
    // Changes of watches that still wait at the desk look at this and then do nothing.
    _hasLeft = true;
    _socket->Close();
    // Calls already at a desk have their own pointer and still run to their end.
    _calls.clear();
    // The watches belong to the main desk and have no lock, so they are cleared there and not
    // here.
    _square.MainDesk->Do(_row, [self = shared_from_this()](CloudBackend& backend) {
        for (const auto& [own, watch] : std::exchange(self->_watches, {})) {
            backend.EndWatch(watch.Number);
            self->_square.Watchers.erase(watch.Number);
        }
        if (self->_isPlayer) --self->_square.Players;
        return [] {};
    });
}

// Zero stands for whatever cannot be used: a number that is missing, not whole, or too large for
// an int, such as 3000000000. A call or watch numbered 0 is therefore not recognised.
static int NumberOf(const Value& message, std::string_view key) {
    const Value* number = message.Find(key);
    return number && number->Integer() && std::in_range<int>(*number->Integer()) ? static_cast<int>(*number->Integer()) : 0;
}

// Nobody is sent away for what others of his address say.
boost::asio::awaitable<void> Visitor::WaitUntilHeMaySay(std::size_t size) {
    const double weight = WeightOf(size);
    // WeightOf divides whole numbers, so below 50,000 bytes the weight is exactly 1. A text of
    // 120,000 bytes weighs 3 and goes by the address at once; a short one does so when his own
    // allowance is used up.
    if (weight == 1 && _square.ForQuietVisitor.Take(std::to_string(_row.Visitor))) co_return;
    // Tries first and pauses only after a refusal. The wait suspends this coroutine, not the
    // thread, which can serve others meanwhile.
    for (boost::asio::steady_timer pause(_executor); !_square.ForAddress.Take(_row.Address, weight);) {
        pause.expires_after(std::chrono::milliseconds(100));
        co_await pause.async_wait(boost::asio::use_awaitable);
    }
}

// The first usable number decides, in the order call, watch, endWatch. A message that fits none
// throws, which ends the visit in Stay.
void Visitor::Hear(Value message, std::size_t size) {
    _hasSpoken = true;
    if (size > LongestWatch && !message.Find("call")) throw FormatError("only a call may be as long");
    if (const int call = NumberOf(message, "call")) HearCall(call, std::move(message), size);
    else if (const int watch = NumberOf(message, "watch")) HearWatch(watch, message);
    else if (const int ended = NumberOf(message, "endWatch")) HearEndWatch(ended);
    else throw FormatError("no game says this");
}

void Visitor::LeaveIfSilent() {
    if (!_hasSpoken) _socket->Close();
}

void Visitor::SendAway() {
    boost::asio::post(_executor, [self = shared_from_this()] { self->_socket->CloseWhenSent(); });
}

// --- calls ---

static Value Refusal(const char* message = "You ask too often. Take a breath.") {
    return Value::MapOf({{"success", false}, {"message", message}});
}

// There are two kinds of no: a request that is too long or comes too often is answered, and he may
// go on; too many calls at once throw and end the visit.
void Visitor::HearCall(int number, Value message, std::size_t size) {
    const auto refuse = [&](const Value& reason) { _socket->Send(Value::MapOf({{"answer", number}, {"value", reason}}).ToJson()); };
    const std::string function = TextOf(message, "function");
    if (size > CloudBackend::LongestRequest(function)) return refuse(Refusal("The request is too large."));
    const bool isNewGuest = function == "signInAnonymously", checksPassword = CloudBackend::ChecksPassword(function);
    const std::string account = checksPassword ? CloudBackend::NameOfAddress(TextOf(message, "payload.email")) : "";
    // Each allowance is touched only by its own kind of call. Passwords are counted by address and
    // account together, so tries at one account do not use up those for another.
    const bool isAllowed = (!isNewGuest || _square.ForNewGuests.Take(_row.Address)) &&
        (!checksPassword || _square.ForPassword.Take(_row.Address + " " + account));
    if (!isAllowed) return refuse(Refusal());
    // A short request for a new guest weighs 1 + 20 = 21.
    const double weight = WeightOf(size) + (isNewGuest ? WeightOfNewGuest : 0);
    const std::size_t memory = size + CloudBackend::MostValues * LargestValue;
    const auto call = std::make_shared<Call>(
        Call{number, TextOf(message, "token"), function, std::move(message["payload"]), memory, weight, Clock::now(), checksPassword, {}});
    // The count is tested first, so a call that finds the queue full takes no memory. Calls at a
    // desk have left _calls: a hundred may wait here besides those.
    if (_calls.size() >= MostCalls || !_socket->Memory().Take(memory)) throw FormatError("no game asks so much at once");
    _calls.push_back(call);
    BringCallsToDesk();
}

// Only a few at a time, so that nobody else waits for all that one has to ask.
void Visitor::BringCallsToDesk() {
    constexpr int Most = 4;
    // With six calls waiting and one at the desk, three go now and three stay until Answer calls
    // this again.
    for (; !_calls.empty() && _callsAtDesk < Most; _calls.pop_front()) {
        ++_callsAtDesk;
        const auto call = _calls.front();
        (call->ChecksPassword ? _square.PasswordDesk : _square.MainDesk)
            ->Do(_row, [self = shared_from_this(), call](CloudBackend& backend) {
                Value answer = Value::MapOf({{"answer", call->Number}});
                try {
                    // MayAsk and _name are used only at the main desk, so a job at the password
                    // desk leaves both alone; its allowance was taken in HearCall.
                    const bool mayAsk = call->ChecksPassword || self->MayAsk(backend, call->Token, call->Weight);
                    answer["value"] = mayAsk ? backend.Call(call->Token, call->Function, call->Payload, self->_row.Address) : Refusal();
                    if (!call->ChecksPassword) call->Who = self->_name;
                } catch (...) {
                    // The right side of the assignment above is worked out first, so after a throw
                    // there is no "value", and the game finds "fault" and "message" instead.
                    const auto fault = Engine::CloudFault::Of(std::current_exception());
                    answer["fault"] = fault.TypeName;
                    answer["message"] = fault.Message;
                }
                return [self, call, answer = answer.ToJson()]() mutable { self->Answer(call, std::move(answer)); };
            });
    }
}

// Who he is, is looked up once: he uses the same token again and again, if it leads to somebody.
bool Visitor::MayAsk(CloudBackend& backend, const std::string& token, double weight) {
    // An empty token, or one that leads to nobody, leaves him the name he had. Only a token that
    // leads to somebody is remembered, so another is looked up each time.
    if (!token.empty() && token != _token) {
        const std::string user = backend.Restore(token).UserId;
        if (!user.empty()) {
            _token = token;
            // Counted once for each connection, even if he later signs in as somebody else; Leave
            // takes it back.
            if (!std::exchange(_isPlayer, true)) ++_square.Players;
            // From here on all connections of this user draw on one allowance.
            _name = user;
        }
    }
    return _square.ForUser.Take(_name, weight);
}

void Visitor::Answer(const std::shared_ptr<Call>& call, std::string answer) {
    // Begin was set in HearCall, so the time includes the wait in _calls and at the desk.
    const std::chrono::duration<double, std::milli> time = Clock::now() - call->Begin;
    {
        const std::lock_guard lock(_square.TimesMutex);
        _square.Times.push_back(time.count());
    }
    // The question has already paid the first unit: an answer below 50,000 bytes costs nothing
    // more, one of 120,000 costs 3 - 1 = 2. It goes out whatever Take returns.
    if (!call->Who.empty()) _square.ForUser.Take(call->Who, WeightOf(answer.size()) - 1);
    Tell(std::move(answer));
    // _calls and _callsAtDesk have no lock and are used on _executor, so the place is freed there.
    boost::asio::post(_executor, [self = shared_from_this(), call] {
        self->_socket->Memory().GiveBack(call->Memory);
        --self->_callsAtDesk;
        self->BringCallsToDesk();
    });
}

// --- watches ---

void Visitor::ChangeWatches(Desk::Job change) {
    // Counted up here and down at the desk, hence atomic. The twenty-first waiting change ends the
    // visit.
    if (++_changesAtDesk > MostWatches) throw FormatError("no game changes what it watches so often");
    _square.MainDesk->Do(_row, [self = shared_from_this(), change = std::move(change)](CloudBackend& backend) {
        --self->_changesAtDesk;
        // What nobody waits to see is not looked for: until then his neighbours would lack his place.
        return self->_hasLeft ? [] {} : change(backend);
    });
}

void Visitor::HearWatch(int number, const Value& message) {
    const Value* given = message.Find("query");
    auto query = CloudQuery::FromValue(given ? *given : Value());
    // The message is gone by the time the desk comes to this, so the job keeps its own token and
    // query.
    ChangeWatches([self = shared_from_this(), number, token = TextOf(message, "token"), query = std::move(query)](CloudBackend& backend) {
        const auto refuse = [self, number] { self->Tell("{\"refused\":" + std::to_string(number) + "}"); };
        // A number used again replaces its watch. This happens before he is asked to pay, so the
        // old watch is gone even if the new one is refused.
        self->EndWatch(backend, number);
        // Each line that is said costs as much as there are watches for it, so nobody has two for the same.
        const auto isSame = [&](const auto& each) {
            return each.second.Collection == query.Collection() && each.second.Texts == query.WantedTexts();
        };
        if (const auto older = std::ranges::find_if(self->_watches, isSame); older != self->_watches.end())
            self->EndWatch(backend, older->first);
        // One moment serves twice: it fixes the times in the query, and the game gets it with the
        // first changes.
        const std::int64_t now = backend.Now();
        CloudQuery fixed = query;
        fixed.FixTimes(now);
        // Two visitors may both have a watch 1, so the square gives numbers of its own.
        const int watch = ++self->_square.LastWatch;
        try {
            // Whatever this watch replaces has already ended: one who has twenty and uses a number
            // again counts nineteen here.
            if (!self->MayAsk(backend, token, 1) || self->_watches.size() >= MostWatches) return std::function<void()>(refuse);
            backend.Watch(watch, token, std::move(fixed));
            self->_watches[number] = {watch, query.Collection(), query.WantedTexts()};
            // Must be entered before TellChanges, which finds him through Watchers; otherwise he
            // would miss his first changes.
            self->_square.Watchers[watch] = {self, number, now};
            self->_square.TellChanges(backend.TakeChanges());  // he sees all there is: that takes his time, not the others'
        } catch (const CloudBackend::Refusal&) {
            return std::function<void()>(refuse);
        } catch (const Engine::DatabaseError&) {
            return std::function<void()>([self] { self->SendAway(); });  // he comes back and asks again
        }
        return std::function<void()>([] {});
    });
}

void Visitor::HearEndWatch(int number) {
    ChangeWatches([self = shared_from_this(), number](CloudBackend& backend) {
        self->EndWatch(backend, number);
        return [] {};
    });
}

// A number he does not have is passed over. Otherwise it leads to the square's number, and his own
// map, the backend and Watchers forget the watch together.
void Visitor::EndWatch(CloudBackend& backend, int number) {
    const auto watch = _watches.extract(number);
    if (!watch) return;
    backend.EndWatch(watch.mapped().Number);
    _square.Watchers.erase(watch.mapped().Number);
}

}
