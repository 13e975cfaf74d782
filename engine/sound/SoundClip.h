#pragma once
#include "engine/object/Asset.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

// A recording.
class SoundClip : public AssetObject {
public:
    SoundClip(int channels, int rate, std::vector<std::int16_t> samples);
    ~SoundClip() override;

    float Length() const;       // seconds
    int Channels() const { return _channels; }
    int Rate() const { return _rate; }
    const std::vector<std::int16_t>& Samples() const { return _samples; }

    // Reads any file that holds sound; on any thread.
    static std::shared_ptr<SoundClip> Read(const std::string& path);

private:
    friend class AudioOutput;

    int _channels, _rate;
    std::vector<std::int16_t> _samples;
    mutable unsigned _buffer = 0;       // the sound library's copy, made when the clip is first heard
};

}
