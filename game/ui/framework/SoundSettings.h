#pragma once
#include "engine/object/Ref.h"

namespace Engine {
class UiText;
}

// The player's four settings of sound, which stand on two pages: kept, heard at once, and shown.
namespace UI::SoundSettings {

void SetMusicEnabled(bool isOn);
void SetEffectsEnabled(bool isOn);
void SetMusicVolume(float volume, const Engine::Ref<Engine::UiText>& label);
void SetEffectsVolume(float volume, const Engine::Ref<Engine::UiText>& label);
void ShowVolume(const Engine::Ref<Engine::UiText>& label, float volume);

}
