#include "engine/sound/SoundStream.h"

#include "engine/sound/SoundClip.h"

#include <AL/al.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace Engine {

// Reads the clip's file where it lies in memory.
struct SoundStream::Decoder {
    explicit Decoder(const std::string& bytes) : Bytes(bytes) {
        static SF_VIRTUAL_IO access{&Length, &Seek, &Read, nullptr, &Tell};
        SF_INFO info{};
        File = sf_open_virtual(&access, SFM_READ, &info, this);
    }
    ~Decoder() { sf_close(File); }
    Decoder(const Decoder&) = delete;

    static Decoder& Of(void* decoder) { return *static_cast<Decoder*>(decoder); }
    static sf_count_t Length(void* decoder) { return static_cast<sf_count_t>(Of(decoder).Bytes.size()); }
    static sf_count_t Tell(void* decoder) { return Of(decoder).Place; }
    static sf_count_t Seek(sf_count_t offset, int from, void* decoder) {
        const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? Tell(decoder) : Length(decoder);
        return Of(decoder).Place = std::clamp<sf_count_t>(base + offset, 0, Length(decoder));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* decoder) {
        count = std::min(count, Length(decoder) - Tell(decoder));
        std::memcpy(to, Of(decoder).Bytes.data() + Tell(decoder), static_cast<std::size_t>(count));
        Of(decoder).Place += count;
        return count;
    }

    const std::string& Bytes;
    sf_count_t Place = 0;
    SNDFILE* File;
};

SoundStream::SoundStream(const SoundClip& clip, unsigned source, bool isLoop, float start)
    : _clip(clip), _source(source), _isLoop(isLoop), _decoder(std::make_unique<Decoder>(clip.File())) {
    alGenBuffers(PieceCount, _buffers.data());
    _free.assign(_buffers.begin(), _buffers.end());
    sf_seek(_decoder->File, static_cast<sf_count_t>(start * static_cast<float>(clip.Rate())), SEEK_SET);
    Update();
}

SoundStream::~SoundStream() {
    alSourceStop(_source);
    alSourcei(_source, AL_BUFFER, 0);
    alDeleteBuffers(PieceCount, _buffers.data());
}

bool SoundStream::Fill(unsigned buffer) {
    const auto wanted = static_cast<sf_count_t>(PieceLength * static_cast<float>(_clip.Rate()));
    const auto channels = static_cast<std::size_t>(_clip.Channels());
    std::vector<std::int16_t> samples(static_cast<std::size_t>(wanted) * channels);
    const auto start = static_cast<float>(sf_seek(_decoder->File, 0, SEEK_CUR)) / static_cast<float>(_clip.Rate());
    sf_count_t count = 0;
    for (bool wasEmpty = false; count < wanted;) {
        const sf_count_t read = sf_readf_short(_decoder->File, samples.data() + static_cast<std::size_t>(count) * channels, wanted - count);
        count += read;
        if (read == 0 && (!_isLoop || wasEmpty)) break;
        if (read == 0) sf_seek(_decoder->File, 0, SEEK_SET);
        wasEmpty = read == 0;
    }
    if (count == 0) return false;
    alBufferData(buffer, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
        static_cast<ALsizei>(static_cast<std::size_t>(count) * channels * sizeof(std::int16_t)), _clip.Rate());
    alSourceQueueBuffers(_source, 1, &buffer);
    _starts.push_back(start);
    return true;
}

bool SoundStream::Update() {
    ALint heard = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &heard);
    for (; heard > 0; --heard) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(_source, 1, &buffer);
        _free.push_back(buffer);
        _starts.pop_front();
    }
    // One piece a frame, so that no frame waits for many.
    if (!_free.empty() && Fill(_free.front())) _free.pop_front();
    return !_starts.empty();
}

float SoundStream::Time() const {
    ALfloat sinceFirst = 0;
    alGetSourcef(_source, AL_SEC_OFFSET, &sinceFirst);
    return _starts.empty() ? _clip.Length() : std::fmod(_starts.front() + sinceFirst, _clip.Length());
}

}
