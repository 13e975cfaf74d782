/*
 * Stores the sound preferences and has the audio manager take them up at once. The volume setters
 * also refresh the label beside their slider.
 */
#include "game/ui/framework/SoundSettings.h"

#include "engine/ui/UiText.h"
#include "game/core/Settings.h"
#include "game/core/audio/AudioManager.h"
#include "game/util/FloatExtensions.h"

namespace UI::SoundSettings {

static void Apply() {
    // Without a manager the preference is still stored; only the immediate effect is left out.
    if (::Audio::AudioManager::Instance) ::Audio::AudioManager::Instance->UpdateSettingsFromPreferences();
}
static void SetVolume(const ::Settings::Volume& setting, float volume, const Engine::Ref<Engine::UiText>& label) {
    // Stored first, since the manager updates itself from the preferences and is not handed the
    // new volume.
    setting.Set(volume);
    Apply();
    ShowVolume(label, volume);
}

void SetMusicEnabled(bool isOn) {
    ::Settings::Music.Set(isOn);
    Apply();
}
void SetEffectsEnabled(bool isOn) {
    ::Settings::Effects.Set(isOn);
    Apply();
}
void SetMusicVolume(float volume, const Engine::Ref<Engine::UiText>& label) { SetVolume(::Settings::MusicVolume, volume, label); }
void SetEffectsVolume(float volume, const Engine::Ref<Engine::UiText>& label) { SetVolume(::Settings::EffectsVolume, volume, label); }

void ShowVolume(const Engine::Ref<Engine::UiText>& label, float volume) {
    // Shown as a rounded percentage without a sign: 0.456 becomes 46. The label may be missing.
    if (label) label->SetText(std::to_string(::Util::ExtensionMethods::FloatExtensions::RoundToInt(volume * 100)));
}

}
