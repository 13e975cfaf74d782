#include "engine/sound/SoundClip.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/sound/AudioOutput.h"

#include <sndfile.h>

namespace Engine {

// A minute of music takes 10 MB once it is decoded, and a frame has no time to decode more than this at once.
static constexpr int LongSeconds = 4;

SoundClip::SoundClip(int channels, int rate, std::vector<std::int16_t> samples)
    : _channels(channels), _rate(rate), _frames(static_cast<std::int64_t>(samples.size()) / channels), _samples(std::move(samples)) {}

SoundClip::SoundClip(int channels, int rate, std::int64_t frames, std::string path)
    : _channels(channels), _rate(rate), _frames(frames), _path(std::move(path)) {}

SoundClip::~SoundClip() {
    if (_buffer) AudioOutput::Forget(_buffer);
}

bool SoundClip::IsLong() const { return !_path.empty() && _frames > LongSeconds * _rate; }

using SoundFile = std::unique_ptr<SNDFILE, int (*)(SNDFILE*)>;

std::vector<std::int16_t> SoundClip::Decode() const {
    if (_path.empty()) return std::move(_samples);
    SF_INFO info{};
    const SoundFile file(sf_open(_path.c_str(), SFM_READ, &info), &sf_close);
    if (!file) {
        Log::Error("the sound {0} can't be read any more", _path);
        return {};
    }
    std::vector<std::int16_t> samples(static_cast<std::size_t>(_frames) * static_cast<std::size_t>(_channels));
    // Compressed files may promise more than they hold.
    const auto frames = sf_readf_short(file.get(), samples.data(), _frames);
    samples.resize(static_cast<std::size_t>(frames) * static_cast<std::size_t>(_channels));
    return samples;
}

std::shared_ptr<SoundClip> SoundClip::Read(const std::string& path) {
    SF_INFO info{};
    const SoundFile file(sf_open(path.c_str(), SFM_READ, &info), &sf_close);
    if (!file) throw Error(Format("{0} holds no sound: {1}", path, sf_strerror(nullptr)));
    if (info.frames <= 0 || info.channels > 2) throw Error(Format("{0} holds no sound for two ears", path));
    return std::make_shared<SoundClip>(info.channels, info.samplerate, info.frames, path);
}

}
