#pragma once
#include <functional>

namespace Engine {

// Work for other threads: reading and decoding files. What comes of it is handed over on the main thread, at the start of the
// frame's loading phase, in the order in which the jobs were given. Without threads (tests) the work itself is done there.
class JobPool {
public:
    // `work` must touch nothing that the main thread uses. `finish` runs on the main thread.
    static void Run(std::function<void()> work, std::function<void()> finish);
    static void Deliver();
    // Waits for all work and hands everything over now.
    static void FinishAll();
    static bool HasThreads();
    static void Start(int threads);
    static void Stop();
};

}
