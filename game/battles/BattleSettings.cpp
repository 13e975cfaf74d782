#include "game/battles/BattleSettings.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleAbilitySortingPopup.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/core/CustomPrefs.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/SoundSettings.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT(Battles::UI::BattleSettings, Engine::Component)
    FIELD(_musicToggle)
    FIELD(_musicSlider)
    FIELD(_musicSliderLabel)
    FIELD(_sfxToggle)
    FIELD(_sfxSlider)
    FIELD(_sfxSliderLabel)
    FIELD(_enableAutoBattle)
    FIELD(_sortSkillsButton)
    FIELD(_sortingPopup)
END

namespace Battles::UI {

namespace SoundSettings = ::UI::SoundSettings;
using ::ControllerSupport::GameInput;
using ::Util::CustomPrefs;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

// --- the five of them ---

void BattleSettings::OnMusicToggled(bool isOn) { SoundSettings::SetMusicEnabled(isOn); }
void BattleSettings::OnEffectsToggled(bool isOn) { SoundSettings::SetEffectsEnabled(isOn); }
void BattleSettings::OnMusicVolumeChanged(float volume) { SoundSettings::SetMusicVolume(volume, _musicSliderLabel); }
void BattleSettings::OnEffectsVolumeChanged(float volume) { SoundSettings::SetEffectsVolume(volume, _sfxSliderLabel); }
void BattleSettings::OnAutoBattleToggled(bool isOn) {
    CustomPrefs::SetBool("Auto Battle Setting", isOn);
    const auto view = Owner().FindAbove<BattleView>();
    if (view && BattleController::Instance) view->UpdateAutoBattleToggle(BattleController::Instance);
}

void BattleSettings::OnStarted() {
    Component::OnStarted();
    _musicToggle->Changed.Add(Engine::Bind<&BattleSettings::OnMusicToggled>(this));
    _sfxToggle->Changed.Add(Engine::Bind<&BattleSettings::OnEffectsToggled>(this));
    _musicSlider->Changed.Add(Engine::Bind<&BattleSettings::OnMusicVolumeChanged>(this));
    _sfxSlider->Changed.Add(Engine::Bind<&BattleSettings::OnEffectsVolumeChanged>(this));
    _enableAutoBattle->Changed.Add(Engine::Bind<&BattleSettings::OnAutoBattleToggled>(this));
}

void BattleSettings::OnEnabled() {
    Component::OnEnabled();
    const float music = CustomPrefs::GetFloat("Music Volume", 1), effects = CustomPrefs::GetFloat("SFX Volume", 1);
    _musicToggle->SetIsOnWithoutEvent(CustomPrefs::GetBool("Music Enabled", true));
    _sfxToggle->SetIsOnWithoutEvent(CustomPrefs::GetBool("SFX Enabled", true));
    _enableAutoBattle->SetIsOnWithoutEvent(CustomPrefs::GetBool("Auto Battle Setting"));
    _musicSlider->SetValueWithoutEvent(music);
    _sfxSlider->SetValueWithoutEvent(effects);
    SoundSettings::ShowVolume(_musicSliderLabel, music);
    SoundSettings::ShowVolume(_sfxSliderLabel, effects);
    _isAdjustingSlider = false;
    _selectedRow = _selectedCol = 0;
    ShowSelection(GameInput::IsUsingGamepad());
}

void BattleSettings::OnDisabled() {
    ShowSelection(false);
    Component::OnDisabled();
}

// --- with a gamepad: three rows of two ---

Engine::Ref<Engine::Selectable> BattleSettings::Selected() const {
    const Engine::Ref<Engine::Selectable> grid[3][2] = {
        {_musicToggle, _musicSlider}, {_sfxToggle, _sfxSlider}, {_enableAutoBattle, _sortSkillsButton}};
    return grid[_selectedRow][_selectedCol];
}

void BattleSettings::ShowSelection(bool isShown) {
    if (_lastSelected) ::UI::Highlight::ShowAtOnce(&_lastSelected->Owner(), false);
    _lastSelected = isShown ? Selected() : Engine::Ref<Engine::Selectable>();
    if (_lastSelected) ::UI::Highlight::ShowAtOnce(&_lastSelected->Owner(), true, _isAdjustingSlider ? 1.1f : 1.05f);
}

void BattleSettings::OnFrame() {
    if (_sortingPopup && _sortingPopup->Owner().IsActive()) return;
    if (GameInput::WasCancelled()) {
        ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return Owner().SetActive(false);
    }
    if (!GameInput::IsUsingGamepad() || !GameInput::Instance) return;
    Engine::UiEvents::Select(nullptr);
    Navigate();
}

void BattleSettings::Navigate() {
    Engine::Vector2 direction;
    const bool hasMoved = GameInput::Instance->TryGetNavigationDirection(direction), wasSubmitted = GameInput::WasSubmitted();
    if (!hasMoved && !wasSubmitted) return;
    const auto slider = Engine::RefCast<Engine::Slider>(Selected());
    if (_isAdjustingSlider && slider) {
        if (hasMoved && std::abs(direction.X) > 0.5f)
            InteractableExtensionMethods::SetValue(slider, std::clamp(slider->Value() + (direction.X > 0 ? 0.05f : -0.05f), 0.0f, 1.0f));
        if (wasSubmitted) _isAdjustingSlider = false;
    } else {
        if (hasMoved && std::abs(direction.Y) > 0.5f) _selectedRow = std::clamp(_selectedRow + (direction.Y > 0 ? -1 : 1), 0, 2);
        else if (hasMoved) _selectedCol = direction.X > 0 ? 1 : 0;
        else if (slider) _isAdjustingSlider = true;
        else if (const auto toggle = Engine::RefCast<Engine::Toggle>(Selected())) InteractableExtensionMethods::Click(toggle);
        else if (const auto button = Engine::RefCast<Engine::Button>(Selected())) InteractableExtensionMethods::Click(button);
    }
    ShowSelection(true);
}

}
