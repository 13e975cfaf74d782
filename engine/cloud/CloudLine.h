#pragma once
#include "engine/cloud/CloudService.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

namespace Engine {

// The line between the game and its backend, which works on a thread of its own. Requests are done one after another;
// their answers, and before them the snapshots that they cause, are handed over on the main thread in a later frame. Without
// a thread (tests) the work is done there too.
class CloudLine {
public:
    using Work = std::function<void(CloudService& backend)>;
    using Opening = std::function<std::unique_ptr<CloudService>()>;
    using Watcher = void (*)(int watch, const DocumentSnapshot& snapshot);

    // `open` is called with the first request, and again after an error.
    CloudLine(Opening open, bool hasThread, Watcher watcher);
    // Finishes the work that was asked for, so that nothing is lost; answers don't come any more.
    ~CloudLine();

    // `answer` gets the error that left the work, or none.
    void Send(Work work, std::function<void(std::exception_ptr error)> answer);
    void Deliver();
    // While it is lost nothing is heard. What changed meanwhile comes afterwards.
    void SetLost(bool isLost) { _isLost = isLost; }

private:
    struct Request {
        int Frame;
        Work Do;
        std::function<void(std::exception_ptr)> Answer;
    };
    struct Delivery {
        int Frame;
        std::function<void()> Run;
    };
    void Serve();
    void Do(Request request);
    void Look(int frame);
    void Push(int frame, std::function<void()> run);

    Opening _open;
    std::unique_ptr<CloudService> _backend;
    Watcher _watcher;
    std::atomic<bool> _isLost = false;

    std::mutex _mutex;
    std::condition_variable _hasWork;
    std::deque<Request> _requests;
    std::deque<Delivery> _deliveries;
    bool _isEnding = false;
    std::thread _thread;
};

}
