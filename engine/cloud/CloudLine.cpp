/*
 * Queues what the service says, from any thread, and runs it in Deliver on the main thread.
 * Snapshots carry frame -1 and so are due at once, answers only after the frame of their request.
 */
#include "engine/cloud/CloudLine.h"

#include "engine/object/Guard.h"
#include "engine/object/Time.h"

namespace Engine {

CloudLine::CloudLine(const Opening& open, Watcher watcher)
    : _service(open([this, watcher](int watch, DocumentSnapshot snapshot) {
          Push(-1, [watcher, watch, snapshot = std::move(snapshot)] { watcher(watch, snapshot); });
      })) {}

CloudService::Answer CloudLine::Later(CloudService::Answer answer) {
    const int question = ++_lastQuestion;
    // Only the number travels with the service's answer, which may be given once: the first takes
    // the entry away.
    _asked.emplace(question, std::move(answer));
    return [this, question, frame = Time::FrameNumber()](CloudResult<Value> result) {
        Push(frame, [this, question, result = std::move(result)] { _asked.extract(question).mapped()(result); });
    };
}

void CloudLine::Push(int frame, std::function<void()> run) {
    const std::lock_guard lock(_mutex);
    _deliveries.push_back({frame, std::move(run)});
}

void CloudLine::Deliver() {
    _service->OnFrame();
    const int frame = Time::FrameNumber();
    std::unique_lock lock(_mutex);
    // One that isn't due holds back all behind it, which keeps the order.
    while (!_deliveries.empty() && _deliveries.front().Frame < frame) {
        const Delivery delivery = std::move(_deliveries.front());
        _deliveries.pop_front();
        lock.unlock();
        Guard(delivery.Run, [] { return "an answer of the backend"; });
        lock.lock();
    }
}

}
