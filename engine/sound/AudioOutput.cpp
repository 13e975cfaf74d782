/*
 * Mixes with an OpenAL loopback device and lets SDL play the result, which asks for samples
 * through Fill on its own thread. The mixer has to be open before the loudspeaker starts, because
 * Fill renders from it. If a part can't be opened, all is torn down and the output counts as
 * silent. Simulated can stand in for what the device would report.
 */
#include "engine/sound/AudioOutput.h"

#include "engine/Engine.h"
#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/sound/Sound.h"
#include "engine/sound/SoundClip.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/efx.h>
#include <AL/alext.h>
#include <SDL.h>

namespace Engine {

AudioOutput::Simulation AudioOutput::Simulated;

namespace {

constexpr int Rate = 44100;
// Short enough that the newest samples differ from frame to frame.
constexpr int BufferSize = 512;

struct State {
    SDL_AudioDeviceID Loudspeaker = 0;
    bool IsStarted = false;
    ALCdevice* Mixer = nullptr;
    ALCcontext* Context = nullptr;
    LPALCRENDERSAMPLESSOFT Render = nullptr;
    std::array<float, AudioOutput::SampleWindow> Newest{};  // guarded by the loudspeaker's lock
} state;

// The sound library mixes, the window system plays. Runs on the loudspeaker's thread.
void Fill(void*, Uint8* bytes, int size) {
    auto* const samples = reinterpret_cast<float*>(bytes);
    // A frame is two floats, 8 bytes: 4096 bytes are 512 frames. The last 256 of them are kept,
    // from samples[512] on, and the step of 2 picks the left channel.
    const int frames = size / static_cast<int>(2 * sizeof(float));
    state.Render(state.Mixer, samples, frames);
    const int count = std::min(frames, AudioOutput::SampleWindow);
    for (int i = 0; i < count; ++i) state.Newest[static_cast<std::size_t>(i)] = samples[2 * (frames - count + i)];
}

bool OpenMixer() {
    if (!alcIsExtensionPresent(nullptr, "ALC_SOFT_loopback")) return false;
    // Extension functions aren't linked and must be fetched by name, once the extension is known
    // to be there.
    const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    state.Render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    state.Mixer = open(nullptr);
    if (!state.Mixer) return false;
    // No effects are used; each voice would keep room for two. Several loud sounds at once are held below the top.
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, Rate,
        ALC_MAX_AUXILIARY_SENDS, 0, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    state.Context = alcCreateContext(state.Mixer, attributes);
    return state.Context && alcMakeContextCurrent(state.Context);
}

bool OpenLoudspeaker() {
    SDL_AudioSpec wanted{}, got{};
    wanted.freq = Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = BufferSize;
    wanted.callback = &Fill;
    // The last 0 allows no deviation from the wanted format. SDL converts if the device differs,
    // so Fill can count on stereo floats.
    state.Loudspeaker = SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, 0);
    return state.Loudspeaker != 0;
}

}

void AudioOutput::Install() {
    Simulated = {};
    if (Options().Screen == Display::None) return;
    // A hidden game mixes for nobody, so that scripts play it as it is.
    if (Options().Screen == Display::Offscreen) SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    // Stops at the first failure; Uninstall copes with a state that is filled in part.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || !OpenMixer() || !OpenLoudspeaker()) {
        Log::Warning("there is no sound: {0}", SDL_GetError());
        return Uninstall();
    }
    Start();
}

void AudioOutput::Uninstall() {
    // The loudspeaker goes first: closing it ends the calls of Fill, which would otherwise render
    // from a mixer that is gone.
    if (state.Loudspeaker) SDL_CloseAudioDevice(state.Loudspeaker);
    if (state.Context) {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(state.Context);
    }
    if (state.Mixer) alcCloseDevice(state.Mixer);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    state = {};
}

bool AudioOutput::IsSilent() { return !state.Context; }
// Silent output counts as started, since sounds then run by the clock and wait for no device.
bool AudioOutput::IsStarted() { return Simulated.IsUsed ? Simulated.IsStarted : IsSilent() || state.IsStarted; }

void AudioOutput::Start() {
    ++Simulated.Starts;
    state.IsStarted = true;
    if (state.Loudspeaker) SDL_PauseAudioDevice(state.Loudspeaker, 0);
}

void AudioOutput::Stop() {
    ++Simulated.Stops;
    state.IsStarted = false;
    if (state.Loudspeaker) SDL_PauseAudioDevice(state.Loudspeaker, 1);
}

void AudioOutput::Reset() {
    ++Simulated.Resets;
    Sound::SilenceAll();
    if (!state.Loudspeaker) return;
    // Only the loudspeaker is replaced. Mixer and context stay, and with them the sources and
    // buffers made so far.
    SDL_CloseAudioDevice(state.Loudspeaker);
    if (OpenLoudspeaker()) Start();
}

std::string AudioOutput::Configuration() {
    return IsSilent() ? "silent" : Format("{0} Hz, buffers of {1}, {2}", Rate, BufferSize, SDL_GetCurrentAudioDriver());
}

std::array<float, AudioOutput::SampleWindow> AudioOutput::NewestSamples() {
    if (Simulated.IsUsed) return Simulated.Samples;
    if (!state.Loudspeaker) return {};
    // Keeps Fill from writing while the window is copied.
    SDL_LockAudioDevice(state.Loudspeaker);
    const auto samples = state.Newest;
    SDL_UnlockAudioDevice(state.Loudspeaker);
    return samples;
}

unsigned AudioOutput::BufferOf(const SoundClip& clip) {
    // Decoded on first use and kept in the clip, so later voices share the buffer. OpenAL takes
    // its own copy of the samples.
    if (!clip._buffer) {
        const std::vector<std::int16_t> samples = clip.Decode();
        alGenBuffers(1, &clip._buffer);
        alBufferData(clip._buffer, clip.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
            static_cast<ALsizei>(samples.size() * sizeof(std::int16_t)), clip.Rate());
    }
    return clip._buffer;
}

void AudioOutput::StartTogether(const std::vector<unsigned>& sources) {
    if (sources.empty()) return;
    // No rendering can fall between the starts while the lock is held.
    SDL_LockAudioDevice(state.Loudspeaker);
    alSourcePlayv(static_cast<ALsizei>(sources.size()), sources.data());
    SDL_UnlockAudioDevice(state.Loudspeaker);
}

void AudioOutput::Forget(unsigned buffer) {
    // Without a context there is nothing that could take the call.
    if (state.Context) alDeleteBuffers(1, &buffer);
}

}
