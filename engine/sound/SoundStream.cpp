/*
 * Keeps an OpenAL source supplied with pieces from a SoundReader, through a fixed set of buffers
 * that go round between _free and the source's queue. Update has to be called regularly: it takes
 * back what was heard and queues what is decoded. _starts runs parallel to that queue, so that
 * Time can tell the position.
 */
#include "engine/sound/SoundStream.h"

#include "engine/sound/SoundClip.h"

#include <AL/al.h>

#include <cmath>

namespace Engine {

SoundStream::SoundStream(const SoundClip& clip, unsigned source, bool isLoop, float start)
    : _clip(clip), _source(source), _reader(clip, isLoop, start) {
    alGenBuffers(PieceCount, _buffers.data());
    _free.assign(_buffers.begin(), _buffers.end());
    Update();
}

SoundStream::~SoundStream() {
    // Buffers that are still attached to a source can't be deleted, so it is stopped and emptied
    // first.
    alSourceStop(_source);
    alSourcei(_source, AL_BUFFER, 0);
    alDeleteBuffers(PieceCount, _buffers.data());
}

void SoundStream::Queue(const SoundReader::Piece& piece) {
    const unsigned buffer = _free.front();
    _free.pop_front();
    alBufferData(buffer, _clip.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, piece.Samples.data(),
        static_cast<ALsizei>(piece.Samples.size() * sizeof piece.Samples[0]), _clip.Rate());
    alSourceQueueBuffers(_source, 1, &buffer);
    _starts.push_back(piece.Start);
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
    while (!_free.empty()) {
        // One that has run dry waits: layers of music stay in step only if all go on in the same frame.
        const auto piece = _starts.empty() ? _reader.TakeNow() : _reader.Take();
        if (!piece || piece->Samples.empty()) break;
        Queue(*piece);
    }
    return !_starts.empty();
}

float SoundStream::Time() const {
    ALfloat sinceFirst = 0;
    alGetSourcef(_source, AL_SEC_OFFSET, &sinceFirst);
    // The offset counts from the start of the first queued buffer. In a loop of 10 seconds, a
    // piece that begins at 9.9 and an offset of 0.2 give 0.1.
    return _starts.empty() ? _clip.Length() : std::fmod(_starts.front() + sinceFirst, _clip.Length());
}

}
