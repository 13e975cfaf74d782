#include "engine/sound/SoundClip.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/sound/AudioOutput.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <optional>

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

template <class T>
static T NumberAt(const std::string& bytes, std::size_t at) {
    T number;
    std::memcpy(&number, bytes.data() + at, sizeof number);
    return number;
}

// The library prepares a whole decoder before it tells how long a sound is, and a world names hundreds. The first and the last page of a
// Vorbis file tell it, too. None for any other file, or one that has lost its end.
static std::optional<SF_INFO> ReadEndsOfVorbis(const std::string& path) {
    static constexpr std::size_t Packet = 28, Channels = Packet + 11, Rate = Packet + 12, LongestPage = 65307;
    static constexpr std::size_t Flags = 5, Position = 6, IsLast = 4;
    std::ifstream file(path, std::ios::binary);
    std::string start(Rate + 4, '\0'), end(LongestPage, '\0');
    file.read(start.data(), static_cast<std::streamsize>(start.size()));
    if (!file || !start.starts_with("OggS") || start.compare(Packet, 7, "\x01vorbis") != 0) return std::nullopt;
    file.seekg(0, std::ios::end);
    end.resize(std::min(LongestPage, static_cast<std::size_t>(file.tellg())));
    file.seekg(-static_cast<std::streamoff>(end.size()), std::ios::end);
    file.read(end.data(), static_cast<std::streamsize>(end.size()));
    const auto page = end.rfind("OggS");
    if (!file || page == std::string::npos || page + Position + 8 > end.size() || !(end[page + Flags] & IsLast)) return std::nullopt;
    SF_INFO info{};
    info.channels = NumberAt<std::uint8_t>(start, Channels);
    info.samplerate = NumberAt<std::int32_t>(start, Rate);
    info.frames = NumberAt<std::int64_t>(end, page + Position);
    return info.channels > 0 && info.samplerate > 0 ? std::optional(info) : std::nullopt;
}

static SF_INFO ReadInfo(const std::string& path) {
    if (const auto info = ReadEndsOfVorbis(path)) return *info;
    SF_INFO info{};
    const SoundFile file(sf_open(path.c_str(), SFM_READ, &info), &sf_close);
    if (!file) throw Error(Format("{0} holds no sound: {1}", path, sf_strerror(nullptr)));
    return info;
}

std::shared_ptr<SoundClip> SoundClip::Read(const std::string& path) {
    const SF_INFO info = ReadInfo(path);
    if (info.frames <= 0 || info.channels > 2) throw Error(Format("{0} holds no sound for two ears", path));
    return std::make_shared<SoundClip>(info.channels, info.samplerate, info.frames, path);
}

}
