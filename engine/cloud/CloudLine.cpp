#include "engine/cloud/CloudLine.h"

#include "engine/object/Guard.h"
#include "engine/object/Time.h"

namespace Engine {

CloudLine::CloudLine(const Opening& open, Watcher watcher)
    : _service(open([this, watcher](int watch, DocumentSnapshot snapshot) {
          Push(-1, [watcher, watch, snapshot = std::move(snapshot)] { watcher(watch, snapshot); });
      })) {}

CloudService::Answer CloudLine::Later(CloudService::Answer answer) {
    return [this, frame = Time::FrameNumber(), answer = std::move(answer)](
               CloudResult<Value> result) { Push(frame, [answer, result = std::move(result)] { answer(result); }); };
}

void CloudLine::Push(int frame, std::function<void()> run) {
    const std::lock_guard lock(_mutex);
    _deliveries.push_back({frame, std::move(run)});
}

void CloudLine::Deliver() {
    _service->OnFrame();
    const int frame = Time::FrameNumber();
    std::unique_lock lock(_mutex);
    while (!_deliveries.empty() && _deliveries.front().Frame < frame) {
        const Delivery delivery = std::move(_deliveries.front());
        _deliveries.pop_front();
        lock.unlock();
        Guard(delivery.Run, [] { return "an answer of the backend"; });
        lock.lock();
    }
}

}
