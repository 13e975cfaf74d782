#pragma once
#include "engine/cloud/CloudBackend.h"
#include "town/Turns.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace Town {

// Where the town's data are worked on: one job after another, on a thread of its own. Each visitor has a row, in which his jobs wait in their
// order. The desk takes from the row of whoever has used least of its time: first the address, since one may come in the shape of many, and of
// its visitors the one. So a quiet one waits neither for a loud one nor for his neighbours.
class Desk {
public:
    struct Row {
        std::string Address;
        int Visitor;
    };
    // Does its work at once, and returns what tells the result. Before that happens, all who watch are told what the job has changed.
    using Job = std::function<std::function<void()>(Engine::CloudBackend&)>;
    using Teller = std::function<void(const std::vector<Engine::WatchedChanges>&)>;

    Desk(const Engine::CloudBackend::Settings& settings, Teller tellChanges);
    ~Desk() { Close(); }
    void Do(const Row& row, Job job);
    // Finishes the jobs that wait, as far as a few seconds allow, and forgets the others. No further ones are taken.
    void Close();

private:
    // While somebody of it waits.
    struct Address {
        Turns<int> Visitors;
        std::unordered_map<int, std::deque<Job>> Jobs;
        int Served = 0;
    };
    using Results = std::vector<std::function<void()>>;
    void Work();
    void DoNext(std::unique_lock<std::mutex>& lock, Results& results);
    void Tell(const Results& results);

    Engine::CloudBackend _backend;
    const Teller _tellChanges;
    std::mutex _mutex;
    std::condition_variable _hasJobs;
    Turns<std::string> _turns;
    std::unordered_map<std::string, Address> _addresses;
    bool _isClosing = false;
    std::chrono::steady_clock::time_point _end;  // when it closes at the latest
    bool _isDeaf = false;                        // tries again and again, and has said so once
    std::thread _thread;
};

}
