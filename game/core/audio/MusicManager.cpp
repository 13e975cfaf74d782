/*
 * Keeps the wanted tracks sorted by priority and plays the front one. PlayMusic and StopMusic
 * change the list and switch the sound only when another event comes to the front. Stop and Play
 * silence and resume without touching the list. Each event's parameters are cached and shared, so
 * the intensity that the transitions glide reaches tracks already started.
 */
#include "game/core/audio/MusicManager.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "engine/sound/Sound.h"

REFLECT(Audio::MusicManager, Engine::Component)
    FIELD(_defaultSnapshot)
    FIELD(_defaultSnapshotTransitionDuration)
    FIELD(_battleSnapshot)
    FIELD(_battleSnapshotTransitionDuration)
END

namespace Audio {

// Event names carry markers that steer playback, so renaming an event can change how it plays.
// Case matters.
static bool Says(const Engine::Asset<Engine::SoundEvent>& event, const char* word) { return event->Name().find(word) != std::string::npos; }

bool MusicData::IsIdleBattleCombo() const { return SoundEvent->Containers().size() > 1 && SoundEvent->Containers()[0].HasVolumeIntensity; }
bool MusicData::ShouldOverrideBattle() const { return Says(SoundEvent, "OverrideBattle"); }

Engine::Ref<MusicManager> MusicManager::Instance;

void MusicManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

// Whoever pushed a track of this scene may find nobody to pop it from.
void MusicManager::OnDestroyed() {
    Stop();
    Component::OnDestroyed();
}

// Needs a non-empty list. It also ends the silence that Stop began.
void MusicManager::PlayTop() {
    const auto top = _musicData.front().SoundEvent;
    _isPlaying = true;
    Engine::Sound::Play(top, GetSoundParameters(top));
}

void MusicManager::PlayMusic(const Engine::Asset<Engine::SoundEvent>& soundEvent, int priority) {
    if (!soundEvent) return;
    const auto before = _musicData.empty() ? nullptr : _musicData.front().SoundEvent;
    // The new entry goes before the first lower priority, so among equals the earlier one stays
    // ahead. With 5 and 3 in the list, a new 4 lands between them, and a new 5 behind the old 5.
    const auto place = std::find_if(_musicData.begin(), _musicData.end(), [&](const auto& data) { return data.Priority < priority; });
    _musicData.insert(place, {soundEvent, priority});
    // The same event still in front plays on, without starting over.
    if (_musicData.front().SoundEvent == before) return;
    if (before) Engine::Sound::Stop(before);
    PlayTop();
}

void MusicManager::StopMusic(const Engine::Asset<Engine::SoundEvent>& soundEvent, int priority) {
    if (!soundEvent) return;
    // Takes out one entry only: a pair pushed twice must be popped twice.
    const auto entry = std::find_if(
        _musicData.begin(), _musicData.end(), [&](const auto& data) { return data.SoundEvent == soundEvent && data.Priority == priority; });
    if (entry == _musicData.end()) return;
    const bool wasTop = entry == _musicData.begin();
    _musicData.erase(entry);
    // Nothing changes to the ear when a lower entry goes, or when the next one wants the same
    // event.
    if (!wasTop || (!_musicData.empty() && _musicData.front().SoundEvent == soundEvent)) return;
    Engine::Sound::Stop(soundEvent);
    // After Stop the next track stays silent too, until Play.
    if (_musicData.empty()) _isPlaying = false;
    else if (_isPlaying) PlayTop();
}

void MusicManager::Stop() {
    if (!std::exchange(_isPlaying, false)) return;
    for (const auto& data : _musicData) Engine::Sound::Stop(data.SoundEvent);
}

void MusicManager::Play() {
    if (!_isPlaying && !_musicData.empty()) PlayTop();
}

// Overwrites data in either case: with an empty entry when it returns false.
bool MusicManager::TryGetTopMusicData(::Audio::MusicData& data) const {
    data = _musicData.empty() ? ::Audio::MusicData() : _musicData.front();
    return !_musicData.empty();
}

Engine::SoundParameters MusicManager::GetSoundParameters(const Engine::Asset<Engine::SoundEvent>& soundEvent) {
    using Kind = Engine::SoundParameter::Kind;
    // ForceRandomStart wins when a name has both markers.
    const bool isFixedStart = Says(soundEvent, "NoRandomStart") && !Says(soundEvent, "ForceRandomStart");
    const auto start = [&] { return isFixedStart ? 0.0f : Engine::Random::Value(); };
    if (const auto known = _soundEventParameters.find(soundEvent); known != _soundEventParameters.end()) {
        // The same objects are handed out again; only the start position is drawn anew for this
        // playing.
        for (const auto& parameter : known->second)
            if (parameter->What == Kind::StartPosition) parameter->Value = start();
        return known->second;
    }
    Engine::SoundParameters parameters;
    // A layered event gets intensity and start position, one with only ForceRandomStart just the
    // start position, and others an empty list.
    const bool isLayered = ::Audio::MusicData{soundEvent, 0}.IsIdleBattleCombo();
    if (isLayered) parameters.push_back(Engine::MakeShared<Engine::SoundParameter>(Engine::SoundParameter{Kind::Intensity, _intensity}));
    if (isLayered || Says(soundEvent, "ForceRandomStart"))
        parameters.push_back(Engine::MakeShared<Engine::SoundParameter>(Engine::SoundParameter{Kind::StartPosition, start()}));
    return _soundEventParameters[soundEvent] = parameters;
}

void MusicManager::SetIntensity(float intensity) {
    // Kept as well for events whose parameters are made later.
    _intensity = intensity;
    for (const auto& [event, parameters] : _soundEventParameters)
        for (const auto& parameter : parameters)
            if (parameter->What == Engine::SoundParameter::Kind::Intensity) parameter->Value = intensity;
}

void MusicManager::TransitionTo(
    float intensity, float duration, const Engine::Asset<Engine::MixerSnapshot>& snapshot, float snapshotDuration) {
    // An unfinished glide must go first, or two would write the intensity by turns. The new one
    // sets out from the value reached: stopped at 0.4 on the way to 1, it goes from 0.4 to 0.
    Engine::Tween::KillAll(this);
    Engine::Tween::To(
        this, [this] { return GetIntensity(); }, [this](float value) { SetIntensity(value); }, intensity, duration)
        .SetLink(&Owner())
        .SetIdentity(this);
    if (snapshot) snapshot->TransitionTo(snapshotDuration);
}

void MusicManager::TransitionToIdleLayer(float duration) {
    TransitionTo(0, duration, _defaultSnapshot, _defaultSnapshotTransitionDuration);
}
void MusicManager::TransitionToBattleLayer(float duration) {
    TransitionTo(1, duration, _battleSnapshot, _battleSnapshotTransitionDuration);
}

}
