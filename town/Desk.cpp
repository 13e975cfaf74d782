#include "town/Desk.h"

#include "engine/object/Guard.h"

namespace Town {

// How long a change by another town with the same data may go unnoticed.
static constexpr auto LookInterval = std::chrono::milliseconds(10);
// What came meanwhile is done together, so that a crowd is told of many changes at once; but nobody waits long for others' jobs.
static constexpr std::size_t MostAtOnce = 20;

Desk::Desk(const Engine::CloudBackend::Settings& settings, Teller tellChanges)
    : _backend(settings), _tellChanges(std::move(tellChanges)), _thread([this] { Work(); }) {}

void Desk::Close() {
    {
        const std::lock_guard lock(_mutex);
        _isClosing = true;
    }
    _hasJobs.notify_one();
    if (_thread.joinable()) _thread.join();
}

void Desk::Do(Job job) {
    const std::lock_guard lock(_mutex);
    if (_isClosing) return;
    _jobs.push_back(std::move(job));
    _hasJobs.notify_one();
}

void Desk::Work() {
    std::unique_lock lock(_mutex);
    while (!_isClosing || !_jobs.empty()) {
        if (_jobs.empty()) _hasJobs.wait_for(lock, LookInterval);
        std::vector<Job> jobs;
        while (!_jobs.empty() && jobs.size() < MostAtOnce) {
            jobs.push_back(std::move(_jobs.front()));
            _jobs.pop_front();
        }
        lock.unlock();
        Finish(jobs);
        lock.lock();
    }
}

void Desk::Finish(const std::vector<Job>& jobs) {
    const auto guard = [](const auto& action) { Engine::Guard(action, [] { return "the town's desk"; }); };
    std::vector<std::function<void()>> results;
    for (const Job& job : jobs) guard([&] { results.push_back(job(_backend)); });
    guard([&] { _tellChanges(_backend.TakeChanges()); });
    for (const auto& tell : results) guard(tell);
}

}
