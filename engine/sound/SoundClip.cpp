#include "engine/sound/SoundClip.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/sound/AudioOutput.h"

#include <sndfile.h>

#include <filesystem>
#include <fstream>

namespace Engine {

// A minute of music takes 10 MB once it is decoded.
static constexpr int LongSeconds = 15;

SoundClip::SoundClip(int channels, int rate, std::vector<std::int16_t> samples)
    : _channels(channels), _rate(rate), _frames(static_cast<std::int64_t>(samples.size()) / channels), _samples(std::move(samples)) {}

SoundClip::SoundClip(int channels, int rate, std::int64_t frames, std::string file)
    : _channels(channels), _rate(rate), _frames(frames), _file(std::move(file)) {}

SoundClip::~SoundClip() {
    if (_buffer) AudioOutput::Forget(_buffer);
}

static std::string ReadBytes(const std::string& path) {
    std::string bytes(std::filesystem::file_size(path), '\0');
    std::ifstream(path, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return bytes;
}

std::shared_ptr<SoundClip> SoundClip::Read(const std::string& path) {
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), &sf_close);
    if (!file) throw Error(Format("{0} holds no sound: {1}", path, sf_strerror(nullptr)));
    if (info.frames <= 0 || info.channels > 2) throw Error(Format("{0} holds no sound for two ears", path));
    if (info.frames > LongSeconds * info.samplerate)
        return std::make_shared<SoundClip>(info.channels, info.samplerate, info.frames, ReadBytes(path));
    std::vector<std::int16_t> samples(static_cast<std::size_t>(info.frames) * static_cast<std::size_t>(info.channels));
    // Compressed files may promise more than they hold.
    const auto frames = sf_readf_short(file.get(), samples.data(), info.frames);
    samples.resize(static_cast<std::size_t>(frames) * static_cast<std::size_t>(info.channels));
    return std::make_shared<SoundClip>(info.channels, info.samplerate, std::move(samples));
}

}
