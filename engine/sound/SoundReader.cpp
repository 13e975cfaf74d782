/*
 * Decodes a sound file in pieces on a thread of its own and hands them over through a queue. The
 * constructor opens the file, decodes the first piece and starts the thread; Run refills the queue
 * as Take empties it. A piece without samples marks the end, also for a file that couldn't be
 * opened.
 */
#include "engine/sound/SoundReader.h"

#include "engine/object/Log.h"
#include "engine/sound/SoundClip.h"

#include <sndfile.h>

namespace Engine {

static SNDFILE* Open(const SoundClip& clip) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(clip.Path().c_str(), SFM_READ, &info);
    if (!file) Log::Error("the sound {0} can't be read any more", clip.Path());
    return file;
}

SoundReader::SoundReader(const SoundClip& clip, bool isLoop, float start)
    : _rate(clip.Rate()), _channels(clip.Channels()), _isLoop(isLoop), _file(Open(clip), &sf_close) {
    if (_file) sf_seek(_file.get(), static_cast<sf_count_t>(start * static_cast<float>(_rate)), SEEK_SET);
    // The other thread doesn't exist yet, so neither the file nor the queue needs the lock.
    _waiting.push_back(Decode());
    _thread = std::thread(&SoundReader::Run, this);
}

SoundReader::~SoundReader() {
    {
        const std::lock_guard lock(_mutex);
        _isStopping = true;
    }
    _changed.notify_all();
    _thread.join();
}

SoundReader::Piece SoundReader::Decode() {
    if (!_file) return {};
    const auto wanted = static_cast<sf_count_t>(PieceLength * static_cast<float>(_rate));
    const auto channels = static_cast<std::size_t>(_channels);
    Piece piece{static_cast<float>(sf_seek(_file.get(), 0, SEEK_CUR)) / static_cast<float>(_rate), {}};
    piece.Samples.resize(static_cast<std::size_t>(wanted) * channels);
    sf_count_t count = 0;
    // At its end a loop rewinds and goes on filling the same piece. Two empty reads in a row stop
    // it; otherwise a loop over a file without frames would never return.
    for (bool wasEmpty = false; count < wanted;) {
        const sf_count_t read =
            sf_readf_short(_file.get(), piece.Samples.data() + static_cast<std::size_t>(count) * channels, wanted - count);
        count += read;
        if (read == 0 && (!_isLoop || wasEmpty)) break;
        if (read == 0) sf_seek(_file.get(), 0, SEEK_SET);
        wasEmpty = read == 0;
    }
    piece.Samples.resize(static_cast<std::size_t>(count) * channels);
    return piece;
}

void SoundReader::Run() {
    std::unique_lock lock(_mutex);
    while (true) {
        _changed.wait(lock, [this] { return _isStopping || _waiting.size() < MostWaiting; });
        if (_isStopping) return;
        // Decoding without the lock lets Take go on meanwhile.
        lock.unlock();
        Piece piece = Decode();
        lock.lock();
        const bool isOver = piece.Samples.empty();
        _waiting.push_back(std::move(piece));
        _changed.notify_all();
        if (isOver) return;
    }
}

std::optional<SoundReader::Piece> SoundReader::Take() {
    const std::lock_guard lock(_mutex);
    if (_waiting.empty()) return std::nullopt;
    if (_waiting.front().Samples.empty()) return Piece();  // stays: it is over for good
    Piece piece = std::move(_waiting.front());
    _waiting.pop_front();
    _changed.notify_all();
    return piece;
}

SoundReader::Piece SoundReader::TakeNow() {
    {
        std::unique_lock lock(_mutex);
        _changed.wait(lock, [this] { return !_waiting.empty(); });
    }
    // Take locks the mutex itself, so it has to be free here. The piece is still there as long as
    // a single thread does the taking.
    return *Take();
}

}
