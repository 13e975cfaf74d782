#pragma once
#include "engine/sound/SoundReader.h"

#include <array>
#include <deque>

namespace Engine {

class SoundClip;

// A long recording on its way to the ear: takes what a SoundReader has decoded, a little ahead of what is heard.
class SoundStream {
public:
    // The clip must live as long as this.
    SoundStream(const SoundClip& clip, unsigned source, bool isLoop, float start);
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;
    SoundStream& operator=(const SoundStream&) = delete;

    // Takes the next pieces. False once everything was heard.
    bool Update();
    float Time() const;  // seconds into the recording

private:
    void Queue(const SoundReader::Piece& piece);

    // Together two seconds: the game may take that long for a frame.
    static constexpr int PieceCount = 8;

    const SoundClip& _clip;
    unsigned _source;
    SoundReader _reader;
    std::array<unsigned, PieceCount> _buffers{};
    std::deque<unsigned> _free;
    std::deque<float> _starts;  // where each piece in the queue begins
};

}
