#pragma once
#include "engine/object/Object.h"
#include "engine/sound/SoundEvent.h"

#include <optional>

namespace Engine {

class SoundStream;

// One recording that is heard. The pool's voices are used again and again.
class Voice {
public:
    const Asset<SoundEvent>& Event() const { return _event; }
    bool IsAssigned() const { return static_cast<bool>(_event); }
    bool IsPlaying() const { return IsAssigned() && _isPlaying; }
    float Time() const;  // seconds into the recording
    void PlayFrom(float time);
    float Loudness() const { return _loudness; }  // at the ear, 0 to 1

private:
    friend class Sound;

    void Assign(const Asset<SoundEvent>& event, const SoundContainer& container, const SoundParameters& parameters);
    void Update(float passed);
    void FadeOut();
    void Release();
    // Too far away to be heard, a loop needs nothing but the clock, and goes on from there when the ear comes nearer.
    void Rest();
    void GiveBackSource();
    float DistanceGain(float& side) const;

    Asset<SoundEvent> _event;
    const SoundContainer* _container = nullptr;
    Asset<SoundClip> _clip;
    SoundParameters _parameters;
    std::optional<Vector3> _place;
    Ref<Object> _follows;
    bool _isFollowing = false;
    float _delay = 0, _pitch = 1, _fade = 1, _fadeSpeed = 0;
    int _fadesSince = 0;  // the frame in which it was stopped
    float _loudness = 1;
    bool _isPlaying = false, _isResting = false, _isTooFar = false;
    double _silentStart = 0;  // without a loudspeaker the clock tells where a sound is
    unsigned _source = 0;
    std::shared_ptr<SoundStream> _stream;  // of a long recording
};

// Makes sound events heard. Empty events and missing ones are ignored. What belongs to no place begins once a frame, however often it
// is asked for; and a loop that is stopped and wanted again at once goes on.
class Sound {
public:
    static void Play(const Asset<SoundEvent>& event, const SoundParameters& parameters = {}, float delay = 0);
    // From where this object is, wherever it goes; for everybody when there is none.
    static void PlayAt(const Asset<SoundEvent>& event, Ref<Object> source, const SoundParameters& parameters = {}, float delay = 0);
    static void PlayAt(const Asset<SoundEvent>& event, Vector3 place, const SoundParameters& parameters = {}, float delay = 0);
    static void PlayAll(const std::vector<Asset<SoundEvent>>& events, Ref<Object> source);
    // By its key below content/.
    static void Play(const std::string& key);

    // What of it belongs to no place, with the fade that the event asks for.
    static void Stop(const Asset<SoundEvent>& event);
    static void StopAt(const Asset<SoundEvent>& event, Ref<Object> source);
    static bool IsPlaying(const Asset<SoundEvent>& event);

    // While it is set, new sounds are dropped unless they go on until they are stopped: a scene that starts makes no noise.
    static bool IsStarting;

    static std::vector<std::shared_ptr<Voice>>& Voices();
    static void SilenceAll();  // without fades; the voices keep their recordings

    // What was asked for since the last call, for tests: "play sounds/Click", "play sounds/Step at Goblin", "stop music/Night".
    static std::vector<std::string> TakeLog();

    static void Install();
    static void Uninstall();

private:
    // With all voices busy, a loop takes the place of the quietest single sound; others only of one that nobody hears.
    static Voice* FindFree(bool isLoop);
    // A loop that has only just been stopped; false when there is none.
    static bool Resumes(const Asset<SoundEvent>& event, const SoundParameters& parameters);
    // Fades out whatever is less important; false when something at least as important is heard.
    static bool Silences(const SoundEvent& event);
    static void Start(
        const Asset<SoundEvent>& event, const SoundParameters& parameters, float delay, Ref<Object> follows, std::optional<Vector3> place);
    static void StartSources();
    static void Update();
};

}
