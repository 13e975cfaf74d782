/*
 * Ties a panel's toggles and sliders to the stored settings and lets a gamepad walk over them. At
 * the start the widgets' Changed events are bound to handlers that pass new values to
 * SoundSettings or Settings. Whenever the panel is enabled, the widgets are filled from Settings
 * without raising those events. Frame by frame, OnFrame decides whether the panel may react and
 * hands gamepad input to Navigate, which changes the selected row and column or a slider's value.
 * ShowSelection then moves the highlight, and _lastSelected remembers which widget is lit so that
 * it can be darkened again.
 */
#include "game/battles/BattleSettings.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleAbilitySortingPopup.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/core/Settings.h"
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
using ::Util::ExtensionMethods::InteractableExtensionMethods;

// --- the five of them ---

void BattleSettings::OnMusicToggled(bool isOn) { SoundSettings::SetMusicEnabled(isOn); }
void BattleSettings::OnEffectsToggled(bool isOn) { SoundSettings::SetEffectsEnabled(isOn); }
void BattleSettings::OnMusicVolumeChanged(float volume) { SoundSettings::SetMusicVolume(volume, _musicSliderLabel); }
void BattleSettings::OnEffectsVolumeChanged(float volume) { SoundSettings::SetEffectsVolume(volume, _sfxSliderLabel); }
void BattleSettings::OnAutoBattleToggled(bool isOn) {
    ::Settings::AutoBattle.Set(isOn);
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
    // OnFrame does nothing while the popup is active, so a popup left open would block the gamepad
    // when the panel comes back.
    if (_sortingPopup) _sortingPopup->Owner().SetActive(false);
    const float music = ::Settings::MusicVolume.Get(), effects = ::Settings::EffectsVolume.Get();
    // Silent setters keep the handlers from writing the values just read back into the settings.
    // As the volume handlers don't run either, both labels must be filled by hand below.
    _musicToggle->SetIsOnWithoutEvent(::Settings::Music.IsOn());
    _sfxToggle->SetIsOnWithoutEvent(::Settings::Effects.IsOn());
    _enableAutoBattle->SetIsOnWithoutEvent(::Settings::AutoBattle.IsOn());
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
    // Column 0 holds the toggles, column 1 the sliders and, in the last row, the sort button; row
    // 1 with column 1 gives _sfxSlider. The indexes aren't checked here: Navigate keeps them
    // within the grid.
    const Engine::Ref<Engine::Selectable> grid[3][2] = {
        {_musicToggle, _musicSlider}, {_sfxToggle, _sfxSlider}, {_enableAutoBattle, _sortSkillsButton}};
    return grid[_selectedRow][_selectedCol];
}

void BattleSettings::ShowSelection(bool isShown) {
    // The old widget goes dark first, so a call for the same widget lights it anew, with 1.1 while
    // a slider is being adjusted and 1.05 otherwise.
    if (_lastSelected) ::UI::Highlight::ShowAtOnce(&_lastSelected->Owner(), false);
    _lastSelected = isShown ? Selected() : Engine::Ref<Engine::Selectable>();
    if (_lastSelected) ::UI::Highlight::ShowAtOnce(&_lastSelected->Owner(), true, _isAdjustingSlider ? 1.1f : 1.05f);
}

void BattleSettings::OnFrame() {
    if (!GameInput::Hears(*this) || (_sortingPopup && _sortingPopup->Owner().IsActive())) return;
    if (GameInput::WasCancelled()) {
        ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return Owner().SetActive(false);
    }
    if (!GameInput::IsUsingGamepad()) return;
    Engine::UiEvents::Select(nullptr);
    Navigate();
}

void BattleSettings::Navigate() {
    constexpr float Pushed = 0.5f, VolumeStep = 0.05f;
    constexpr double BetweenVolumes = 0.1, BetweenMoves = 0.15;
    const Engine::Vector2 stick = GameInput::Instance->NavigateInput();
    const bool isAcross = std::abs(stick.X) > Pushed, isUpOrDown = std::abs(stick.Y) > Pushed, wasSubmitted = GameInput::WasSubmitted();
    if (!isAcross && !isUpOrDown) _navigationCooldown = 0;  // only a held stick waits
    // Unscaled time keeps the repeat rate the same when the game's time is slowed or stopped.
    const bool canMove = Engine::Time::UnscaledNow() >= _navigationCooldown;
    const auto wait = [this](double seconds) { _navigationCooldown = Engine::Time::UnscaledNow() + seconds; };
    // While a slider is being adjusted, the method returns before the grid is touched, so up and
    // down do nothing.
    if (const auto slider = Engine::RefCast<Engine::Slider>(Selected()); slider && _isAdjustingSlider) {
        if (canMove && isAcross) {
            // One step right from 0.98 would give 1.03, which is clamped to 1.
            const float volume = slider->Value() + (stick.X > 0 ? VolumeStep : -VolumeStep);
            InteractableExtensionMethods::SetValue(slider, std::clamp(volume, 0.0f, 1.0f));
            wait(BetweenVolumes);
        }
        if (!wasSubmitted) return;
        _isAdjustingSlider = false;
        return ShowSelection(true);
    }
    const bool moves = canMove && (isAcross || isUpOrDown);
    if (moves) {
        // Row 0 is on top, so pushing up lowers the index. On a diagonal the vertical part wins:
        // (0.7, 0.7) in row 1 leads to row 0 and keeps the column.
        if (isUpOrDown) _selectedRow = std::clamp(_selectedRow + (stick.Y > 0 ? -1 : 1), 0, 2);
        else _selectedCol = stick.X > 0 ? 1 : 0;
        wait(BetweenMoves);
    }
    // Handled after the move, so a push and a press in one frame act on the widget just reached. A
    // slider isn't clicked but enters adjusting mode, which the next press ends.
    if (wasSubmitted) {
        const auto selected = Selected();
        if (Engine::RefCast<Engine::Slider>(selected)) _isAdjustingSlider = true;
        else if (const auto toggle = Engine::RefCast<Engine::Toggle>(selected)) InteractableExtensionMethods::Click(toggle);
        else if (const auto button = Engine::RefCast<Engine::Button>(selected)) InteractableExtensionMethods::Click(button);
    }
    if (moves || wasSubmitted) ShowSelection(true);
}

}
