/*
 * Connects the controls of the settings tab with the stored preferences and with the sound,
 * screen, frame rate and camera they govern. OnStarted attaches the handlers, and OnEnabled fills
 * the controls from what is stored without raising events, so that filling does not run the
 * handlers. A handler stores its value first and then applies it or dispatches a signal, because
 * those who react may read the stored value. The sliders for zoom and UI scale go through
 * InvertSliderValue both when filled and when read, so it has to undo itself.
 */
#include "game/ui/framework/SettingsView.h"

#include "engine/draw/Screen.h"
#include "engine/input/InputAction.h"
#include "engine/input/InputDevice.h"
#include "engine/object/Application.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Settings.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/framework/SoundSettings.h"
#include "game/ui/framework/UiScaling.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ScreenOrientationSetter.h"

// A new control needs an entry in three places: a field here, a listener in OnStarted and its
// stored value in FillControls.
REFLECT(UI::SettingsView, Engine::Component)
    FIELD(_startScene)
    FIELD(_saveButtonText)
    FIELD(_saveGameLocalizedString)
    FIELD(_savingGameLocalizedString)
    FIELD(_savedGameLocalizedString)
    FIELD(_savingInDungeonLocalizedString)
    FIELD(_failedToSaveGameLocalizedString)
    FIELD(_redeemingCodeLocalizedString)
    FIELD(_redeemCodeSuccessLocalizedString)
    FIELD(_redeemingCodeFailedSoftLocalizedString)
    FIELD(_redeemingCodeFailedHardLocalizedString)
    FIELD(_redeemCodeInputDescription)
    FIELD(_redeemCodeInputPlaceholder)
    FIELD(_redeemCodeInDungeonConfirmLocalizedString)
    FIELD(_unstuckConfirmationLocalizedString)
    FIELD(_unstuckDungeonConfirmationLocalizedString)
    FIELD(_unstuckCooldownLocalizedString)
    FIELD(_mainMenuConfirmLocalizedString)
    FIELD(_mainMenuInDungeonConfirmLocalizedString)
    FIELD(_exitGameConfirmLocalizedString)
    FIELD(_exitGameInDungeonConfirmLocalizedString)
    FIELD(_musicToggle)
    FIELD(_musicSlider)
    FIELD(_musicSliderLabel)
    FIELD(_sfxToggle)
    FIELD(_sfxSlider)
    FIELD(_sfxSliderLabel)
    FIELD(_allowPortraitToggle)
    FIELD(_sixtyFpsToggle)
    FIELD(_lessParticlesToggle)
    FIELD(_increaseBrightnessToggle)
    FIELD(_fixedJoystickToggle)
    FIELD(_tapToMoveToggle)
    FIELD(_showAutoBattleToggle)
    FIELD(_notificationsToggle)
    FIELD(_allowFriendlyChallengesToggle)
    FIELD(_pcSettings)
    FIELD(_uiScaleSlider)
    FIELD(_limitFrameRateToggle)
    FIELD(_limitFrameRateSlider)
    FIELD(_limitFrameRateSliderLabel)
    FIELD(_vsyncToggle)
    FIELD(_cameraZoomOffsetSlider)
    FIELD(_fullscreenModeDropdown)
    FIELD(_resolutionDropdown)
    FIELD(_playTime)
    FIELD(_userIdLabel)
    FIELD(_characterGUIDLabel)
    FIELD(_copiedToClipboardLabel)
    FIELD(_versionLabel)
    FIELD(_androidOnlyObjects)
    FIELD(_iosOnlyObjects)
    FIELD(_playtimeLocalizedString)
    FIELD(_subTabPanels)
    FIELD(_subTabButtons)
    FIELD(_versionLocalizedString)
    FIELD(_localeDropdownPanel)
    FIELD(_localeItemsPerColumn)
    OPERATION(SaveGame)
    OPERATION(GoToMainMenu)
    OPERATION(ExitGame)
    OPERATION(Unstuck)
    OPERATION(RedeemCode)
    OPERATION(RestorePurchases)
    OPERATION(CopyUserIdAndGuidToClipboard)
    OPERATION(OnSubTabButtonClicked)
END

