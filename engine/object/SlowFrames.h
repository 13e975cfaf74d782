#pragma once
#include <string>
#include <string_view>

namespace Engine {

// Knows what the longest frames of a run did; `tools/frames` prints it. It counts the work of the main thread alone, so that a busy
// machine changes little. Until somebody watches it costs nothing.
class SlowFrames {
public:
    static void Watch();
    // The longest ones first, a line each.
    static std::string Tell(int count);

    // Work that is worth a name, for as long as this lives: a step of the frame, or the reading of a file. Other threads may make it, too;
    // what they do costs no frame and isn't counted.
    class Work {
    public:
        explicit Work(std::string_view name, std::string_view object = {});
        ~Work();
        Work(const Work&) = delete;
        Work& operator=(const Work&) = delete;

    private:
        double _start = -1;  // not counted
        std::string _name;
    };

    // The loop's part.
    static void BeginFrame();
    static void EndFrame();
};

}
