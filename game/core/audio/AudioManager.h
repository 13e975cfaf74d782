#pragma once
#include "engine/object/Component.h"
#include "engine/sound/Mixer.h"

#include <limits>

namespace Audio {

// Stands between the game and the mixer: turns the player's sound settings into levels, fades the whole, and brings the
// loudspeaker back when it hangs. The mixer counts in decibels, everybody else in shares of the full level ("percent").
class AudioManager : public Engine::Component {
public:
    static Engine::Ref<AudioManager> Instance;

    const Engine::Asset<Engine::AudioMixer>& AudioMixer() const { return _audioMixer; }
    // Whoever stores one of the four settings calls this right after it.
    void UpdateSettingsFromPreferences();

    static float PercentToDecibel(float percent);
    static float DecibelToPercent(float decibel);
    void SetMasterVolumePercent(float percent);
    float GetMasterVolumePercent() const;
    // Where every fade-in and every pause ends.
    float MaxMasterVolumePercent() const { return DecibelToPercent(_maxMasterVolume); }

    // Begins the device's sound anew; what played goes on where it was.
    void ResetAudio();
    static void RestartAudioOutput();
    void ResetFreezeDetection();
    static int GetAssignedVoiceCount();

    static void Init();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void Heartbeat(float peak);
    void RecoverStoppedOutput();
    void DetectFreeze(float signature);

    Engine::Asset<Engine::AudioMixer> _audioMixer;
    float _maxMasterVolume = 10;
    bool _logAudioHeartbeat = false;
    bool _watchdogEnabled = true;
    bool _freezeDetectionEnabled = true;
    bool _stoppedOutputRecoveryEnabled = false;

    float _lastSignature = std::numeric_limits<float>::quiet_NaN();  // none yet: equals nothing, itself included
    float _frozenTimer = 0;
    int _frozenFrames = 0;
    float _cooldownTimer = 0, _heartbeatTimer = 0;
    int _recoveryStage = 0;
    float _recoveryTimer = 0;

    REFLECTED
};

}