namespace UI {

using ::Core::Signals::Signals;
using ::Util::CustomPrefs;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

// --- preferences that others use too ---

bool SettingsView::LimitFrameRate() { return CustomPrefs::GetBool("Limit Frame Rate"); }
// Counts as 60 until the player has chosen a rate. The key has to stay the same as in
// SetLimitFrameRateValue, or the stored choice is no longer found.
int SettingsView::LimitFrameRateValue() { return CustomPrefs::GetInt("Limit Frame Rate Value", 60); }
// On until the player turns it off.
bool SettingsView::VSync() { return CustomPrefs::GetBool("VSync", true); }
bool SettingsView::AreNotificationsEnabled() { return ::Settings::Notifications.IsOn(); }
float SettingsView::CameraZoomOffset() { return CustomPrefs::GetFloat("Camera Zoom Offset"); }

// Switching the limit off passes -1 instead of a rate. The chosen rate stays stored and applies
// again when the limit comes back on.
void SettingsView::SetLimitFrameRate(bool limits) {
    CustomPrefs::SetBool("Limit Frame Rate", limits);
    Engine::Application::SetTargetFrameRate(limits ? LimitFrameRateValue() : -1);
}

void SettingsView::SetLimitFrameRateValue(int framesPerSecond) {
    CustomPrefs::SetInt("Limit Frame Rate Value", framesPerSecond);
    // With the limit off, the rate is stored for later and the running frame rate is left alone.
    if (LimitFrameRate()) Engine::Application::SetTargetFrameRate(framesPerSecond);
}

void SettingsView::SetVSync(bool isOn) {
    CustomPrefs::SetBool("VSync", isOn);
    Engine::Screen::SetVerticalSyncCount(isOn ? 1 : 0);
}

// Gives the place in the dropdown: 0 exclusive, 1 borderless, 2 windowed. A maximized window also
// counts as 2, so choosing that entry again makes it an ordinary window.
int SettingsView::FullscreenMode() {
    switch (Engine::Screen::GetFullScreenMode()) {
        case Engine::FullScreenMode::FullScreenWindow: return 1;
        case Engine::FullScreenMode::MaximizedWindow:
        case Engine::FullScreenMode::Windowed: return 2;
        default: return 0;
    }
}

void SettingsView::SetFullscreenMode(int mode) {
    using Engine::FullScreenMode;
    // The order must match the options in FillFullscreenModes and the numbers FullscreenMode
    // returns, as the dropdown hands over a bare index.
    static constexpr FullScreenMode Modes[] = {
        FullScreenMode::ExclusiveFullScreen, FullScreenMode::FullScreenWindow, FullScreenMode::Windowed};
    CustomPrefs::SetInt("Fullscreen Mode", mode);
    // An index outside 0 to 2 sets the mode the screen already has.
    Engine::Screen::SetFullScreenMode(mode >= 0 && mode <= 2 ? Modes[mode] : Engine::Screen::GetFullScreenMode());
}

void SettingsView::SetCameraZoomOffset(float offset) {
    using ::CameraStuff::CameraPresetID;
    // Stored before the camera is asked for its size below, since nothing here hands the offset to
    // the camera itself.
    CustomPrefs::SetFloat("Camera Zoom Offset", offset);
    const auto cameras = ::CameraStuff::CameraController::Instance;
    // Without a camera the new offset is stored and nothing moves.
    if (!cameras) return;
    const auto runner = GameDialogueRunner::Current();
    // A battle goes before a dialogue, so a dialogue running during a battle still gets the battle
    // preset.
    const auto preset = ::Battles::BattleController::IsAnyBattleActive() ? CameraPresetID::Battle
        : runner && runner->IsDialogueRunning()                          ? CameraPresetID::Dialogue
                                                                         : CameraPresetID::Main;
    // Eases to the new size over a quarter of a second. Stepping there at once would make the
    // slider jerk the picture.
    cameras->DOOrthographicSize(cameras->GetCameraPreset(preset).OrthographicSize(), 0.25f);
}

// --- the controls ---

void SettingsView::OnMusicToggleValueChanged(bool isOn) { SoundSettings::SetMusicEnabled(isOn); }
// The label goes along so that the number beside the slider follows the volume.
void SettingsView::OnMusicSliderValueChanged(float value) { SoundSettings::SetMusicVolume(value, _musicSliderLabel); }
void SettingsView::OnSfxToggleValueChanged(bool isOn) { SoundSettings::SetEffectsEnabled(isOn); }
void SettingsView::OnSfxSliderValueChanged(float value) { SoundSettings::SetEffectsVolume(value, _sfxSliderLabel); }
// Auto-rotation is asked for either way. The toggle decides the first two flags, and the last two
// are always true.
void SettingsView::OnAllowPortraitToggle(bool isOn) {
    ::Settings::Portrait.Set(isOn);
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(
        ::Util::ScreenOrientationSetter::SetScreenOrientationRoutine(Engine::ScreenOrientation::AutoRotation, isOn, isOn, true, true));
}
void SettingsView::OnSixtyFpsToggle(bool isOn) {
    ::Settings::SixtyFrames.Set(isOn);
    // Writes the same target that SetLimitFrameRate and SetLimitFrameRateValue write, so whichever
    // is called last decides.
    Engine::Application::SetTargetFrameRate(isOn ? 60 : 30);
}
void SettingsView::OnLessParticlesToggle(bool isOn) {
    CustomPrefs::SetBool("Less Particles", isOn);
    // The signal carries no value, so the preference must be stored before it goes out.
    Signals::Get<::Core::Signals::OnLessParticlesChanged>().Dispatch();
}
void SettingsView::OnIncreaseBrightnessToggle(bool isOn) {
    ::Settings::Brightness.Set(isOn);
    // There may be no camera; the setting is stored all the same.
    if (::CameraStuff::CameraController::Instance) ::CameraStuff::CameraController::Instance->UpdateBrightness();
}
void SettingsView::OnAllowFriendlyChallengesToggle(bool isOn) { ::Settings::FriendlyChallenges.Set(isOn); }
void SettingsView::OnNotificationsToggle(bool isOn) {
    ::Settings::Notifications.Set(isOn);
    // Written out at once instead of waiting for a later save of the preferences.
    CustomPrefs::Save();
    // Takes back what is already scheduled. Switching on schedules nothing here.
    if (!isOn) ::Core::Notifications::UnifiedNotificationManager::CancelAll();
}
void SettingsView::OnShowAutoBattleToggle(bool isOn) { ::Settings::AutoBattle.Set(isOn); }
void SettingsView::OnTapToMoveToggle(bool isOn) { ::Character::StateMachine::PlayerMovementState::SetTapToMove(isOn); }
void SettingsView::OnFixedJoystickToggle(bool isOn) {
    const auto mode = isOn ? Engine::JoystickMode::Fixed : Engine::JoystickMode::Floating;
    Engine::Joystick::SaveMode(mode);
    // Unlike the particle signal, this one carries the new mode, so listeners need not look it up.
    Signals::Get<::Core::Signals::OnJoystickTypeChanged>().Dispatch(mode);
}
void SettingsView::ZoomCamera(const Engine::InputAction& zoom) {
    const float value = zoom.Value();
    // Without input this ends here; otherwise each call would store the offset again and start
    // another camera move.
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(value, 0)) return;
    const bool isWheel = zoom.Device() && zoom.Device()->Kind() == Engine::DeviceKind::Mouse;
    // A wheel reports separate turns, which count in full, while a held control reports in every
    // frame and is scaled by the frame's length. A wheel value of 1 moves the offset by 1; a stick
    // at 1 moves it by 0.02 in a frame of 0.02 seconds, or by 1 in a second.
    const float step = isWheel ? value : value * Engine::Time::Delta();
    // Kept within the slider's range, so that FillControls can show any offset reached this way.
    SetCameraZoomOffset(std::clamp(CameraZoomOffset() + step, MinCameraZoomOffset, MaxCameraZoomOffset));
}

