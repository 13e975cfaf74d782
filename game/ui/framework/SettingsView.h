/*
 * Declares a screen component that ties the widgets of the options page to stored choices, to
 * saving and leaving, and to selection by row and column. The choices that other code needs are
 * static functions, so they can be called without an instance. Changes made on screen arrive
 * through the On... handlers, which take the new value in the type of their control: bool from a
 * toggle, float from a slider, int from a dropdown. Leaving and moving by gamepad stretch over
 * several calls, so their progress is kept in member fields between them.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"

#include <string>
#include <vector>

namespace Backend {
// Named without its values, yet complete: an enum class has int beneath it unless told otherwise,
// so it can be passed by value here, and the full definition has to keep int as well.
enum class FailureType;
}
namespace Engine {
class Button;
class CanvasGroup;
class InputAction;
class Selectable;
class Slider;
class Toggle;
class UiText;
// Only named here, so code that calls Resolutions() or reads an element of its result needs the
// full definition first.
struct Resolution;
}

namespace UI {

// Enough to declare OnCodeEntered, although that takes the struct by value; whoever defines or
// calls the method needs the whole type.
struct InputPopupResponse;
class SimpleDropdown;

// The settings tab of the character menu. Three things live here, each in a file of its own: the player's preferences and their
// effects (SettingsView.cpp), saving, leaving and the account (SettingsActions.cpp), and how a gamepad moves through it all
// (SettingsNavigation.cpp).
class SettingsView : public Engine::Component {
public:
    static constexpr float MinCameraZoomOffset = 0, MaxCameraZoomOffset = 3;

    // --- preferences that others use too ---
    static bool LimitFrameRate();
    static void SetLimitFrameRate(bool limits);
    static int LimitFrameRateValue();
    static void SetLimitFrameRateValue(int framesPerSecond);
    static bool VSync();
    static void SetVSync(bool isOn);
    static int FullscreenMode();  // exclusive, borderless, windowed
    static void SetFullscreenMode(int mode);
    static float CameraZoomOffset();
    static void SetCameraZoomOffset(float offset);
    // As far as the player moved it in this frame: a notch of the wheel counts whole, keys and sticks by the time that they are held.
    static void ZoomCamera(const Engine::InputAction& zoom);
    // Others can only read this one: it has no static setter beside it, unlike the pairs above.
    static bool AreNotificationsEnabled();
    // Mirrors a value within its range, so that a slider can run the other way round. With 0 to 3,
    // a value of 1 becomes 2 and the ends swap places; applying it twice gives the first value
    // back. Nothing is clamped: 4 would become -1.
    static float InvertSliderValue(float min, float max, float value) { return min + max - value; }

    void OnMusicToggleValueChanged(bool isOn);
    void OnMusicSliderValueChanged(float value);
    void OnSfxToggleValueChanged(bool isOn);
    void OnSfxSliderValueChanged(float value);
    void OnAllowPortraitToggle(bool isOn);
    void OnSixtyFpsToggle(bool isOn);
    void OnLessParticlesToggle(bool isOn);
    void OnIncreaseBrightnessToggle(bool isOn);
    void OnAllowFriendlyChallengesToggle(bool isOn);
    void OnNotificationsToggle(bool isOn);
    void OnShowAutoBattleToggle(bool isOn);
    void OnTapToMoveToggle(bool isOn);
    void OnFixedJoystickToggle(bool isOn);
    void OnCameraZoomOffsetSliderValueChanged(float value);
    void OnUiScaleSliderValueChanged(float value);
    void OnLimitFrameRateToggle(bool isOn);
    void OnLimitFrameRateSliderValueChanged(float value);
    void OnVsyncToggle(bool isOn);
    // Has the signature of SimpleDropdown::OnValueChanged, whose index counts rows from 0 and is
    // -1 for the none choice. SetValueWithoutNotify shows a choice without firing that callback.
    void OnFullscreenModeDropdownValueChanged(int index);
    void OnResolutionDropdownValueChanged(int index);

    // --- actions of its buttons ---
    void SaveGame();
    void GoToMainMenu();
    void ExitGame();
    void Unstuck();
    void RedeemCode();
    void RestorePurchases();
    void CopyUserIdAndGuidToClipboard();

    // --- gamepad ---
    bool IsAdjustingSlider() const { return _isAdjustingSlider; }
    // Stores the flag and nothing more: neither the selection nor the slider changes through this
    // call.
    void SetIsAdjustingSlider(bool isAdjusting) { _isAdjustingSlider = isAdjusting; }
    bool HasDropdownOpen() const;
    void OnSubTabButtonClicked(int tabIndex);
    void SwitchSubTab(int index);
    // How many controls each row of a sub-tab has.
    using Grid = std::vector<int>;
    // A pointer and not a reference, so null is a possible answer; check it before reading rows.
    const Grid* GetCurrentGrid() const;
    // Needs the grid itself because rows differ in length, so a row number can't be multiplied by
    // a fixed width. In a grid of {2, 1, 3}, row 2 begins after 2 + 1 = 3 controls.
    static int GridToIndex(int row, int col, const Grid& grid);

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // preferences
    void FillControls();
    void FillFullscreenModes();
    void FillResolutions();
    static std::vector<Engine::Resolution> Resolutions();
    void OnLocaleChanged();
    // A finished save wipes out an earlier failure, so that failure no longer lets the next try
    // leave without saving.
    void OnGameSaved() { _hasFailedToLeave = false; }
    void ShowPlayTime();
    void ShowVersion();

    // actions
    static bool IsInUnsafeDungeonRoom();
    static std::string UserIdOrDeviceId();
    // Being a routine, it can wait midway and go on in a later frame, by which time the fields may
    // hold other values than at its start.
    Engine::Routine SaveRoutine();
    // The same bool runs through Leave, SaveAndLeave, Stay and LeaveRoutine to tell the two ways
    // out apart: true for the main menu, false for quitting. Hand it on unchanged from one to the
    // next.
    void Leave(bool toMainMenu);
    void SaveAndLeave(bool toMainMenu);
    void Stay(bool toMainMenu);
    Engine::Routine LeaveRoutine(bool toMainMenu);
    void OnUnstuckConfirmed(bool wasInDungeon);
    void OnCodeEntered(InputPopupResponse response);
    // The leading :: starts the lookup at global scope, so a Backend nested in UI could not be
    // picked up by mistake. The message is a copy of its own and does not depend on the caller's
    // string.
    void OnRedeemFailed(::Backend::FailureType type, std::string message);

    // gamepad
    void RefreshSelectables();
    void NavigateSubTabs();
    void NavigateContent();
    void NavigateDropdown();
    void ShowSelection();
    bool CloseOpenList();
    void ForgetDropdownOptions();
    void CacheDropdownOptions();
    Engine::Ref<Engine::Selectable> SelectedControl() const;

    std::string _startScene = "StartScene";
    Engine::Ref<Engine::UiText> _saveButtonText;
    Engine::LocalizedString _saveGameLocalizedString, _savingGameLocalizedString, _savedGameLocalizedString,
        _savingInDungeonLocalizedString, _failedToSaveGameLocalizedString;
    Engine::LocalizedString _redeemingCodeLocalizedString, _redeemCodeSuccessLocalizedString, _redeemingCodeFailedSoftLocalizedString,
        _redeemingCodeFailedHardLocalizedString, _redeemCodeInputDescription, _redeemCodeInputPlaceholder,
        _redeemCodeInDungeonConfirmLocalizedString;
    Engine::LocalizedString _unstuckConfirmationLocalizedString, _unstuckDungeonConfirmationLocalizedString,
        _unstuckCooldownLocalizedString;
    Engine::LocalizedString _mainMenuConfirmLocalizedString, _mainMenuInDungeonConfirmLocalizedString, _exitGameConfirmLocalizedString,
        _exitGameInDungeonConfirmLocalizedString;
    Engine::Ref<Engine::Toggle> _musicToggle;
    Engine::Ref<Engine::Slider> _musicSlider;
    Engine::Ref<Engine::UiText> _musicSliderLabel;
    Engine::Ref<Engine::Toggle> _sfxToggle;
    Engine::Ref<Engine::Slider> _sfxSlider;
    Engine::Ref<Engine::UiText> _sfxSliderLabel;
    Engine::Ref<Engine::Toggle> _allowPortraitToggle, _sixtyFpsToggle, _lessParticlesToggle, _increaseBrightnessToggle,
        _fixedJoystickToggle, _tapToMoveToggle, _showAutoBattleToggle, _notificationsToggle, _allowFriendlyChallengesToggle;
    Engine::Ref<Engine::Object> _pcSettings;
    Engine::Ref<Engine::Slider> _uiScaleSlider;
    Engine::Ref<Engine::Toggle> _limitFrameRateToggle;
    Engine::Ref<Engine::Slider> _limitFrameRateSlider;
    Engine::Ref<Engine::UiText> _limitFrameRateSliderLabel;
    Engine::Ref<Engine::Toggle> _vsyncToggle;
    Engine::Ref<Engine::Slider> _cameraZoomOffsetSlider;
    Engine::Ref<SimpleDropdown> _fullscreenModeDropdown, _resolutionDropdown;
    Engine::Ref<Engine::UiText> _playTime, _userIdLabel, _characterGUIDLabel, _versionLabel;
    Engine::Ref<Engine::CanvasGroup> _copiedToClipboardLabel;  // with what it stands on
    std::vector<Engine::Ref<Engine::Object>> _androidOnlyObjects, _iosOnlyObjects;
    Engine::LocalizedString _playtimeLocalizedString;
    std::vector<Engine::Ref<Engine::Object>> _subTabPanels;
    std::vector<Engine::Ref<Engine::Button>> _subTabButtons;
    Engine::LocalizedString _versionLocalizedString;
    Engine::Ref<Engine::Object> _localeDropdownPanel;
    int _localeItemsPerColumn = 9;

    Engine::RoutineHandle _saveRoutine;
    bool _isGoingToMainMenu = false, _isExitingGame = false;
    bool _hasFailedToLeave = false;  // since the last save: the next confirmed try leaves even when it can't save

    // Zero-based, all starting at the first entry. Row and column only mean something together
    // with a grid, as the number of columns changes from row to row.
    int _currentSubTabIndex = 0, _selectedRow = 0, _selectedCol = 0, _selectedDropdownIndex = 0;
    std::vector<Engine::Ref<Engine::Selectable>> _currentTabSelectables;
    Grid _currentGrid;
    Engine::Ref<Engine::Selectable> _lastSelected;
    bool _isAdjustingSlider = false;
    // Held as plain Components, so rows of different list classes fit in one vector. A
    // SimpleDropdownOption has to be got back as its own type before SetHighlighted can be called
    // on it.
    std::vector<Engine::Ref<Engine::Component>> _cachedDropdownOptions;

    REFLECTED
};

}
