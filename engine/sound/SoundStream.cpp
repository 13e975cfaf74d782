#include "engine/sound/SoundStream.h"

#include "engine/object/Log.h"
#include "engine/sound/SoundClip.h"

#include <AL/al.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace Engine {

static SNDFILE* Open(const SoundClip& clip) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(clip.Path().c_str(), SFM_READ, &info);
    if (!file) Log::Error("the sound {0} can't be read any more", clip.Path());
    return file;
}

SoundStream::SoundStream(const SoundClip& clip, unsigned source, bool isLoop, float start)
    : _clip(clip), _source(source), _isLoop(isLoop), _file(Open(clip), &sf_close) {
    alGenBuffers(PieceCount, _buffers.data());
    _free.assign(_buffers.begin(), _buffers.end());
    sf_seek(_file.get(), static_cast<sf_count_t>(start * static_cast<float>(clip.Rate())), SEEK_SET);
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
    const auto start = static_cast<float>(sf_seek(_file.get(), 0, SEEK_CUR)) / static_cast<float>(_clip.Rate());
    sf_count_t count = 0;
    for (bool wasEmpty = false; count < wanted;) {
        const sf_count_t read = sf_readf_short(_file.get(), samples.data() + static_cast<std::size_t>(count) * channels, wanted - count);
        count += read;
        if (read == 0 && (!_isLoop || wasEmpty)) break;
        if (read == 0) sf_seek(_file.get(), 0, SEEK_SET);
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
