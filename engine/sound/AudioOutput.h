#pragma once
#include <array>
#include <string>
#include <vector>

namespace Engine {

class SoundClip;

// The device's loudspeaker. Without one, and in tests, sounds run silently by the clock.
class AudioOutput {
public:
    static constexpr int SampleWindow = 256;

    static bool IsStarted();
    static void Start();
    static void Stop();
    // Begins anew with the same configuration; this ends all sounds.
    static void Reset();
    static std::string Configuration();
    // What was heard last, of the left channel.
    static std::array<float, SampleWindow> NewestSamples();

    // What a test pretends to hear.
    struct Simulation {
        bool IsUsed = false;
        bool IsStarted = true;
        std::array<float, SampleWindow> Samples{};
        int Starts = 0, Stops = 0, Resets = 0;
    };
    static Simulation Simulated;

    // The engine's part.
    static void Install();
    static void Uninstall();
    static bool IsSilent();  // nothing is rendered at all
    static unsigned BufferOf(const SoundClip& clip);
    static void Forget(unsigned buffer);
    // Layers of music stay in step only if they begin with the same sample.
    static void StartTogether(const std::vector<unsigned>& sources);
};

}
