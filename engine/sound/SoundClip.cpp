#include "engine/sound/SoundClip.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/sound/AudioOutput.h"

#include <sndfile.h>

namespace Engine {

SoundClip::SoundClip(int channels, int rate, std::vector<std::int16_t> samples) : _channels(channels), _rate(rate), _samples(std::move(samples)) {}

SoundClip::~SoundClip() {
    if (_buffer) AudioOutput::Forget(_buffer);
}

float SoundClip::Length() const { return static_cast<float>(_samples.size()) / static_cast<float>(_channels * _rate); }

std::shared_ptr<SoundClip> SoundClip::Read(const std::string& path) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) throw Error(Format("{0} holds no sound: {1}", path, sf_strerror(nullptr)));
    std::vector<std::int16_t> samples(static_cast<std::size_t>(info.frames) * static_cast<std::size_t>(info.channels));
    // Compressed files may promise more than they hold.
    const auto frames = sf_readf_short(file, samples.data(), info.frames);
    sf_close(file);
    samples.resize(static_cast<std::size_t>(frames) * static_cast<std::size_t>(info.channels));
    if (samples.empty() || info.channels > 2) throw Error(Format("{0} holds no sound for two ears", path));
    return std::make_shared<SoundClip>(info.channels, info.samplerate, std::move(samples));
}

}
