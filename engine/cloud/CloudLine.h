#pragma once
#include "engine/cloud/CloudService.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

namespace Engine {

// Brings what a service says, on whatever thread and at whatever moment, to the main thread: in the same order, and each answer in a later
// frame than its request.
class CloudLine {
public:
    using Opening = std::function<std::unique_ptr<CloudService>(CloudService::Watcher)>;
    using Watcher = void (*)(int watch, const DocumentSnapshot& snapshot);
    CloudLine(const Opening& open, Watcher watcher);

    CloudService& Service() { return *_service; }
    // An answer for the service that hands it over here. The given one never leaves the main thread, nor does what it holds.
    CloudService::Answer Later(CloudService::Answer answer);
    // Once a frame.
    void Deliver();

private:
    struct Delivery {
        int Frame;  // of the request
        std::function<void()> Run;
    };
    void Push(int frame, std::function<void()> run);

    std::map<int, CloudService::Answer> _asked;
    int _lastQuestion = 0;

    std::mutex _mutex;
    std::deque<Delivery> _deliveries;
    std::unique_ptr<CloudService> _service;  // ends first
};

}
