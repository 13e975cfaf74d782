#pragma once
#include "engine/cloud/CloudBackend.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Town {

// Where the town's data are worked on: one job after another, on a thread of its own.
class Desk {
public:
    // Does its work at once, and returns what tells the result. Before that happens, all who watch are told what the job has changed.
    using Job = std::function<std::function<void()>(Engine::CloudBackend&)>;
    using Teller = std::function<void(const std::vector<Engine::WatchedChanges>&)>;

    Desk(const Engine::CloudBackend::Settings& settings, Teller tellChanges);
    ~Desk() { Close(); }
    void Do(Job job);
    // Finishes all jobs. No further ones are taken.
    void Close();

private:
    void Work();
    void Finish(const std::vector<Job>& jobs);

    Engine::CloudBackend _backend;
    const Teller _tellChanges;
    std::mutex _mutex;
    std::condition_variable _hasJobs;
    std::deque<Job> _jobs;
    bool _isClosing = false;
    std::thread _thread;
};

}
