#pragma once
#include "engine/cloud/CloudBackend.h"
#include "engine/cloud/CloudService.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

namespace Engine {

// The backend as a part of the game. It works on a thread of its own, where one request is done after another. Without one (tests) they are
// done with the next frame. While its data can't be opened it is like a server that can't be reached.
class EmbeddedCloud final : public CloudService {
public:
    // Other games may use the same folder at the same time.
    // While `isLost` says so nothing is heard, and what changed meanwhile comes afterwards.
    EmbeddedCloud(CloudBackend::Settings settings, bool hasThread, Watcher watcher, bool (*isLost)() = nullptr);
    ~EmbeddedCloud() override;

    void Call(Request request, Answer answer) override;
    void Watch(int number, const std::string& token, CloudQuery query) override;
    void EndWatch(int number) override;
    void OnFrame() override;

private:
    using Work = std::function<void()>;
    void Do(Work work);
    void Serve();
    void Look();
    // Opens the data, with each request anew until that succeeds, and every second while anything waits: there may be room for them later.
    bool IsOpen();

    const CloudBackend::Settings _settings;
    const Watcher _watcher;
    bool (*const _isLost)();
    std::unique_ptr<CloudBackend> _backend;  // from the first request on
    std::vector<Work> _waiting;              // until it is there
    std::chrono::steady_clock::time_point _lastTry;
    bool _hasReported = false;

    std::mutex _mutex;
    std::condition_variable _hasWork;
    std::deque<Work> _work;
    bool _isEnding = false;
    std::thread _thread;
};

}