void SettingsView::OnCameraZoomOffsetSliderValueChanged(float value) {
    SetCameraZoomOffset(InvertSliderValue(MinCameraZoomOffset, MaxCameraZoomOffset, value));
}
void SettingsView::OnUiScaleSliderValueChanged(float value) {
    // The scale is set before the two signals, so that canvases adjusting themselves find the new
    // one.
    Util::UiScaling::SetUiScale(InvertSliderValue(Util::UiScaling::UiScalingMin, Util::UiScaling::UiScalingMax, value));
    Signals::Get<::Core::Signals::OnUiScaleSettingChanged>().Dispatch();
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().Dispatch();
}
void SettingsView::OnLimitFrameRateToggle(bool isOn) { SetLimitFrameRate(isOn); }
void SettingsView::OnLimitFrameRateSliderValueChanged(float value) {
    // The slider gives fractions and the rate is whole: 59.6 is stored as 60.
    SetLimitFrameRateValue(FloatExtensions::RoundToInt(value));
    if (_limitFrameRateSliderLabel) _limitFrameRateSliderLabel->SetText(Engine::ToText(static_cast<std::int64_t>(LimitFrameRateValue())));
}
void SettingsView::OnVsyncToggle(bool isOn) { SetVSync(isOn); }
void SettingsView::OnFullscreenModeDropdownValueChanged(int index) { SetFullscreenMode(index); }

