#pragma once
#include "engine/Engine.h"
#include "engine/object/Time.h"

#include <filesystem>
#include <string>

namespace Benchmarks {

// The game without a window, with what a benchmark writes into its content. Run from the project's folder.
class GameRun {
public:
    // Each frame has one physics step, however long it takes; else as much time as passes.
    explicit GameRun(bool hasSteadyFrames = true);
    ~GameRun();
    void Write(const std::string& path, const std::string& text) const;
    void Start() const;
    // As players get it, until a new character may walk.
    void OpenWorld();
    void Frame();

private:
    class FrameClock final : public Engine::Clock {
    public:
        std::int64_t Nanoseconds() const override { return _passed; }
        std::int64_t UtcTicks() const override { return 638'400'000'000'000'000 + _passed / 100; }
        std::int64_t LocalOffsetTicks(std::int64_t) const override { return 0; }
        void Step() { _passed += 20'000'000; }

    private:
        std::int64_t _passed = 0;
    };

    FrameClock _clock;
    std::filesystem::path _folder;
};

}
