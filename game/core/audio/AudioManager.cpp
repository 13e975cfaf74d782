/*
 * Sets the mixer's levels and watches the sound output frame by frame. OnFrame reduces the newest
 * samples to a peak and a signature, then passes them to the heartbeat log, the recovery of a
 * stopped output and the freeze detection, in that order. The last two share a cooldown, so that
 * an output just restarted isn't judged at once. Timers run on unscaled time.
 */
#include "game/core/audio/AudioManager.h"

#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Sound.h"
#include "game/core/Analytics.h"
#include "game/core/Settings.h"
#include "game/util/FloatExtensions.h"

REFLECT(Audio::AudioManager, Engine::Component)
    FIELD(_audioMixer)
    FIELD(_maxMasterVolume)
    FIELD(_logAudioHeartbeat)
    FIELD(_watchdogEnabled)
    FIELD(_freezeDetectionEnabled)
    FIELD(_stoppedOutputRecoveryEnabled)
END

namespace Audio {

static constexpr float Silence = -80;
static constexpr float SilenceThreshold = 0.0001f;
static constexpr float FreezeResetSeconds = 0.1f;
static constexpr int FreezeResetFrames = 3;
static constexpr float ResetCooldownSeconds = 5;
static constexpr float RecoveryStageSeconds = 0.5f;
static constexpr float HeartbeatSeconds = 2;

Engine::Ref<AudioManager> AudioManager::Instance;
// As the mixer was designed. A manager that starts in the middle of a fade finds another level.
static std::optional<float> designedMasterVolume;

void AudioManager::Init() {
    Instance = nullptr;
    designedMasterVolume.reset();
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &AudioManager::Init);

void AudioManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

// The first manager to start with a mixer reads the designed level; later ones take over that
// value instead of reading the mixer, which may be in mid-fade by then.
void AudioManager::OnStarted() {
    Component::OnStarted();
    if (!designedMasterVolume && _audioMixer) {
        designedMasterVolume = _audioMixer->GetFloat("Master_Volume");
        if (designedMasterVolume) _audioMixer->SetFloat("Master_Volume", *designedMasterVolume);  // heard from now on
    }
    if (designedMasterVolume) _maxMasterVolume = *designedMasterVolume;
    UpdateSettingsFromPreferences();
}

// A share of 1 gives 0 dB, 0.5 about -6 dB and 0.1 gives -20 dB. Zero has no logarithm, so it
// becomes Silence; the lower bound 0.0001 gives the same -80 dB.
float AudioManager::PercentToDecibel(float percent) {
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(percent, 0)) return Silence;
    return 20 * std::log10(std::max(percent, 0.0001f));
}
// Silence comes back as 0.0001, not as 0. Levels above 0 dB give more than 1: 10 dB is about 3.16.
float AudioManager::DecibelToPercent(float decibel) { return std::pow(10.0f, std::max(decibel, Silence) / 20); }

void AudioManager::UpdateSettingsFromPreferences() {
    if (!_audioMixer) return;
    // A setting that is switched off counts as volume 0, while the stored volume stays as it was.
    const float music = ::Settings::Music.IsOn() ? ::Settings::MusicVolume.Get() : 0;
    _audioMixer->SetFloat("MUS_Volume_Setting", PercentToDecibel(music));
    const float effects = ::Settings::Effects.IsOn() ? ::Settings::EffectsVolume.Get() : 0;
    _audioMixer->SetFloat("SFX_Volume_Setting", PercentToDecibel(effects));
}

void AudioManager::SetMasterVolumePercent(float percent) {
    if (_audioMixer) _audioMixer->SetFloat("Master_Volume", PercentToDecibel(percent));
}

float AudioManager::GetMasterVolumePercent() const {
    // Without a mixer or a readable value the level counts as 0 dB, which is a share of 1.
    return DecibelToPercent(_audioMixer ? _audioMixer->GetFloat("Master_Volume").value_or(0) : 0);
}

void AudioManager::RestartAudioOutput() {
    Engine::AudioOutput::Stop();
    Engine::AudioOutput::Start();
}

