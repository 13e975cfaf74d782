#include "engine/cloud/CloudLine.h"

#include "engine/object/Guard.h"
#include "engine/object/Time.h"

namespace Engine {

// How long a change that another game wrote may go unnoticed.
static constexpr auto LookInterval = std::chrono::milliseconds(100);

CloudLine::CloudLine(Opening open, bool hasThread, Watcher watcher) : _open(std::move(open)), _watcher(watcher) {
    if (hasThread) _thread = std::thread([this] { Serve(); });
}

CloudLine::~CloudLine() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasWork.notify_one();
    if (_thread.joinable()) _thread.join();
    for (Request& request : std::exchange(_requests, {})) Do(std::move(request));
}

void CloudLine::Send(Work work, std::function<void(std::exception_ptr)> answer) {
    const std::lock_guard lock(_mutex);
    _requests.push_back({Time::FrameNumber(), std::move(work), std::move(answer)});
    _hasWork.notify_one();
}

void CloudLine::Serve() {
    std::unique_lock lock(_mutex);
    while (!_isEnding || !_requests.empty()) {
        if (_requests.empty()) _hasWork.wait_for(lock, LookInterval);
        if (_requests.empty()) {
            lock.unlock();
            Look(-1);
            lock.lock();
            continue;
        }
        Request request = std::move(_requests.front());
        _requests.pop_front();
        lock.unlock();
        Do(std::move(request));
        lock.lock();
    }
}

void CloudLine::Do(Request request) {
    std::exception_ptr error;
    try {
        if (!_backend) _backend = _open();
        request.Do(*_backend);
    } catch (...) {
        error = std::current_exception();
    }
    Look(request.Frame);
    Push(request.Frame, [answer = std::move(request.Answer), error] { answer(error); });
}

void CloudLine::Look(int frame) {
    if (!_backend || _isLost) return;
    try {
        for (auto& [watch, snapshot] : _backend->TakeChanges())
            Push(frame, [watcher = _watcher, watch = watch, snapshot = std::move(snapshot)] { watcher(watch, snapshot); });
    } catch (const std::exception&) {
        // Another game holds the file for long: the next look finds the same changes.
    }
}

void CloudLine::Push(int frame, std::function<void()> run) {
    const std::lock_guard lock(_mutex);
    _deliveries.push_back({frame, std::move(run)});
}

void CloudLine::Deliver() {
    const int frame = Time::FrameNumber();
    std::unique_lock lock(_mutex);
    if (!_thread.joinable()) {
        while (!_requests.empty() && _requests.front().Frame < frame) {
            Request request = std::move(_requests.front());
            _requests.pop_front();
            lock.unlock();
            Do(std::move(request));
            lock.lock();
        }
        lock.unlock();
        Look(-1);
        lock.lock();
    }
    while (!_deliveries.empty() && _deliveries.front().Frame < frame) {
        const Delivery delivery = std::move(_deliveries.front());
        _deliveries.pop_front();
        lock.unlock();
        Guard(delivery.Run, [] { return "an answer of the backend"; });
        lock.lock();
    }
}

}
