#pragma once
#include <cstdint>

namespace Engine {

// Where time comes from. The real one reads the machine's clocks; tests step their own.
class Clock {
public:
    virtual ~Clock() = default;
    virtual std::int64_t Nanoseconds() const = 0;  // steady, from any start
    virtual std::int64_t UtcTicks() const = 0;     // 100 ns since 0001-01-01
    virtual std::int64_t LocalOffsetTicks(std::int64_t utcTicks) const = 0;

    // Any thread may read it.
    static const Clock& Current();
    static void SetCurrent(const Clock* clock);  // none: the real one
};

// The frame's clocks. They are fixed for a whole frame.
class Time {
public:
    static constexpr float FixedStep = 0.02f;

    static int FrameNumber();
    // Game time: seconds times the time scale. A frame counts at most a third of a second.
    static double Now();
    static float Delta();
    // Real time between frames, without scale and cap.
    static double UnscaledNow();
    static float UnscaledDelta();
    // Real seconds since the start, at this very moment.
    static double RealSinceStart();
    static float Scale();
    static void SetScale(float scale);

    // The loop's part.
    static void BeginFrame();
    static int TakeFixedSteps();   // how many physics steps this frame owes
    static float FixedFraction();  // how much of the next one has passed by then, 0 to 1
    static void LeaveOutPause();   // what passed since the last frame is no game time
    static void Reset();
};

}
