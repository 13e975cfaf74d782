/*
 * Measures the processor time that the looping thread spends on each frame and notes which named
 * pieces of work took part of it. BeginFrame opens a record, Work objects add to it when they are
 * destroyed, and EndFrame closes it. Tell sorts a copy, so the records keep their order.
 */
#include "engine/object/SlowFrames.h"

#include "engine/object/Time.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <vector>

namespace Engine {

namespace {

struct Frame {
    int Number = 0;
    double Milliseconds = 0;
    std::string Works;
};
std::vector<Frame> frames;
// Of the frame that runs. Only its own thread has one.
thread_local Frame* current = nullptr;
bool isWatching = false;

// What takes less explains nothing.
constexpr double LeastMilliseconds = 1;

// Processor time of the calling thread: sleeping or waiting for another thread adds nothing.
double Worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

std::string Figure(double milliseconds) {
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", milliseconds);
    return text;
}

}

void SlowFrames::Watch() { isWatching = true; }

void SlowFrames::BeginFrame() {
    if (!isWatching) return;
    // Growing the list may move older records, but it grows nowhere else, so the pointer stays
    // valid until EndFrame clears it.
    current = &frames.emplace_back(Frame{Time::FrameNumber()});
    // Starts at minus the time so far, so that adding the time at the end leaves the difference:
    // -120 + 137.5 gives 17.5 ms.
    current->Milliseconds = -Worked();
}

void SlowFrames::EndFrame() {
    if (!current) return;
    current->Milliseconds += Worked();
    current = nullptr;
}

SlowFrames::Work::Work(std::string_view name, std::string_view object) {
    if (!current) return;
    _name = name;
    if (!object.empty()) _name.append(" ").append(object);
    _start = Worked();
}

SlowFrames::Work::~Work() {
    if (_start < 0 || !current) return;
    const double milliseconds = Worked() - _start;
    // Work inside other work is noted first, and its time is contained in the outer one's, too.
    if (milliseconds >= LeastMilliseconds) current->Works += "  " + _name + " " + Figure(milliseconds);
}

std::string SlowFrames::Tell(int count) {
    std::vector<Frame> slowest = frames;
    std::stable_sort(slowest.begin(), slowest.end(), [](const Frame& a, const Frame& b) { return a.Milliseconds > b.Milliseconds; });
    slowest.resize(std::min(slowest.size(), static_cast<std::size_t>(count)));
    std::string text;
    for (const Frame& frame : slowest)
        text += Figure(frame.Milliseconds) + " ms in frame " + std::to_string(frame.Number) + ":" + frame.Works + "\n";
    return text;
}

}
