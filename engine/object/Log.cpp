/*
 * Writes lines to standard error under a lock, then passes them to the listeners: at once on the
 * main thread, otherwise through FromThreads, which the frame loop empties. Quiet only holds back
 * info lines from standard error; listeners still get them. The list of listeners is not locked,
 * so it belongs to the main thread.
 */
#include "engine/object/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

namespace {

struct Line {
    LogLevel Level;
    std::string Text, StackTrace;
};

// Never destroyed: a detached thread may write while the process ends.
struct State {
    std::mutex Mutex;
    std::vector<Line> FromThreads;
    std::vector<Log::Listener> Listeners;
    std::thread::id MainThread = std::this_thread::get_id();
    bool Quiet = false;
};

State& Get() {
    static auto& state = *new State();
    return state;
}

// Before main, so that the first line of another thread isn't taken for the main thread's.
[[maybe_unused]] const State& noteMainThread = Get();

void Deliver(const Line& line) {
    // A copy, so that a listener may add or remove listeners.
    const auto listeners = Get().Listeners;
    for (const auto listener : listeners) listener(line.Level, line.Text, line.StackTrace);
}

}

void Log::Write(LogLevel level, const std::string& text, const std::string& stackTrace) {
    static constexpr const char* Names[] = {"info", "warning", "error", "exception"};
    State& state = Get();
    Line line{level, text, stackTrace};
    {
        const std::lock_guard lock(state.Mutex);
        if (!state.Quiet || level != LogLevel::Info) std::fprintf(stderr, "[%s] %s\n", Names[static_cast<int>(level)], text.c_str());
        if (std::this_thread::get_id() != state.MainThread) {
            state.FromThreads.push_back(std::move(line));
            return;
        }
    }
    // Outside the lock, because a listener that writes a line itself would otherwise block on it.
    Deliver(line);
}

void Log::AddListener(Listener listener) { Get().Listeners.push_back(listener); }
void Log::RemoveListener(Listener listener) { std::erase(Get().Listeners, listener); }
void Log::SetQuiet(bool quiet) { Get().Quiet = quiet; }

void Log::DeliverFromThreads() {
    std::vector<Line> lines;
    {
        const std::lock_guard lock(Get().Mutex);
        // Lines that come in from now on wait for the next call.
        lines.swap(Get().FromThreads);
    }
    for (const Line& line : lines) Deliver(line);
}

}
