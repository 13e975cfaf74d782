#include "town/Desk.h"

#include "engine/object/Guard.h"
#include "engine/object/Log.h"

namespace Town {

using Clock = std::chrono::steady_clock;

// How long a change by another town with the same data may go unnoticed.
static constexpr auto LookInterval = std::chrono::milliseconds(10);
// What came meanwhile is done together, so that a crowd is told of many changes at once; but nobody waits long for others' jobs.
static constexpr std::size_t MostAtOnce = 20;
static constexpr auto LongestAtOnce = std::chrono::milliseconds(10);
// A crowd can ask for minutes of work, and whoever starts the town again would wait for it, with all players.
static constexpr auto LongestClosing = std::chrono::seconds(3);

template <class Action>
static void GuardJob(const Action& action) {
    Engine::Guard(action, [] { return "the town's desk"; });
}

Desk::Desk(const Engine::CloudBackend::Settings& settings, Teller tellChanges)
    : _backend(settings), _tellChanges(std::move(tellChanges)), _thread([this] { Work(); }) {}

void Desk::Close() {
    {
        const std::lock_guard lock(_mutex);
        if (!std::exchange(_isClosing, true)) _end = Clock::now() + LongestClosing;
    }
    _hasJobs.notify_one();
    if (_thread.joinable()) _thread.join();
    _addresses.clear();  // the jobs hold connections, which end before the network does
}

void Desk::Do(const Row& row, Job job) {
    const std::lock_guard lock(_mutex);
    if (_isClosing) return;
    Address& address = _addresses[row.Address];
    address.Jobs[row.Visitor].push_back(std::move(job));
    address.Visitors.Wait(row.Visitor);
    _turns.Wait(row.Address);
    _hasJobs.notify_one();
}

void Desk::Work() {
    std::unique_lock lock(_mutex);
    while (!_isClosing || (!_turns.IsEmpty() && Clock::now() < _end)) {
        if (_turns.IsEmpty()) _hasJobs.wait_for(lock, LookInterval);
        Results results;
        const auto end = Clock::now() + LongestAtOnce;
        while (!_turns.IsEmpty() && results.size() < MostAtOnce && Clock::now() < end) DoNext(lock, results);
        lock.unlock();
        Tell(results);
        lock.lock();
    }
}

void Desk::DoNext(std::unique_lock<std::mutex>& lock, Results& results) {
    const std::string name = _turns.Next();
    Address& address = _addresses.at(name);
    // One whose job took long, perhaps by no fault of his, would else wait for as long as new neighbours keep coming.
    const int visitor = ++address.Served % 4 == 0 ? address.Visitors.Longest() : address.Visitors.Next();
    auto& jobs = address.Jobs.at(visitor);
    Job job = std::move(jobs.front());
    jobs.pop_front();
    lock.unlock();
    const auto begin = Clock::now();
    GuardJob([&] { results.push_back(job(_backend)); });
    job = {};
    const double time = std::chrono::duration<double>(Clock::now() - begin).count();
    lock.lock();
    const bool hasMore = !jobs.empty();
    if (!hasMore) address.Jobs.erase(visitor);
    address.Visitors.Return(visitor, time, hasMore);
    const bool isAwaited = !address.Visitors.IsEmpty();
    if (!isAwaited) _addresses.erase(name);
    _turns.Return(name, time, isAwaited);
}

void Desk::Tell(const Results& results) {
    GuardJob([&] {
        try {
            _tellChanges(_backend.TakeChanges());
            _isDeaf = false;
        } catch (const Engine::DatabaseError& error) {
            if (!std::exchange(_isDeaf, true))
                Engine::Log::Warning("Nobody hears of changes until the data can be read again: {0}", error.what());
        }
    });
    for (const auto& tell : results) GuardJob(tell);
}

}
