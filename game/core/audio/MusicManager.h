#pragma once
#include "engine/object/Component.h"
#include "engine/sound/Mixer.h"

#include <unordered_map>

namespace Audio {

// A wish for music. The highest one is heard.
struct MusicData {
    Engine::Asset<Engine::SoundEvent> SoundEvent;
    int Priority = 0;

    // A layered track: an idle layer, and one for fights.
    bool IsIdleBattleCombo() const;
    // Plays on through fights.
    bool ShouldOverrideBattle() const;
};

// A stack of wishes by priority. Areas, fights, scenes and scripts push a track and pop it again with the same pair.
class MusicManager : public Engine::Component {
public:
    static Engine::Ref<MusicManager> Instance;

    void PlayMusic(const Engine::Asset<Engine::SoundEvent>& soundEvent, int priority);
    void StopMusic(const Engine::Asset<Engine::SoundEvent>& soundEvent, int priority);
    // Silence, until Play or until another track comes on top. The wishes stay.
    void Stop();
    void Play();
    bool TryGetTopMusicData(::Audio::MusicData& data) const;
    const std::vector<::Audio::MusicData>& MusicData() const { return _musicData; }
    bool IsPlaying() const { return _isPlaying; }

    // Layered tracks glide to the layer, the mixer to the situation.
    void TransitionToIdleLayer(float duration);
    void TransitionToBattleLayer(float duration);
    float GetIntensity() const { return _intensity; }
    void SetIntensity(float intensity);
    // Shared by all playings of the event, so that a change is heard at once.
    Engine::SoundParameters GetSoundParameters(const Engine::Asset<Engine::SoundEvent>& soundEvent);

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void PlayTop();
    void TransitionTo(float intensity, float duration, const Engine::Asset<Engine::MixerSnapshot>& snapshot, float snapshotDuration);

    Engine::Asset<Engine::MixerSnapshot> _defaultSnapshot, _battleSnapshot;
    float _defaultSnapshotTransitionDuration = 2, _battleSnapshotTransitionDuration = 2;

    std::vector<::Audio::MusicData> _musicData;  // highest priority first
    bool _isPlaying = false;
    std::unordered_map<Engine::Asset<Engine::SoundEvent>, Engine::SoundParameters> _soundEventParameters;
    float _intensity = 0;

    REFLECTED
};

}