// Lists each size once, though the screen may report it several times, for instance with different
// refresh rates. Walking backwards reverses the order: 1280 x 720, 1920 x 1080, 1920 x 1080
// becomes 1920 x 1080, 1280 x 720.
std::vector<Engine::Resolution> SettingsView::Resolutions() {
    std::vector<Engine::Resolution> sizes;
    const auto all = Engine::Screen::Resolutions();
    for (auto one = all.rbegin(); one != all.rend(); ++one) {
        const auto isSame = [&](const Engine::Resolution& other) { return other.Width == one->Width && other.Height == one->Height; };
        if (std::none_of(sizes.begin(), sizes.end(), isSame)) sizes.push_back(*one);
    }
    return sizes;
}

void SettingsView::OnResolutionDropdownValueChanged(int index) {
    // Built anew, so the index fits only as long as the screen reports the same sizes as when
    // FillResolutions ran. The check below catches an index that no longer exists, and the screen
    // is then left as it is.
    const auto sizes = Resolutions();
    if (index < 0 || index >= static_cast<int>(sizes.size())) return;
    const Engine::Resolution& size = sizes[static_cast<std::size_t>(index)];
    // Passes the present mode on, so that a new size does not change between window and full
    // screen.
    Engine::Screen::SetResolution(size.Width, size.Height, Engine::Screen::GetFullScreenMode());
}

// --- its life ---

void SettingsView::OnStarted() {
    Component::OnStarted();
    if (_pcSettings) _pcSettings->SetActive(false);
    ::Core::Signals::Signals::Get<::Core::Signals::OnGameSaved>().AddListener(Engine::Bind<&SettingsView::OnGameSaved>(this));
    // Skips controls that are not set, so a layout may leave some of them out.
    const auto listen = [](const auto& control, auto handler) {
        if (control) control->Changed.Add(std::move(handler));
    };
    listen(_musicToggle, Engine::Bind<&SettingsView::OnMusicToggleValueChanged>(this));
    listen(_musicSlider, Engine::Bind<&SettingsView::OnMusicSliderValueChanged>(this));
    listen(_sfxToggle, Engine::Bind<&SettingsView::OnSfxToggleValueChanged>(this));
    listen(_sfxSlider, Engine::Bind<&SettingsView::OnSfxSliderValueChanged>(this));
    listen(_allowPortraitToggle, Engine::Bind<&SettingsView::OnAllowPortraitToggle>(this));
    listen(_sixtyFpsToggle, Engine::Bind<&SettingsView::OnSixtyFpsToggle>(this));
    listen(_lessParticlesToggle, Engine::Bind<&SettingsView::OnLessParticlesToggle>(this));
    listen(_increaseBrightnessToggle, Engine::Bind<&SettingsView::OnIncreaseBrightnessToggle>(this));
    listen(_allowFriendlyChallengesToggle, Engine::Bind<&SettingsView::OnAllowFriendlyChallengesToggle>(this));
    listen(_notificationsToggle, Engine::Bind<&SettingsView::OnNotificationsToggle>(this));
    listen(_showAutoBattleToggle, Engine::Bind<&SettingsView::OnShowAutoBattleToggle>(this));
    listen(_tapToMoveToggle, Engine::Bind<&SettingsView::OnTapToMoveToggle>(this));
    listen(_fixedJoystickToggle, Engine::Bind<&SettingsView::OnFixedJoystickToggle>(this));
    listen(_cameraZoomOffsetSlider, Engine::Bind<&SettingsView::OnCameraZoomOffsetSliderValueChanged>(this));
    listen(_uiScaleSlider, Engine::Bind<&SettingsView::OnUiScaleSliderValueChanged>(this));
    listen(_limitFrameRateToggle, Engine::Bind<&SettingsView::OnLimitFrameRateToggle>(this));
    listen(_limitFrameRateSlider, Engine::Bind<&SettingsView::OnLimitFrameRateSliderValueChanged>(this));
    listen(_vsyncToggle, Engine::Bind<&SettingsView::OnVsyncToggle>(this));
    // The dropdowns hold a single callback, which is assigned here, whereas the other controls add
    // to a list of listeners.
    if (_fullscreenModeDropdown) _fullscreenModeDropdown->OnValueChanged = {this, &SettingsView::OnFullscreenModeDropdownValueChanged};
    if (_resolutionDropdown) _resolutionDropdown->OnValueChanged = {this, &SettingsView::OnResolutionDropdownValueChanged};
    ShowVersion();
    // The entries of these two lists must be set; unlike the controls, they are used without a
    // check.
    for (const auto& object : _androidOnlyObjects) object->SetActive(true);
    for (const auto& object : _iosOnlyObjects) object->SetActive(false);
}

