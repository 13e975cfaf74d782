#pragma once
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

struct sf_private_tag;  // an open sound file

namespace Engine {

class SoundClip;

// Decodes a long recording piece by piece on a thread of its own, a little ahead of whoever takes the pieces. The file belongs to that
// thread from the constructor's end to the destructor; both sides share only what stands behind the mutex.
class SoundReader {
public:
    struct Piece {
        float Start = 0;                    // seconds into the recording
        std::vector<std::int16_t> Samples;  // of all channels; none once the recording is over
    };

    // The first piece is there at once. `start` in seconds.
    SoundReader(const SoundClip& clip, bool isLoop, float start);
    ~SoundReader();
    SoundReader(const SoundReader&) = delete;
    SoundReader& operator=(const SoundReader&) = delete;

    // None while the next piece is being decoded.
    std::optional<Piece> Take();
    // Waits for it.
    Piece TakeNow();

private:
    Piece Decode();
    void Run();

    static constexpr float PieceLength = 0.25f;  // seconds
    static constexpr std::size_t MostWaiting = 4;

    const int _rate, _channels;
    const bool _isLoop;
    std::unique_ptr<sf_private_tag, int (*)(sf_private_tag*)> _file;

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<Piece> _waiting;
    bool _isStopping = false;

    std::thread _thread;  // last: it begins when everything else is there
};

}
