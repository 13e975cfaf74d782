/*
 * Turns volume parameters and the levels of the situation from decibels into one linear gain for
 * each sound group. All mixers and snapshots work on one shared state, and Update has to run
 * regularly to move the situation towards the snapshot chosen last.
 */
#include "engine/sound/Mixer.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Engine::MixerSnapshot, Engine::AssetObject)
    FIELD_AS(_music, "Music")
    FIELD_AS(_effects, "Effects")
END
REFLECT(Engine::AudioMixer, Engine::AssetObject)
    FIELD_AS(_parameters, "Parameters")
END

namespace Engine {

namespace {

struct Levels {
    float Music = 0, Effects = 0;
};

struct State {
    std::map<std::string, float> Parameters;  // what was set; the rest is as designed
    Levels From, Situation, To;
    double Start = 0, End = 0;
} state;

// 0 gives 1, -20 gives 0.1, and -80 or less is full silence.
float ToGain(float decibels) { return decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20); }

}

bool AudioMixer::SetFloat(const std::string& parameter, float decibels) const {
    if (!_parameters.Contains(parameter)) return false;
    state.Parameters[parameter] = decibels;
    return true;
}

std::optional<float> AudioMixer::GetFloat(const std::string& parameter) const {
    const auto set = state.Parameters.find(parameter);
    if (set != state.Parameters.end()) return set->second;
    const float* const designed = _parameters.Find(parameter);
    return designed ? std::optional(*designed) : std::nullopt;
}

float AudioMixer::Gain(SoundGroup group) {
    const auto level = [](const char* parameter) {
        const auto set = state.Parameters.find(parameter);
        return set == state.Parameters.end() ? 0.0f : set->second;
    };
    // Each alone may mean silence.
    const float situation = ToGain(group == SoundGroup::Music ? state.Situation.Music : state.Situation.Effects);
    // Multiplying gains adds decibels: -20 for the whole and -20 for the group give 0.01.
    return ToGain(level("Master_Volume")) * ToGain(level(group == SoundGroup::Music ? "MUS_Volume_Setting" : "SFX_Volume_Setting")) *
        situation;
}

void AudioMixer::Update() {
    const double now = Time::UnscaledNow();
    // Two seconds into a glide of four this is 0.5. The comparison also keeps a glide of zero
    // seconds from dividing by zero.
    const float part = now >= state.End ? 1 : static_cast<float>((now - state.Start) / (state.End - state.Start));
    state.Situation = {
        state.From.Music + (state.To.Music - state.From.Music) * part, state.From.Effects + (state.To.Effects - state.From.Effects) * part};
}

void AudioMixer::Reset() { state = {}; }

void MixerSnapshot::TransitionTo(float seconds) const {
    // Brings the situation up to date first, so that a new glide begins where a running one
    // stands, without a jump.
    AudioMixer::Update();
    state.From = state.Situation;
    state.To = {_music, _effects};
    state.Start = Time::UnscaledNow();
    state.End = state.Start + seconds;
}

}
