#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/routine/Routine.h"
#include "engine/routine/Tween.h"
#include "engine/text/Localization.h"

#include <string>
#include <vector>

namespace Backend {
class ClientBootstrapData;
}
namespace Engine {
class Button;
class CanvasGroup;
class Image;
class InputAction;
class ScrollView;
class SoundEvent;
class UiText;
}

namespace StartScene {

class SaveGameEntry;

// The title screen, from the wait for the cloud to the door of the world: the picture that waits for any key, the menu, terms and
// language, the list of characters. Gamepads are served in StartSceneNavigation.cpp.
class StartSceneController : public Engine::Component {
public:
    enum class MenuState { TitleScreen = 0, MainMenu, LoadGame };
    // Told by what is shown, never remembered.
    MenuState State() const;
    static const std::string& Version();

    // --- buttons ---
    void StartClick();
    void Continue();
    void NewGame();
    void LoadGame();
    void BackFromSavedGames();
    void ExitGame();
    void CloudButtonPressed();
    void ToggleSocials();
    void OpenFacebook();
    void OpenDiscord();
    void OpenTrello();
    void OpenReddit();
    void OpenFandom();

    // Leaves for the world with this slot's character, or to make one. Only the first call of a visit counts.
    void LoadSaveSlot(int slot);
    void UpdateButtons();
    void FadeButtonsGroup(float alpha, float duration);
    // Also switches the group on for the way in, and off after the way out.
    static Engine::Tween FadeCanvasGroup(Engine::Ref<Engine::CanvasGroup> group, float alpha, float duration);
    void LoadSavedGames();
    // Goes on at once when the player has accepted them before; never, when he declines.
    void ConfirmTermsOfServiceAccepted(Engine::Callback<void()> onAccepted);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnApplicationPaused(bool paused) override;

private:
    // start-up
    Engine::Routine StartUpRoutine();
    void HideEverything();
    void FadeInTitle();
    Engine::Routine BootstrapRoutine();
    void ShowEventDecoration(const ::Backend::ClientBootstrapData& data);
    // Shows that it waits once this many seconds have passed.
    Engine::Routine CloudRoutine(double silentSeconds);
    Engine::Routine LookAgainRoutine();
    static Engine::Routine SynchronizeRoutine();
    Engine::Routine CloudAlertRoutine();
    Engine::Routine InfoPopupRoutine();
    Engine::Routine LanguageQuestionRoutine();
    void AskForLanguage();

    void TellThatNobodyCanBeRead(int freeSlot);
    void OpenPage(const std::string& address) const;
    void LoadWorldScene();
    void LoadCreatorScene();
    bool HandleBack();
    void DeletePointedSave();

    // gamepad
    void Navigate();
    void NavigateMainMenu();
    void NavigateMenuEntries();
    void NavigateLanguages();
    void ScrollCredits();
    void NavigateSocials();
    void NavigateSavedGames();
    void ScrollToSaveSlot(int index);
    void SubmitMenuEntry();
    void PlayMoveSound(int before, int now) const;
    void ResetHighlights();
    void ResetCards();
    bool IsExitShown() const;
    int LastMenuIndex() const;
    Engine::Ref<Engine::Object> MenuEntry(int index) const;

    std::string _worldScene, _createCharacterScene;
    Engine::Asset<Engine::SoundEvent> _music;
    int _musicPriority = 0;
    Engine::Asset<Engine::SoundEvent> _startSound, _moveSound, _backSound, _refuseSound;
    Engine::Ref<Engine::UiText> versionLabel, copyrightLabel, activeEventLabel;
    Engine::Ref<Engine::Image> backgroundBlocker, logo;
    Engine::Ref<Engine::Object> halloweenPumpkin;
    Engine::Ref<Engine::CanvasGroup> startButtonCanvasGroup;
    Engine::Ref<Engine::Button> startButton;
    Engine::Ref<Engine::UiText> startButtonText;
    Engine::Ref<Engine::CanvasGroup> buttonsGroup;
    Engine::Ref<Engine::CanvasGroup> continueButton, newGameButton, loadGameButton, exitButton;
    Engine::Ref<Engine::CanvasGroup> savedGamesGroup;
    std::vector<Engine::Ref<SaveGameEntry>> saveGameEntries;
    Engine::Ref<Engine::ScrollView> saveGamesScrollRect;
    Engine::Ref<Engine::CanvasGroup> socialsCanvasGroup, socialsSlideCanvasGroup;
    std::vector<Engine::Ref<Engine::Button>> socialLinkButtons;
    Engine::Ref<Engine::Object> cloudAlert;
    Engine::Ref<Engine::CanvasGroup> localeToggleGroup;
    Engine::Ref<Engine::Button> creditsButton, cloudButton, linksButton, languageButton;
    Engine::Ref<Engine::Object> languageLabelTransform;
    Engine::Ref<Engine::Object> creditsPanel, newsPanel, languagePanel;
    Engine::Ref<Engine::ScrollView> creditsScrollRect;
    std::vector<Engine::Ref<Engine::Button>> languageButtons;
    int languageItemsPerColumn = 9;
    std::vector<Engine::Ref<Engine::Object>> _androidOnlyObjects, _iosOnlyObjects;
    Engine::LocalizedString _syncWithCloudLocalizedString, _tosLocalizedString, _acceptLocalizedString, _declineLocalizedString,
        _languagePopupLocalizedString;
    // Web addresses, or files below content/pages/<language>.
    std::string _termsPage, _privacyPage, _facebookPage, _discordPage, _trelloPage, _redditPage, _fandomPage;

    Engine::Callback<void(int)> _loadSaveSlotAction;
    Engine::Shared<Engine::InputAction> _anyKeyAction, _deleteSaveAction;
    bool _isLoadingScene = false, _isLookingAgain = false;
    Engine::DateTime _pauseTime;
    bool _hasClickedStart = false;
    int _selectedMenuIndex = 0, _selectedSaveSlotIndex = 0, _selectedSocialIndex = 0, _selectedLanguageIndex = 0;

    REFLECTED
};

}
