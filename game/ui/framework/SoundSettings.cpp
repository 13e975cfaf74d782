#include "game/ui/framework/SoundSettings.h"

#include "engine/ui/UiText.h"
#include "game/core/CustomPrefs.h"
#include "game/core/audio/AudioManager.h"
#include "game/util/FloatExtensions.h"

namespace UI::SoundSettings {

using ::Util::CustomPrefs;

static void Apply() {
    if (::Audio::AudioManager::Instance) ::Audio::AudioManager::Instance->UpdateSettingsFromPreferences();
}
static void SetVolume(const char* key, float volume, const Engine::Ref<Engine::UiText>& label) {
    CustomPrefs::SetFloat(key, volume);
    Apply();
    ShowVolume(label, volume);
}

void SetMusicEnabled(bool isOn) {
    CustomPrefs::SetBool("Music Enabled", isOn);
    Apply();
}
void SetEffectsEnabled(bool isOn) {
    CustomPrefs::SetBool("SFX Enabled", isOn);
    Apply();
}
void SetMusicVolume(float volume, const Engine::Ref<Engine::UiText>& label) { SetVolume("Music Volume", volume, label); }
void SetEffectsVolume(float volume, const Engine::Ref<Engine::UiText>& label) { SetVolume("SFX Volume", volume, label); }

void ShowVolume(const Engine::Ref<Engine::UiText>& label, float volume) {
    if (label) label->SetText(std::to_string(::Util::ExtensionMethods::FloatExtensions::RoundToInt(volume * 100)));
}

}