void SettingsView::OnEnabled() {
    Component::OnEnabled();
    // Filled again at every opening, since values can change elsewhere meanwhile; ZoomCamera, for
    // example, moves the offset without touching the slider.
    FillControls();
    // Taken off again in OnDisabled. Texts set while the view is disabled come from the new
    // language at the next FillControls.
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&SettingsView::OnLocaleChanged>(this));
}

// Showing what is stored is no change by the player.
void SettingsView::FillControls() {
    // With events, filling the 60 fps toggle would call OnSixtyFpsToggle and overwrite the target
    // frame rate each time the tab opens.
    const auto fillToggle = [](const Engine::Ref<Engine::Toggle>& toggle, bool isOn) {
        if (toggle) toggle->SetIsOnWithoutEvent(isOn);
    };
    const auto fillSlider = [](const Engine::Ref<Engine::Slider>& slider, float minimum, float maximum, float value) {
        if (!slider) return;
        // The range is set before the value, which could otherwise be held to the old range.
        slider->SetMaximum(maximum);
        slider->SetMinimum(minimum);
        slider->SetValueWithoutEvent(value);
    };
    fillToggle(_fixedJoystickToggle, Engine::Joystick::SavedMode() == Engine::JoystickMode::Fixed);
    fillToggle(_tapToMoveToggle, ::Character::StateMachine::PlayerMovementState::TapToMove());
    fillToggle(_allowPortraitToggle, ::Settings::Portrait.IsOn());
    fillToggle(_sixtyFpsToggle, ::Settings::SixtyFrames.IsOn());
    fillToggle(_showAutoBattleToggle, ::Settings::AutoBattle.IsOn());
    fillToggle(_notificationsToggle, AreNotificationsEnabled());
    fillToggle(_lessParticlesToggle, ::CameraStuff::CameraController::HasLessParticles());
    fillToggle(_increaseBrightnessToggle, ::Settings::Brightness.IsOn());
    fillToggle(_allowFriendlyChallengesToggle, ::Settings::FriendlyChallenges.IsOn());
    fillToggle(_musicToggle, ::Settings::Music.IsOn());
    const float music = ::Settings::MusicVolume.Get(), effects = ::Settings::EffectsVolume.Get();
    fillSlider(_musicSlider, 0, 1, music);
    SoundSettings::ShowVolume(_musicSliderLabel, music);
    fillToggle(_sfxToggle, ::Settings::Effects.IsOn());
    fillSlider(_sfxSlider, 0, 1, effects);
    SoundSettings::ShowVolume(_sfxSliderLabel, effects);
    using Util::UiScaling;
    // Inverted here just as in OnUiScaleSliderValueChanged; changing one without the other would
    // make the slider show a different scale from the one it sets.
    fillSlider(_uiScaleSlider, UiScaling::UiScalingMin, UiScaling::UiScalingMax,
        InvertSliderValue(UiScaling::UiScalingMin, UiScaling::UiScalingMax, UiScaling::UiScale()));
    fillToggle(_limitFrameRateToggle, LimitFrameRate());
    // Sets the value alone and leaves the range as the slider has it, unlike the sliders above.
    if (_limitFrameRateSlider) _limitFrameRateSlider->SetValueWithoutEvent(static_cast<float>(LimitFrameRateValue()));
    if (_limitFrameRateSliderLabel) _limitFrameRateSliderLabel->SetText(Engine::ToText(static_cast<std::int64_t>(LimitFrameRateValue())));
    fillToggle(_vsyncToggle, VSync());
    fillSlider(_cameraZoomOffsetSlider, MinCameraZoomOffset, MaxCameraZoomOffset,
        InvertSliderValue(MinCameraZoomOffset, MaxCameraZoomOffset, CameraZoomOffset()));
    // The two fill methods use their dropdown without a check, so the check has to be made here.
    if (_fullscreenModeDropdown) FillFullscreenModes();
    if (_resolutionDropdown) FillResolutions();
    if (_saveButtonText) _saveButtonText->SetText(_saveGameLocalizedString.Get());
    if (_userIdLabel) _userIdLabel->SetText(UserIdOrDeviceId());
    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    // There may be no save data yet; the label then keeps its text.
    if (_characterGUIDLabel && save) _characterGUIDLabel->SetText(save->guid);
    ShowPlayTime();
}