void AudioManager::ResetAudio() {
    // Voices and their times are noted before the reset, since afterwards each is started again
    // from its noted time. The shared pointers keep the voices alive meanwhile.
    std::vector<std::pair<std::shared_ptr<Engine::Voice>, float>> playing;
    for (const auto& voice : Engine::Sound::Voices())
        if (voice->IsPlaying()) playing.emplace_back(voice, voice->Time());
    Engine::AudioOutput::Reset();
    for (const auto& [voice, time] : playing) voice->PlayFrom(time);
    UpdateSettingsFromPreferences();
    SetMasterVolumePercent(MaxMasterVolumePercent());
    ResetFreezeDetection();
    _cooldownTimer = ResetCooldownSeconds;
}

void AudioManager::ResetFreezeDetection() {
    _frozenFrames = 0;
    // NaN makes the next signature count as new, so counting starts over.
    _lastSignature = std::numeric_limits<float>::quiet_NaN();
    _frozenTimer = 0;
}

int AudioManager::GetAssignedVoiceCount() {
    const auto& voices = Engine::Sound::Voices();
    return static_cast<int>(std::count_if(voices.begin(), voices.end(), [](const auto& voice) { return voice->IsAssigned(); }));
}

void AudioManager::OnFrame() {
    if (!_watchdogEnabled) return;
    float peak = 0, signature = 0;
    for (const float sample : Engine::AudioOutput::NewestSamples()) {
        peak = std::max(peak, std::abs(sample));
        signature += sample * sample;
    }
    if (_logAudioHeartbeat) Heartbeat(peak);
    if (_stoppedOutputRecoveryEnabled) {
        // While the output is stopped there is nothing to compare, so the freeze count is cleared
        // and the frame ends here.
        if (!Engine::AudioOutput::IsStarted()) {
            RecoverStoppedOutput();
            return ResetFreezeDetection();
        }
        // The output runs again after at least one attempt: the stages start over for the next
        // stop, and freeze detection pauses for the cooldown.
        if (_recoveryStage > 0) {
            _recoveryStage = 0;
            _recoveryTimer = 0;
            _cooldownTimer = ResetCooldownSeconds;
        }
    }
    if (!_freezeDetectionEnabled) return;
    if (_cooldownTimer > 0) {
        _cooldownTimer -= Engine::Time::UnscaledDelta();
        return;
    }
    // Silent buffers all look alike and would pass for a freeze.
    if (peak < SilenceThreshold) return ResetFreezeDetection();
    DetectFreeze(signature);
}

// A loudspeaker that hangs plays the same buffer again and again.
void AudioManager::DetectFreeze(float signature) {
    if (!::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(signature, _lastSignature)) {
        _frozenFrames = 0;
        _frozenTimer = 0;
    } else {
        _frozenTimer += Engine::Time::UnscaledDelta();
        ++_frozenFrames;
        // Both limits must be met. At 0.05 s a frame, 0.1 s is reached after two equal frames, but
        // the restart waits for the fourth; at 0.01 s a frame the time decides.
        if (_frozenTimer >= FreezeResetSeconds && _frozenFrames > FreezeResetFrames) {
            RestartAudioOutput();
            _frozenFrames = 0;
            _cooldownTimer = ResetCooldownSeconds;
            _frozenTimer = 0;
        }
    }
    _lastSignature = signature;
}

// Climbs one stage per half second while the output stays stopped: a plain start at once, then a
// full reset, then a report. After that, stage 3 does nothing more until OnFrame sees the output
// running and goes back to 0.
void AudioManager::RecoverStoppedOutput() {
    if (_recoveryStage > 2) return;
    _recoveryTimer -= Engine::Time::UnscaledDelta();
    if (_recoveryTimer > 0) return;
    if (_recoveryStage == 0) Engine::AudioOutput::Start();
    else if (_recoveryStage == 1) ResetAudio();
    else ::Util::Analytics::LogExceptionToCrashlytics(std::string("Audio output thread is stopped and could not be recovered."));
    ++_recoveryStage;
    _recoveryTimer = RecoveryStageSeconds;
}

void AudioManager::Heartbeat(float peak) {
    _heartbeatTimer -= Engine::Time::UnscaledDelta();
    if (_heartbeatTimer > 0) return;
    _heartbeatTimer = HeartbeatSeconds;
    Engine::Log::Info("sound: peak {0}, {1} voices, {2}", peak, GetAssignedVoiceCount(), Engine::AudioOutput::Configuration());
}

}
