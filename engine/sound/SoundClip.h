#pragma once
#include "engine/object/Asset.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

// A recording. Its file is read when it is first heard: most are never heard in one evening. A long one, such as music, stays a file
// and is read while it plays: see SoundStream.
class SoundClip : public AssetObject {
public:
    SoundClip(int channels, int rate, std::vector<std::int16_t> samples);
    SoundClip(int channels, int rate, std::int64_t frames, std::string path);
    ~SoundClip() override;

    float Length() const { return static_cast<float>(_frames) / static_cast<float>(_rate); }  // seconds
    int Channels() const { return _channels; }
    int Rate() const { return _rate; }
    bool IsLong() const;
    const std::string& Path() const { return _path; }  // none for one made at run time

    // Knows any file that holds sound; on any thread.
    static std::shared_ptr<SoundClip> Read(const std::string& path);

private:
    friend class AudioOutput;

    std::vector<std::int16_t> Decode() const;

    int _channels, _rate;
    std::int64_t _frames;
    std::string _path;
    mutable std::vector<std::int16_t> _samples;  // until the sound library has its own copy
    mutable unsigned _buffer = 0;                // that copy, made when the clip is first heard
};

}
