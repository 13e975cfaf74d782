/*
 * Turns a clock's nanoseconds into the times of a frame. BeginFrame measures once, and the getters
 * return its results until the next frame. Unscaled time takes the whole gap; game time takes a
 * capped and scaled part, which is also added to a debt of physics time. TakeFixedSteps pays that
 * debt in whole steps, and FixedFraction reads what is left, so it belongs after it.
 */
#include "engine/object/Time.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>

namespace Engine {

namespace {

constexpr std::int64_t TicksPerSecond = 10'000'000;
constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;

class RealClock final : public Clock {
public:
    std::int64_t Nanoseconds() const override {
        return std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }
    std::int64_t UtcTicks() const override {
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        return UnixEpochTicks + std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100;
    }
    std::int64_t LocalOffsetTicks(std::int64_t utcTicks) const override {
        const std::time_t seconds = (utcTicks - UnixEpochTicks) / TicksPerSecond;
        std::tm local{};
        // The offset is the one in force at the given moment, daylight saving included. One hour,
        // 3600 s, gives 36,000,000,000 ticks; a failed conversion counts as no offset.
        return localtime_r(&seconds, &local) ? local.tm_gmtoff * TicksPerSecond : 0;
    }
};

const RealClock realClock;
std::atomic<const Clock*> currentClock = &realClock;

struct Frame {
    int Number = 0;
    std::int64_t Started = 0;  // of the run
    std::int64_t Last = 0;
    std::int64_t GameLast = 0;  // the end of a pause, if that came after the last frame
    double Now = 0, UnscaledNow = 0;
    float Delta = 0, UnscaledDelta = 0, Scale = 1;
    double OwedPhysics = 0;
    bool HasStarted = false;
};
Frame frame;

// Whichever comes first, a frame, Reset or RealSinceStart, sets the origin. Without it the first
// frame would count everything since the clock's own zero.
void StartOnce() {
    if (frame.HasStarted) return;
    frame.HasStarted = true;
    frame.Started = frame.Last = frame.GameLast = Clock::Current().Nanoseconds();
}

}

const Clock& Clock::Current() { return *currentClock.load(); }
// Keeps just the pointer, so a clock set here must outlive its use.
void Clock::SetCurrent(const Clock* clock) { currentClock = clock ? clock : &realClock; }

int Time::FrameNumber() { return frame.Number; }
double Time::Now() { return frame.Now; }
float Time::Delta() { return frame.Delta; }
double Time::UnscaledNow() { return frame.UnscaledNow; }
float Time::UnscaledDelta() { return frame.UnscaledDelta; }
float Time::Scale() { return frame.Scale; }
// Zero stops game time; a negative scale becomes zero, so game time can't run backwards.
void Time::SetScale(float scale) { frame.Scale = std::max(scale, 0.0f); }

// Also puts the scale back to 1 and drops owed physics time. The current clock stays.
void Time::Reset() {
    frame = {};
    StartOnce();
}

double Time::RealSinceStart() {
    StartOnce();
    return static_cast<double>(Clock::Current().Nanoseconds() - frame.Started) * 1e-9;
}

// Moves the starting point of game time alone. After a pause of 10 s and a frame of 0.02 s,
// unscaled time grows by 10.02 s, but the game by 0.02 s at scale 1.
void Time::LeaveOutPause() { frame.GameLast = Clock::Current().Nanoseconds(); }

void Time::BeginFrame() {
    StartOnce();
    const std::int64_t now = Clock::Current().Nanoseconds();
    // A clock that reads less than before, such as one newly set, counts as no time passed.
    const auto secondsSince = [now](std::int64_t then) { return static_cast<double>(std::max<std::int64_t>(now - then, 0)) * 1e-9; };
    const double passed = secondsSince(frame.Last);
    const double played = secondsSince(frame.GameLast);
    frame.Last = frame.GameLast = now;
    ++frame.Number;
    frame.UnscaledDelta = static_cast<float>(passed);
    frame.UnscaledNow += passed;
    // After a long stall the game goes on where it was, not half a minute later.
    const double scaled = std::min(played, 1.0 / 3.0) * static_cast<double>(frame.Scale);
    frame.Delta = static_cast<float>(scaled);
    frame.Now += scaled;
    // Owed in game time: at scale 0 no new steps fall due, and a long stall at scale 1 adds a
    // third of a second, 16 or 17 steps with what was left over.
    frame.OwedPhysics += scaled;
}

int Time::TakeFixedSteps() {
    // The tiny allowance keeps a stepped clock of exactly 0.02 s at one step a frame.
    constexpr double Step = 0.02;
    // With 0.05 s owed this gives 2 steps and leaves 0.01 s, which FixedFraction reads as 0.5. The
    // allowance can leave a debt just below zero, which is why FixedFraction clamps.
    const int steps = static_cast<int>(frame.OwedPhysics / Step + 1e-6);
    frame.OwedPhysics -= steps * Step;
    return steps;
}

float Time::FixedFraction() { return std::clamp(static_cast<float>(frame.OwedPhysics) / FixedStep, 0.0f, 1.0f); }

}
