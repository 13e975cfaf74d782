/*
 * Plays sound events by giving each usable container of an event a voice, and updates the voices
 * at the end of the frame. A voice runs on an OpenAL source, with a stream for long clips, or by
 * the clock alone when the output is silent or a loop is too far away. Start first sorts out
 * repeats, events that resume and those that must yield to more important ones. Sources are
 * gathered in one list and started together once their gains are set; used ones return to a pool.
 */
#include "engine/sound/Sound.h"

#include "engine/Engine.h"
#include "engine/object/Loop.h"
#include "engine/object/Time.h"
#include "engine/scene/AssetStore.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/SoundStream.h"

#include <AL/al.h>

#include <random>
#include <set>

namespace Engine {

bool Sound::IsStarting = false;

namespace {

// Limits the voices that aren't resting. Loops out of earshot don't count, so the list can grow
// longer than this.
constexpr std::size_t MostVoices = 48;
constexpr int FramesToReturn = 3;  // a door leads out of one area of a piece and into another

std::vector<std::shared_ptr<Voice>> voices;
std::vector<std::string> playLog;
std::vector<unsigned> sourcesToStart, freeSources;
std::set<std::pair<const SoundEvent*, float>> begunInThisFrame;  // with their delays
// Its own dice: which recording is heard decides nothing in the game.
std::minstd_rand dice;

// If the bounds are the wrong way round, low is used for both, as the distribution requires
// ordered bounds.
float Between(float low, float high) { return std::uniform_real_distribution<float>(low, std::max(low, high))(dice); }

}

// --- one voice ---

void Voice::Assign(const Asset<SoundEvent>& event, const SoundContainer& container, const SoundParameters& parameters) {
    // Any take but the last one: the same twice in a row sounds like a machine.
    static std::unordered_map<const SoundContainer*, std::size_t> lastTakes;
    // Must not be 0, because of the remainder below; Start skips containers without clips.
    const std::size_t takes = container.Clips.size();
    std::size_t& take = lastTakes[&container];
    // Goes 1 to takes - 1 steps on and wraps around: after take 2 of 3 come 0 or 1. A single take
    // gives 0 each time.
    take = (take + std::uniform_int_distribution<std::size_t>(1, std::max<std::size_t>(takes - 1, 1))(dice)) % takes;
    _event = event;
    _container = &container;
    _clip = container.Clips[take];
    _parameters = parameters;
    _pitch = Between(container.LowestPitch, container.HighestPitch);
    _fade = event->FadeInTime() > 0 ? 0.0f : 1.0f;
    // Share of full volume per second: a fade of 0.5 seconds has the speed 2.
    _fadeSpeed = event->FadeInTime() > 0 ? 1 / event->FadeInTime() : 0;
    _isPlaying = false;
}

float Voice::Time() const {
    if (!IsPlaying()) return 0;
    if (_stream) return _stream->Time();
    if (!AudioOutput::IsSilent() && !_isResting) {
        float seconds = 0;
        alGetSourcef(_source, AL_SEC_OFFSET, &seconds);
        return seconds;
    }
    // Clock time times pitch is the place in the clip. A loop wraps around; a single sound stops
    // at its length, which Update takes for its end.
    const auto seconds = static_cast<float>((Engine::Time::UnscaledNow() - _silentStart) * _pitch);
    return _container->IsLoop ? std::fmod(seconds, _clip->Length()) : std::min(seconds, _clip->Length());
}

void Voice::PlayFrom(float time) {
    _isPlaying = true;
    _isResting = false;
    // Moves the start back so that Time gives the wanted place: second 3 at pitch 1.5 means a
    // start 2 seconds ago.
    _silentStart = Engine::Time::UnscaledNow() - time / _pitch;
    if (AudioOutput::IsSilent()) return;
    if (!_source && !freeSources.empty()) {
        _source = freeSources.back();
        freeSources.pop_back();
    }
    if (!_source) alGenSources(1, &_source);
    _stream = nullptr;
    alSourceRewind(_source);  // not "stopped", which would mean that it was heard to its end
    // The position is relative to the ear and OpenAL's own distance model is off, since
    // DistanceGain does that work.
    alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(_source, AL_ROLLOFF_FACTOR, 0);
    alSourcef(_source, AL_PITCH, _pitch);
    alSourcef(_source, AL_GAIN, 0);  // Update sets the real one before anything is heard
    // A looping source would repeat just the pieces in its queue, so a stream takes care of its
    // own loop.
    alSourcei(_source, AL_LOOPING, _container->IsLoop && !_clip->IsLong());
    if (_clip->IsLong()) {
        _stream = std::make_shared<SoundStream>(*_clip, _source, _container->IsLoop, time);
    } else {
        alSourcei(_source, AL_BUFFER, static_cast<ALint>(AudioOutput::BufferOf(*_clip)));
        alSourcef(_source, AL_SEC_OFFSET, time);
    }
    sourcesToStart.push_back(_source);
}

float Voice::DistanceGain(float& side) const {
    if (!_place) return 1;
    const auto ear = AudioListener::Position();
    if (!ear) return 1;
    const Vector2 way = Vector2(*_place) - Vector2(*ear);
    // With near 2 and far 10, a distance of 6 gives 1 - 4 / 8 = 0.5. The lower bound avoids a
    // division by zero when both are equal. Without a place or an ear, the gain is 1 and side
    // keeps the caller's value.
    const float range = std::max(_event->FarDistance() - _event->NearDistance(), 0.01f);
    side = std::clamp(way.X / _event->FarDistance(), -1.0f, 1.0f);
    return std::clamp(1 - (way.Length() - _event->NearDistance()) / range, 0.0f, 1.0f);
}

void Voice::Update(float passed) {
    if (_isFollowing) {
        // A single sound whose object has gone plays on at the last known place.
        if (_follows) _place = _follows->Position();
        else if (_container->IsLoop) return Release();  // what makes the noise is gone
    }
    if (!_isPlaying) {
        if (_delay > 0) {
            _delay -= passed;
            if (_delay > 0) return;
        }
        float start = 0;
        // The value is a share of the length: 0.25 of 8 seconds starts at second 2. It stays below
        // 1, so the clip doesn't start at its very end.
        for (const auto& parameter : _parameters)
            if (parameter && parameter->What == SoundParameter::Kind::StartPosition)
                start = std::clamp(parameter->Value, 0.0f, 0.999f) * _clip->Length();
        PlayFrom(start);
    } else if (_fadeSpeed != 0) {
        _fade = std::clamp(_fade + _fadeSpeed * passed, 0.0f, 1.0f);
        // Release resets the whole voice, so nothing here may touch it afterwards.
        if (_fade == 0) return Release();
    }

    float volume = _event->Volume() * _container->Volume * _fade * AudioMixer::Gain(_event->Group());
    if (_container->HasVolumeIntensity) {
        float intensity = 0;
        for (const auto& parameter : _parameters)
            if (parameter && parameter->What == SoundParameter::Kind::Intensity) intensity = std::clamp(parameter->Value, 0.0f, 1.0f);
        // From 0.2 at rest to 1 at full, an intensity of 0.5 gives 0.6. Without such a parameter
        // the volume at rest applies.
        volume *= _container->VolumeAtRest + (_container->VolumeAtFull - _container->VolumeAtRest) * intensity;
    }
    float side = 0;
    const float near = DistanceGain(side);
    _loudness = volume * near;
    _isTooFar = near == 0;
    // A loop out of range gives up its source and goes on by the clock. Back in range it continues
    // where it would be by now; Time is read before PlayFrom changes what it depends on.
    if (_container->IsLoop && _isTooFar != _isResting) _isTooFar ? Rest() : PlayFrom(Time());
    if (_isResting) return;
    if (AudioOutput::IsSilent()) {
        if (!_container->IsLoop && Time() >= _clip->Length()) Release();
        return;
    }
    alSourcef(_source, AL_GAIN, _loudness);
    alSource3f(_source, AL_POSITION, side, 0, -1);
    ALint status = AL_PLAYING;
    alGetSourcei(_source, AL_SOURCE_STATE, &status);
    // A stream says itself whether it is over; for a plain clip a stopped source means the end.
    if (_stream ? !_stream->Update() : status == AL_STOPPED) Release();
    else if (status == AL_STOPPED) sourcesToStart.push_back(_source);  // a long frame had let the stream run dry
}

void Voice::FadeOut() {
    // A voice that already fades out keeps its pace. One that hasn't begun, or whose event has no
    // fade, ends at once.
    if (_fadeSpeed < 0) return;
    if (!_isPlaying || _event->FadeOutTime() <= 0) return Release();
    _fadeSpeed = -1 / _event->FadeOutTime();
    _fadesSince = Time::FrameNumber();
}

void Voice::Rest() {
    // Has to come before the other two steps: Time still asks the source, and the clock takes over
    // from that value.
    _silentStart = Engine::Time::UnscaledNow() - Time() / _pitch;
    _isResting = true;
    GiveBackSource();
}

void Voice::Release() {
    // The source is returned first, since the reset would forget it. The empty voice is free for
    // FindFree again.
    GiveBackSource();
    *this = {};
}

void Voice::GiveBackSource() {
    if (!_source) return;
    // Otherwise the next StartSources would start a source that lies in the pool or belongs to
    // another voice by then.
    std::erase(sourcesToStart, _source);
    // OpenAL refuses to change the buffer of a source that is playing, so it is stopped before the
    // buffer is taken off.
    alSourceStop(_source);
    _stream = nullptr;
    alSourcei(_source, AL_BUFFER, 0);
    freeSources.push_back(std::exchange(_source, 0));
}

// --- all of them ---

std::vector<std::shared_ptr<Voice>>& Sound::Voices() { return voices; }

Voice* Sound::FindFree(bool isLoop) {
    std::size_t heard = 0;
    Voice* quietest = nullptr;  // of the single sounds
    for (const auto& voice : voices) {
        if (!voice->IsAssigned()) return voice.get();
        heard += !voice->_isResting;
        if (!voice->_container->IsLoop && (!quietest || voice->_loudness < quietest->_loudness)) quietest = voice.get();
    }
    // Voices are held by pointer, so the one returned stays put when the list grows.
    if (heard < MostVoices) return voices.emplace_back(std::make_shared<Voice>()).get();
    // With all places taken, a loop pushes out the quietest single sound, but a single sound does
    // so only if that one is out of earshot. Null means that the new sound isn't played.
    if (!quietest || (!isLoop && !quietest->_isTooFar)) return nullptr;
    quietest->Release();
    return quietest;
}

bool Sound::Resumes(const Asset<SoundEvent>& event, const SoundParameters& parameters) {
    bool resumes = false;
    for (const auto& voice : voices) {
        if (voice->_event != event || voice->_place || voice->_fadeSpeed >= 0) continue;
        if (Time::FrameNumber() - voice->_fadesSince > FramesToReturn) continue;
        voice->_parameters = parameters;
        // Turns the fade round at its present level: from 0.6 falling by 2 a second, it rises
        // again by 2 a second.
        voice->_fadeSpeed = -voice->_fadeSpeed;
        resumes = true;
    }
    return resumes;
}

bool Sound::Silences(const SoundEvent& event) {
    std::vector<Voice*> lesser;
    for (const auto& voice : voices) {
        if (!voice->IsAssigned() || voice->_event->Importance() == 0 || voice->_fadeSpeed < 0) continue;
        // Lesser voices are faded only after the whole list is checked, so that none ends for an
        // event that then doesn't play. Voices of importance 0 or already fading out have no say.
        if (voice->_event->Importance() >= event.Importance()) return false;
        lesser.push_back(voice.get());
    }
    for (Voice* const voice : lesser) voice->FadeOut();
    return true;
}

void Sound::Start(
    const Asset<SoundEvent>& event, const SoundParameters& parameters, float delay, Ref<Object> follows, std::optional<Vector3> place) {
    if (!event || (IsStarting && !event->GoesOn())) return;  // a river, dropped once, would be missing for good
    playLog.push_back("play " + event->Key() + (follows ? " at " + follows->Name() : std::string()));
    if (!follows && !place) {
        // Without a place, an event that goes on takes up its fading voices again, and a single
        // one is dropped if it began in this frame with the same delay. Sounds with a place skip
        // this check.
        const bool isHeard = event->GoesOn() ? Resumes(event, parameters) : !begunInThisFrame.emplace(event.Get(), delay).second;
        if (isHeard) return;
    }
    if (event->Importance() > 0 && !Silences(*event)) return;
    for (const SoundContainer& container : event->Containers()) {
        if (container.Clips.empty() || std::any_of(container.Clips.begin(), container.Clips.end(), [](const auto& clip) { return !clip; }))
            continue;
        Voice* const free = FindFree(container.IsLoop);
        if (!free) return;
        Voice& voice = *free;
        voice.Assign(event, container, parameters);
        voice._delay = delay;
        voice._follows = follows;
        voice._isFollowing = static_cast<bool>(follows);
        voice._place = place;
        // Sets gain and position before the source starts. Delayed voices wait for Sound::Update.
        if (delay <= 0) voice.Update(0);
    }
    StartSources();
}

void Sound::StartSources() { AudioOutput::StartTogether(std::exchange(sourcesToStart, {})); }

void Sound::Play(const Asset<SoundEvent>& event, const SoundParameters& parameters, float delay) {
    Start(event, parameters, delay, {}, {});
}

void Sound::PlayAt(const Asset<SoundEvent>& event, Ref<Object> source, const SoundParameters& parameters, float delay) {
    Start(event, parameters, delay, source, source ? std::optional(source->Position()) : std::nullopt);
}

void Sound::PlayAt(const Asset<SoundEvent>& event, Vector3 place, const SoundParameters& parameters, float delay) {
    Start(event, parameters, delay, {}, place);
}

void Sound::PlayAll(const std::vector<Asset<SoundEvent>>& events, Ref<Object> source) {
    for (const auto& event : events) PlayAt(event, source);
}

void Sound::Play(const std::string& key) {
    // A key without an asset is passed over in silence.
    if (!AssetStore::Locations(key).empty()) Play(LoadAsset<SoundEvent>(key));
}

void Sound::Stop(const Asset<SoundEvent>& event) { StopAt(event, {}); }

void Sound::StopAt(const Asset<SoundEvent>& event, Ref<Object> source) {
    if (!event) return;
    playLog.push_back("stop " + event->Key());
    for (const auto& voice : voices) {
        // With a source, this matches the voices that follow it; without one, those that have no
        // place. Sounds at a fixed place are reached by neither.
        if (voice->_event != event || (source ? voice->_follows != source : voice->_place.has_value())) continue;
        voice->FadeOut();
    }
}

bool Sound::IsPlaying(const Asset<SoundEvent>& event) {
    return std::any_of(voices.begin(), voices.end(),
        [&](const auto& voice) { return voice->_event == event && voice->IsPlaying() && voice->_fadeSpeed >= 0; });
}

void Sound::SilenceAll() {
    for (const auto& voice : voices) {
        if (voice->_source) alSourceStop(voice->_source);
        voice->_isPlaying = false;
    }
}

std::vector<std::string> Sound::TakeLog() { return std::exchange(playLog, {}); }

void Sound::Update() {
    // Comes first so that the voices use this frame's levels. Sources start after the voices have
    // set their gains.
    AudioMixer::Update();
    const float passed = Time::UnscaledDelta();
    for (const auto& voice : voices)
        if (voice->IsAssigned()) voice->Update(passed);
    StartSources();
    begunInThisFrame.clear();
    // Nobody but tests reads the log.
    if (Options().Screen != Display::None) playLog.clear();
}

void Sound::Install() {
    AssetStore::AddFiles<SoundClip, SoundClip>(".ogg", &SoundClip::Read, [](std::shared_ptr<SoundClip> clip) { return clip; });
    AudioOutput::Install();
    Loop::AddStep(Phase::EndOfFrame, &Sound::Update);
}

void Sound::Uninstall() {
    // Voices hand their sources to the pool, which is then deleted while the context still exists;
    // the output is closed last.
    for (const auto& voice : voices) voice->Release();
    if (!freeSources.empty()) alDeleteSources(static_cast<ALsizei>(freeSources.size()), freeSources.data());
    freeSources.clear();
    voices.clear();
    playLog.clear();
    begunInThisFrame.clear();
    IsStarting = false;
    AudioMixer::Reset();
    AudioOutput::Uninstall();
}

}
