#pragma once
#include <array>
#include <deque>
#include <memory>

struct sf_private_tag;  // an open sound file

namespace Engine {

class SoundClip;

// A long recording on its way to the ear: decoded piece by piece, a little ahead of what is heard.
class SoundStream {
public:
    // The clip must live as long as this.
    SoundStream(const SoundClip& clip, unsigned source, bool isLoop, float start);
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;
    SoundStream& operator=(const SoundStream&) = delete;

    // Decodes the next piece, if one is wanted. False once everything was heard.
    bool Update();
    float Time() const;  // seconds into the recording

private:
    bool Fill(unsigned buffer);

    // Together two seconds: the game may take that long for a frame.
    static constexpr int PieceCount = 8;
    static constexpr float PieceLength = 0.25f;

    const SoundClip& _clip;
    unsigned _source;
    bool _isLoop;
    std::unique_ptr<sf_private_tag, int (*)(sf_private_tag*)> _file;
    std::array<unsigned, PieceCount> _buffers{};
    std::deque<unsigned> _free;
    std::deque<float> _starts;  // where each piece in the queue begins
};

}
