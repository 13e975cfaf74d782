/*
 * Runs the backend within the game's own process. Calls and watches become pieces of work in a
 * queue, done by Serve on a thread of its own or, without one, by OnFrame. The backend is opened
 * by the first work that needs it; until that succeeds, watches and patient calls lie in
 * `_waiting`. Look passes on what has changed and tries to open the backend again. With a thread,
 * the mutex guards just the queue and `_isEnding`, while the backend is left to whoever does the
 * work.
 */
#include "engine/cloud/EmbeddedCloud.h"

#include "engine/object/Guard.h"

namespace Engine {

// How long a change that another game wrote may go unnoticed.
static constexpr auto LookInterval = std::chrono::milliseconds(100);
static constexpr auto BetweenTries = std::chrono::seconds(1);

EmbeddedCloud::EmbeddedCloud(CloudBackend::Settings settings, bool hasThread, Watcher watcher, bool (*isLost)())
    : _settings(std::move(settings)), _watcher(std::move(watcher)), _isLost(isLost) {
    if (hasThread) _thread = std::thread([this] { Serve(); });
}

EmbeddedCloud::~EmbeddedCloud() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasWork.notify_one();
    if (_thread.joinable()) _thread.join();
    // Without a thread, what was asked since the last frame is done here. With one the queue is
    // empty by now, as Serve leaves only then.
    for (const Work& work : _work) work();
}

void EmbeddedCloud::Call(Request request, Answer answer) {
    const bool isPatient = request.IsPatient;
    const auto ask = [this, request = std::move(request), answer] {
        CloudResult<Value> result;
        try {
            result.Value = _backend->Call(request.Token, request.Function, request.Payload);
        } catch (...) {
            result = CloudFault::Of(std::current_exception());
        }
        // Watchers hear of the changes before the caller has his answer.
        Look();
        answer(std::move(result));
    };
    Do([this, isPatient, ask, answer] {
        if (IsOpen()) ask();
        else if (isPatient) _waiting.push_back(ask);
        else answer(CloudFault::OfConnection(CloudFault::Connection::NotMade));
    });
}

void EmbeddedCloud::Watch(int number, const std::string& token, CloudQuery query) {
    const auto watch = [this, number, token, query = std::move(query)] {
        Guard([&] { _backend->Watch(number, token, query); }, [&] { return "watching " + query.Collection(); });
    };
    Do([this, watch] {
        if (IsOpen()) watch();
        else _waiting.push_back(watch);
    });
}

void EmbeddedCloud::EndWatch(int number) {
    Do([this, number] {
        if (_backend) _backend->EndWatch(number);
    });
}

void EmbeddedCloud::OnFrame() {
    if (_thread.joinable()) return;
    // Takes the whole queue out first: what the work itself asks for goes into a new one and waits
    // for the next frame.
    for (const Work& work : std::exchange(_work, {})) {
        work();
        Look();
    }
    Look();
}

void EmbeddedCloud::Do(Work work) {
    const std::lock_guard lock(_mutex);
    _work.push_back(std::move(work));
    _hasWork.notify_one();
}

void EmbeddedCloud::Serve() {
    std::unique_lock lock(_mutex);
    while (!_isEnding || !_work.empty()) {
        // Wakes after the interval even without work, so that Look finds what others have written.
        if (_work.empty()) _hasWork.wait_for(lock, LookInterval);
        const Work work = _work.empty() ? Work() : std::move(_work.front());
        if (work) _work.pop_front();
        // Work runs without the lock, so that Do doesn't have to wait for it and the work may
        // itself ask for more.
        lock.unlock();
        if (work) work();
        Look();
        lock.lock();
    }
}

void EmbeddedCloud::Look() {
    // Without these tries, what waits would lie there until the next call or watch.
    if (!_waiting.empty() && std::chrono::steady_clock::now() - _lastTry >= BetweenTries) IsOpen();
    if (!_backend || (_isLost && _isLost())) return;
    try {
        for (const WatchedChanges& changes : _backend->TakeChanges())
            for (const int watch : changes.Watches) _watcher(watch, changes.Snapshot);
    } catch (const std::exception&) {
        // Another game holds the file for long: the next look finds the same changes.
    }
}

bool EmbeddedCloud::IsOpen() {
    if (_backend) return true;
    _lastTry = std::chrono::steady_clock::now();
    try {
        _backend = std::make_unique<CloudBackend>(_settings);
    } catch (const std::exception& error) {
        // Only the first failure is reported, however many tries follow.
        if (!std::exchange(_hasReported, true)) Errors::Report(error, "the town's data");
        return false;
    }
    // Done before the work that asked for the backend, which keeps the order. The list is emptied
    // first, so that Look, called from this work, finds nothing waiting.
    for (const Work& work : std::exchange(_waiting, {})) work();
    return true;
}

}