void SettingsView::FillFullscreenModes() {
    _fullscreenModeDropdown->RemoveAllDropdownOptions();
    // These are the last parts of localization keys, not the texts shown, so they must stay as
    // they are. Their order gives the indices 0, 1 and 2 that SetFullscreenMode expects.
    for (const char* const mode : {"Fullscreen", "BorderlessFullscreen", "Windowed"})
        _fullscreenModeDropdown->AddDropdownOption(
            ::Localization::LocalizationHelper::GetLocalizedString(std::string("Settings/FullscreenMode/") + mode));
    // Shows the mode the screen is in now, not the stored one, and does so without calling the
    // handler.
    _fullscreenModeDropdown->SetValueWithoutNotify(FullscreenMode());
}

void SettingsView::FillResolutions() {
    _resolutionDropdown->RemoveAllDropdownOptions();
    // The same list and order that OnResolutionDropdownValueChanged builds, because only the index
    // comes back from the dropdown.
    const auto sizes = Resolutions();
    const auto current = Engine::Screen::CurrentResolution();
    for (std::size_t i = 0; i < sizes.size(); ++i)
        _resolutionDropdown->AddDropdownOption(Engine::Format("{0} x {1}", sizes[i].Width, sizes[i].Height));
    // Sizes are unique, so at most one matches. If none does, no value is set here.
    for (std::size_t i = 0; i < sizes.size(); ++i)
        if (sizes[i].Width == current.Width && sizes[i].Height == current.Height)
            _resolutionDropdown->SetValueWithoutNotify(static_cast<int>(i));
}

void SettingsView::ShowPlayTime() {
    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    // Turns seconds into full hours: 9000 / 3600 = 2.5 is shown as 2.
    if (_playTime && save)
        _playTime->SetText(_playtimeLocalizedString.Get(FloatExtensions::FloorToInt(static_cast<float>(save->playTime) / 3600)));
}

void SettingsView::ShowVersion() {
    if (_versionLabel) _versionLabel->SetText(_versionLocalizedString.Get(Engine::Application::Version()));
}

// Renews the texts that code has put together from localized strings, as these are set once and do
// not follow the language by themselves.
void SettingsView::OnLocaleChanged() {
    if (_saveButtonText) _saveButtonText->SetText(_saveGameLocalizedString.Get());
    ShowPlayTime();
    ShowVersion();
}

void SettingsView::OnDisabled() {
    // Binds the same method and object again, which is how the listener added in OnEnabled is
    // found.
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&SettingsView::OnLocaleChanged>(this));
    // Left open, they would keep the menu from closing.
    _isAdjustingSlider = false;
    // CloseOpenList closes one list per call, so it is repeated until none is open. It also drops
    // the cached options with their highlights.
    while (CloseOpenList()) {}
    Component::OnDisabled();
}

}
