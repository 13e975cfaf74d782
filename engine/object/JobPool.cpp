/*
 * Runs work on a set of threads and hands the results back in the order given. Each job sits in
 * Given until it is handed over, and with threads also in Waiting until one takes it. One mutex
 * guards both lists and the done flags, and one condition wakes the threads that want work as well
 * as FinishAll, which wants results.
 */
#include "engine/object/JobPool.h"

#include "engine/object/Guard.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

namespace {

struct Job {
    std::function<void()> Work, Finish;
    bool IsDone = false;
};

struct State {
    std::mutex Mutex;
    std::condition_variable Changed;
    std::deque<std::shared_ptr<Job>> Waiting;  // for a thread
    std::deque<std::shared_ptr<Job>> Given;    // in order, until handed over
    std::vector<std::thread> Threads;
    bool IsStopping = false;
};
State& Get() {
    static auto& state = *new State();
    return state;
}

// Failed work is reported and still counts as done, so its Finish runs too and must cope with
// missing results.
void Do(Job& job) {
    Guard(job.Work, [] { return "a job"; });
}

void Serve() {
    State& state = Get();
    std::unique_lock lock(state.Mutex);
    while (true) {
        state.Changed.wait(lock, [&] { return state.IsStopping || !state.Waiting.empty(); });
        if (state.IsStopping) return;
        const auto job = std::move(state.Waiting.front());
        state.Waiting.pop_front();
        lock.unlock();
        Do(*job);
        lock.lock();
        job->IsDone = true;
        state.Changed.notify_all();
    }
}

}

void JobPool::Run(std::function<void()> work, std::function<void()> finish) {
    State& state = Get();
    auto job = std::make_shared<Job>(Job{std::move(work), std::move(finish)});
    const std::lock_guard lock(state.Mutex);
    state.Given.push_back(job);
    // Without threads the job stays in Given alone and HandOver does its work.
    if (!state.Threads.empty()) state.Waiting.push_back(std::move(job));
    state.Changed.notify_all();
}

static void HandOver(bool waits) {
    State& state = Get();
    std::unique_lock lock(state.Mutex);
    // Jobs that are given meanwhile come with the next frame.
    for (std::size_t count = state.Given.size(); count > 0 && !state.Given.empty(); --count) {
        const auto job = state.Given.front();
        if (state.Threads.empty() && !job->IsDone) {
            lock.unlock();
            Do(*job);
            lock.lock();
            job->IsDone = true;
        }
        if (waits) state.Changed.wait(lock, [&] { return job->IsDone; });
        // An unfinished job at the front holds back finished ones behind it, which keeps the
        // order.
        if (!job->IsDone) return;
        state.Given.pop_front();
        // Unlocked, so that Finish may give new jobs: Run takes the same mutex.
        lock.unlock();
        Guard(job->Finish, [] { return "the end of a job"; });
        lock.lock();
    }
}

void JobPool::Deliver() { HandOver(false); }
void JobPool::FinishAll() { HandOver(true); }

bool JobPool::HasThreads() { return !Get().Threads.empty(); }

void JobPool::Start(int threads) {
    Get().IsStopping = false;
    for (int i = 0; i < threads; ++i) Get().Threads.emplace_back(Serve);
}

void JobPool::Stop() {
    State& state = Get();
    {
        const std::lock_guard lock(state.Mutex);
        state.IsStopping = true;
        // Jobs that no thread has taken are dropped; one that is being done is completed, because
        // join waits for it, but its Finish is not called.
        state.Waiting.clear();
    }
    state.Changed.notify_all();
    for (auto& thread : state.Threads) thread.join();
    state.Threads.clear();
    state.Given.clear();
}

}
