/*
 * Carries the title from a dark screen to the loading of the next scene. StartUpRoutine hides
 * everything, waits for the cloud and fades the title in; StartClick trades it for the menu; the
 * ways out of the menu end in LoadSaveSlot, which covers the screen and then loads the creator or
 * the world. Which step is shown is read back from which groups are active, so the fades that
 * switch groups on and off also move State() along. The questions share one popup, so those that
 * come unasked wait until it is free. OnFrame turns keys into the same calls as the buttons.
 */
#include "game/title/StartSceneController.h"

#include "engine/input/InputActions.h"
#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/backend/VersionCheckPopup.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/core/Settings.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/Yodo1Ads.h"
#include "game/input/GameInput.h"
#include "game/input/UINavigationController.h"
#include "game/title/FirebaseAuthenticationPopup.h"
#include "game/title/SaveGameEntry.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/LoadingWindowScope.h"

#include <filesystem>

REFLECT(StartScene::StartSceneController, Engine::Component)
    FIELD(_worldScene)
    FIELD(_createCharacterScene)
    FIELD(_music)
    FIELD(_musicPriority)
    FIELD(_startSound)
    FIELD(_moveSound)
    FIELD(_backSound)
    FIELD(_refuseSound)
    FIELD(versionLabel)
    FIELD(copyrightLabel)
    FIELD(activeEventLabel)
    FIELD(backgroundBlocker)
    FIELD(logo)
    FIELD(halloweenPumpkin)
    FIELD(startButtonCanvasGroup)
    FIELD(startButton)
    FIELD(startButtonText)
    FIELD(buttonsGroup)
    FIELD(continueButton)
    FIELD(newGameButton)
    FIELD(loadGameButton)
    FIELD(exitButton)
    FIELD(savedGamesGroup)
    FIELD(saveGameEntries)
    FIELD(saveGamesScrollRect)
    FIELD(socialsCanvasGroup)
    FIELD(socialsSlideCanvasGroup)
    FIELD(socialLinkButtons)
    FIELD(cloudAlert)
    FIELD(localeToggleGroup)
    FIELD(creditsButton)
    FIELD(cloudButton)
    FIELD(linksButton)
    FIELD(languageButton)
    FIELD(languageLabelTransform)
    FIELD(creditsPanel)
    FIELD(newsPanel)
    FIELD(languagePanel)
    FIELD(creditsScrollRect)
    FIELD(languageButtons)
    FIELD(languageItemsPerColumn)
    FIELD(_androidOnlyObjects)
    FIELD(_iosOnlyObjects)
    FIELD(_syncWithCloudLocalizedString)
    FIELD(_tosLocalizedString)
    FIELD(_acceptLocalizedString)
    FIELD(_declineLocalizedString)
    FIELD(_languagePopupLocalizedString)
    FIELD(_termsPage)
    FIELD(_privacyPage)
    FIELD(_facebookPage)
    FIELD(_discordPage)
    FIELD(_trelloPage)
    FIELD(_redditPage)
    FIELD(_fandomPage)
    PROPERTY(Version)
    OPERATION(StartClick)
    OPERATION(Continue)
    OPERATION(NewGame)
    OPERATION(LoadGame)
    OPERATION(BackFromSavedGames)
    OPERATION(ExitGame)
    OPERATION(CloudButtonPressed)
    OPERATION(ToggleSocials)
    OPERATION(OpenFacebook)
    OPERATION(OpenDiscord)
    OPERATION(OpenTrello)
    OPERATION(OpenReddit)
    OPERATION(OpenFandom)
END

namespace StartScene {

using ::Backend::FirebaseWrapper;
using ::ControllerSupport::GameInput;
using ::Core::SaveManager;
using ::UI::ConfirmButtonStyle;
using ::UI::ConfirmPopup;
using ::UI::ConfirmPopupTextStyle;
using ::UI::GlobalCanvas;
using ::Util::Analytics;
using ::Util::CustomPrefs;
using Engine::Ease;
using Engine::Time;
using Engine::Tween;

// A missing entry counts as a first visit: CloudAlertRoutine reads it with true as the default and
// stores false at once.
static constexpr const char* FirstTimeUserKey = "FirstTimeUser";
// StartUpRoutine enables this map and OnDestroyed disables it. The two actions OnCreated looks up
// are found under the same name.
static constexpr const char* InputMap = "Main Menu";

// Needs a living GlobalCanvas, since neither pointer is checked. Who asks without a press from the
// player waits for IsShown() to turn false first.
static ConfirmPopup& Popup() { return *GlobalCanvas::Instance->ConfirmPopup(); }

// Leaves older tweens on the graphic running, so it suits the first fade of a visit. Later ones
// use Refade.
static Tween Fade(const Engine::Ref<Engine::Graphic>& graphic, float alpha, float duration) {
    return Engine::FadeTo(*graphic, alpha, duration);
}
// Ends older tweens first. If the player starts after 2 seconds, the label fades that FadeInTitle
// delayed by 5 are still pending and would otherwise work on the same alpha as the new ones.
static Tween Refade(const Engine::Ref<Engine::Graphic>& graphic, float alpha, float duration) {
    Tween::KillAll(graphic.Get());
    return Engine::FadeTo(*graphic, alpha, duration);
}
static Tween Refade(const Engine::Ref<Engine::CanvasGroup>& group, float alpha, float duration) {
    Tween::KillAll(group.Get());
    return Engine::FadeTo(*group, alpha, duration);
}

// --- its life ---

void StartSceneController::OnCreated() {
    Component::OnCreated();
    // Built once and handed to every card by LoadSavedGames, so a tap on a card ends in
    // LoadSaveSlot with that card's slot.
    _loadSaveSlotAction = {this, [this](int slot) {
                               Engine::Sound::Play(_startSound);
                               LoadSaveSlot(slot);
                           }};
    ::Core::Signals::Signals::Get<::Core::Signals::OnSynchronizedWithCloud>().AddListener(
        Engine::Bind<&StartSceneController::UpdateButtons>(this));
    // Looked up once for the whole visit. OnFrame checks both actions for null before it asks them
    // anything.
    _anyKeyAction = GameInput::FindAction("Main Menu/Any Key");
    _deleteSaveAction = GameInput::FindAction("Main Menu/Delete Save");
    Analytics::SetSection(Analytics::SectionOther);
}

void StartSceneController::OnStarted() {
    Component::OnStarted();
    StartRoutine(StartUpRoutine());
}

// The map and the music player are checked because either may be missing by now. StopMusic gets
// the same sound and priority that StartUpRoutine played.
void StartSceneController::OnDestroyed() {
    if (const auto map = GameInput::FindMap(InputMap)) map->Disable();
    if (const auto music = ::Audio::MusicManager::Instance) music->StopMusic(_music, _musicPriority);
    Component::OnDestroyed();
}

const std::string& StartSceneController::Version() { return Engine::Application::Version(); }

// Follows the groups' active flags, which change at the end of a way out. After StartClick the
// answer stays TitleScreen for the second the start button fades, and after BackFromSavedGames it
// stays LoadGame for another half second. On the way in it changes at once.
StartSceneController::MenuState StartSceneController::State() const {
    if (startButtonCanvasGroup->Owner().IsActive()) return MenuState::TitleScreen;
    return savedGamesGroup->Owner().IsActive() ? MenuState::LoadGame : MenuState::MainMenu;
}

// --- start-up ---

Engine::Routine StartSceneController::StartUpRoutine() {
    if (const auto map = GameInput::FindMap(InputMap)) map->Enable();
    // Also the sign that start-up is still running: OnFrame ignores the any key and
    // LookAgainRoutine gives up while the button can't be used.
    startButton->SetInteractable(false);
    HideEverything();
    for (const auto& object : _androidOnlyObjects) object->SetActive(true);
    for (const auto& object : _iosOnlyObjects) object->SetActive(false);
    Engine::Application::SetKeepsAwake(false);
    SaveManager::Instance->Reset();

    // Runs beside the start-up instead of being awaited: it waits for the backend without a time
    // limit, and the title must appear without one too.
    StartRoutine(BootstrapRoutine());
    co_await CloudRoutine(2);
    // Comes after the cloud has been asked, because the synchronization may change how many slots
    // are in use. StartClick relies on the result to choose its first entry.
    UpdateButtons();
    FadeInTitle();
    GlobalCanvas::Instance->FadeIn(0.5f);
    GlobalCanvas::Instance->FadeOutLoadingScreen(0.5f, 0.01f);
    if (const auto music = ::Audio::MusicManager::Instance) {
        music->TransitionToIdleLayer(0);  // whoever left from below the gate, or from a fight, brings their levels along
        music->PlayMusic(_music, _musicPriority);
    }
    // Neither routine is awaited. The first runs as long as the badge exists, and the second may
    // wait long for its configuration or for a free popup.
    StartRoutine(CloudAlertRoutine());
    StartRoutine(InfoPopupRoutine());
    // Opens the gate last, once the fades are set up, so that StartClick finds tweens it can
    // replace.
    startButton->SetInteractable(true);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_StartSceneWaiting);
    // The title has an order of its own.
    if (const auto navigation = ::ControllerSupport::UINavigationController::Instance) navigation->DeactivateNavigation();
    if (const auto ads = ::Ads::Yodo1Ads::Instance)
        ::Util::CoroutineManager::CoroutineManager::ExecuteInSeconds({ads, [ads] { ads->Initialize(); }}, 1);
}

// Sets transparency alone; which objects are active is left to FadeInTitle. The blocker is the
// exception that becomes opaque, so the title starts behind it.
void StartSceneController::HideEverything() {
    backgroundBlocker->SetAlpha(1);
    // The element type is spelled out because the list mixes texts and images, and a plain braced
    // list can't settle on one type for them.
    for (const Engine::Ref<Engine::Graphic> graphic :
        std::initializer_list<Engine::Ref<Engine::Graphic>>{versionLabel, copyrightLabel, activeEventLabel, logo, startButtonText})
        graphic->SetAlpha(0);
    for (const auto& group :
        {socialsCanvasGroup, socialsSlideCanvasGroup, savedGamesGroup, buttonsGroup, startButtonCanvasGroup, localeToggleGroup})
        group->SetAlpha(0);
    // StartClick gives this back one frame after the start.
    socialsCanvasGroup->SetInteractable(false);
}

// The delays stagger the picture: the blocker clears from 0 to 3 seconds, the logo comes from 3 to
// 4, the start button from 4 to 6 and the labels from 5 to 6. StartClick may cut in at any point
// of this.
void StartSceneController::FadeInTitle() {
    for (const auto& label : {versionLabel, copyrightLabel, activeEventLabel}) Fade(label, 1, 1).SetDelay(5).SetEase(Ease::InOutQuad);
    Fade(backgroundBlocker, 0, 3).SetEase(Ease::InQuad);
    Fade(logo, 1, 1).SetDelay(3).SetEase(Ease::InQuad);
    Engine::FadeTo(*startButtonCanvasGroup, 1, 2).SetDelay(4);
    // Pulses without end, so StartClick has to kill it explicitly.
    Fade(startButtonText, 1, 2).SetDelay(4).SetLoops(-1, Engine::LoopKind::BackAndForth);
    socialsSlideCanvasGroup->SetInteractable(false);
    // With both groups inactive, State() can't report the list before it is opened.
    // FadeCanvasGroup switches them on again.
    savedGamesGroup->Owner().SetActive(false);
    buttonsGroup->Owner().SetActive(false);
}

Engine::Routine StartSceneController::BootstrapRoutine() {
    co_await Engine::Until([] { return FirebaseWrapper::Instance && FirebaseWrapper::Instance->Initialized(); });
    // Whether this version may still be played matters in the world too, so the title needn't be there any more.
    FirebaseWrapper::Instance->GetClientBootstrapData({FirebaseWrapper::Instance,
                                                          [self = Engine::Ref(this)](Engine::Shared<::Backend::ClientBootstrapData> data) {
                                                              ::Backend::VersionCheckPopup::Show(data->VersionStatus);
                                                              // The answer can arrive after the title is gone. The
                                                              // pumpkin belongs to the title, so it is touched
                                                              // only while self still holds.
                                                              if (self) self->ShowEventDecoration(*data);
                                                          }},
        {});
}

// Sets the pumpkin both ways: missing event data, an unknown event and an inactive one all hide
// it.
void StartSceneController::ShowEventDecoration(const ::Backend::ClientBootstrapData& data) {
    if (!halloweenPumpkin) return;
    const auto event = data.Events ? data.Events->GetEvent(::Backend::EventID::HalloweenEvent) : nullptr;
    halloweenPumpkin->SetActive(event && event->IsEventActive());
}

// The menu waits for this, so it ends whatever happens. The window comes only when it takes long, even in the middle of one long request.
Engine::Routine StartSceneController::CloudRoutine(double silentSeconds) {
    // Unscaled time, so a changed or stopped game clock doesn't alter when the window appears.
    const double start = Time::UnscaledNow();
    ::UI::LoadingWindowScope window;
    try {
        // Stepped by hand, because a plain co_await would come back only at the end and leave no
        // moment to look at the clock. With 2 silent seconds, a synchronization of 1.5 passes
        // without a window; with 0 the window comes at the first step that doesn't finish.
        Engine::RoutineStepper synchronization(SynchronizeRoutine());
        while (synchronization.Step()) {
            if (Time::UnscaledNow() - start >= silentSeconds) window.Show(_syncWithCloudLocalizedString.Get());
            co_await Engine::NextFrame();
        }
    } catch (...) {
        // A failed synchronization is logged and goes no further, so StartUpRoutine carries on to
        // the menu with the saves on the device.
        Analytics::LogCurrentExceptionToCrashlytics();
    }
}

// While the title lay in the background, the characters may have been played on another phone.
void StartSceneController::OnApplicationPaused(bool paused) {
    static constexpr double LongMinutes = 5;
    Component::OnApplicationPaused(paused);
    // UTC, so a change of time zone or daylight saving during the pause doesn't count as time
    // away.
    const Engine::DateTime now = Engine::DateTime::UtcNow();
    // Remembers when the pause began and compares on return: after 4 minutes nothing happens,
    // after 5 the cloud is asked again.
    if (paused) _pauseTime = now;
    else if ((now - _pauseTime).TotalMinutes() >= LongMinutes) StartRoutine(LookAgainRoutine());
}

Engine::Routine StartSceneController::LookAgainRoutine() {
    const auto backend = FirebaseWrapper::Instance;
    // True during start-up, once a scene is on its way, and while an earlier look is still under
    // way. A second synchronization would run into the first in these cases, or change saves that
    // are being loaded.
    const bool isWaiting = !startButton->Interactable() || _isLoadingScene || _isLookingAgain;
    if (isWaiting || !backend || !backend->IsSignedInWithAccount()) co_return;
    // Stays set across the wait, so another pause and return in the meantime starts nothing new.
    _isLookingAgain = true;
    co_await CloudRoutine(0);
    _isLookingAgain = false;
    // The open list shows cards filled before the synchronization, so they are filled again. A
    // closed list needs nothing, as LoadGame fills it on opening.
    if (State() == MenuState::LoadGame) LoadSavedGames();
}

Engine::Routine StartSceneController::SynchronizeRoutine() {
    // Limits the wait for the sign-in, not the synchronization after it. When the time runs out
    // without an account, the synchronization is skipped.
    static constexpr double MostSeconds = 10;
    // An unavailable backend counts as an answer, so the player doesn't sit out the 10 seconds. A
    // missing wrapper doesn't, since it may still appear.
    const auto knowsWhoPlays = [] {
        const auto backend = FirebaseWrapper::Instance;
        return backend && (backend->IsUnavailable() || (backend->Initialized() && !backend->IsSigningIn()));
    };
    co_await Engine::Until(knowsWhoPlays, MostSeconds);
    if (FirebaseWrapper::Instance && FirebaseWrapper::Instance->IsSignedInWithAccount())
        co_await SaveManager::Instance->SynchronizeCloudSaves();
}

// A badge reminds guests that their characters live on this device alone, but not on their first visit.
Engine::Routine StartSceneController::CloudAlertRoutine() {
    // Read before the entry is overwritten and kept for the whole visit, so the badge can first
    // show on the next one.
    const bool isFirstVisit = CustomPrefs::GetBool(FirstTimeUserKey, true);
    if (isFirstVisit) {
        CustomPrefs::SetBool(FirstTimeUserKey, false);
        CustomPrefs::Save();
    }
    // Ends when the badge is destroyed. Until then the state is worked out anew every frame, so
    // the badge goes as soon as a guest signs in.
    while (cloudAlert) {
        const auto backend = FirebaseWrapper::Instance;
        cloudAlert->SetActive(!isFirstVisit && backend && backend->Initialized() && !backend->IsSignedInWithAccount());
        co_await Engine::NextFrame();
    }
}

Engine::Routine StartSceneController::InfoPopupRoutine() {
    while (!::Backend::RemoteConfigManager::Instance || !::Backend::RemoteConfigManager::Instance->IsInitialized())
        co_await Engine::Seconds(0.5);
    if (!::Backend::RemoteConfigManager::Instance->ShouldShowStartSceneInfo()) co_return;
    // The terms or the language question may be open, so this one waits its turn.
    co_await Engine::Until([] { return !Popup().IsShown(); });
    // Fetched again because the wait for the popup has no limit, and the manager or the stay on
    // the title may have ended during it.
    const auto configuration = ::Backend::RemoteConfigManager::Instance;
    if (_isLoadingScene || !configuration) co_return;
    // Either answer marks the info as shown, so the callback ignores which one it was.
    Popup().QueryInput(configuration->GetStartScenePopupInfo(),
        {configuration, [configuration](bool) { configuration->MarkStartSceneInfoAsShown(); }}, "", ConfirmPopup::OkLocalizedString().Get(),
        ConfirmButtonStyle::Green, 0, ConfirmPopupTextStyle::Merriweather);
}

// --- the title step ---

void StartSceneController::StartClick() {
    // Button and any key both lead here. The flag is not reset during a visit, so the second call
    // can't restart the fades.
    if (_hasClickedStart) return;
    _hasClickedStart = true;
    Engine::Sound::Play(_startSound);
    // Continue is disabled when no slot is in use, so the selection then starts one entry further
    // down.
    _selectedMenuIndex = continueButton->Interactable() ? 0 : 1;
    ::Util::CoroutineManager::CoroutineManager::ExecuteInFrames({this, [this] { socialsCanvasGroup->SetInteractable(true); }}, 1);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_StartScenePressedContinue);

    // Everything goes to full view within a second, whatever part of the opening had been reached.
    for (const auto& label : {versionLabel, copyrightLabel, activeEventLabel}) Refade(label, 1, 1);
    Refade(backgroundBlocker, 0, 1);
    Refade(logo, 1, 1);
    Refade(socialsCanvasGroup, 1, 1);
    Refade(localeToggleGroup, 1, 1);
    Tween::KillAll(startButtonText.Get());
    // Takes the button away at once, while its group stays active for the fade and keeps State()
    // on TitleScreen.
    startButton->Owner().SetActive(false);
    // Switching the group off at the end is what moves State() on to the menu. The language
    // question follows that step, so it doesn't cover the change.
    Refade(startButtonCanvasGroup, 0, 1).OnComplete({this, [this] {
                                                         startButtonCanvasGroup->Owner().SetActive(false);
                                                         StartRoutine(LanguageQuestionRoutine());
                                                     }});
    FadeButtonsGroup(1, 1);
}

// "de-AT" is served by "de".
static const Engine::Locale* FindLocale(const std::string& culture) {
    // The full code is tried before the language alone, so an exact match wins. A code without a
    // dash is simply tried twice, as find returns npos and substr keeps the whole string.
    for (const std::string& code : {culture, culture.substr(0, culture.find('-'))})
        for (const Engine::Locale& locale : Engine::Localization::Locales())
            if (locale.Code == code) return &locale;
    return nullptr;
}

static std::string LanguageName(const Engine::Locale& locale) {
    std::string name = locale.GetCulture().NativeName();
    // "Deutsch (Österreich)" is cut to "Deutsch " and then loses the trailing space. A name
    // without a bracket is kept whole.
    name = name.substr(0, name.find('('));
    while (name.ends_with(' ')) name.pop_back();
    return name;
}

Engine::Routine StartSceneController::LanguageQuestionRoutine() {
    if (::Settings::ChosenLanguage.IsChosen()) co_return;
    // The terms may be asked already, and one question would swallow the other.
    co_await Engine::Until([] { return !Popup().IsShown(); });
    // Asked again after the wait, in which the player may have chosen a language or left for a
    // scene.
    if (!_isLoadingScene && !::Settings::ChosenLanguage.IsChosen()) AskForLanguage();
}

// In the device's language: whoever needs the question may not read the selected one.
void StartSceneController::AskForLanguage() {
    const Engine::Locale *const english = FindLocale("en"), *const own = FindLocale(Engine::Application::Culture());
    // No question when the device's language isn't offered or is served by English itself. Both
    // pointers come from the same list, so comparing them is enough: "en-US" with just "en" on
    // offer finds the same entry twice.
    if (!english || !own || own == english) return;
    const std::string ownName = LanguageName(*own), englishName = LanguageName(*english);
    // The order matters to the text: the device's language is the first argument, English the
    // second.
    const Engine::SmartArgument names[] = {ownName, englishName};
    const std::string question =
        Engine::Localization::GetFor(own->Code, _languagePopupLocalizedString.Table(), _languagePopupLocalizedString.Key(), names);
    // Yes stands for the device's language and no for English, in the order of the two button
    // texts. The callback copies the codes because the answer comes after this method has
    // returned.
    Popup().QueryInput(question,
        {this,
            [own = own->Code, english = english->Code](bool yes) {
                Engine::Localization::Select(yes ? own : english);
                ::Settings::ChosenLanguage.Set(true);
            }},
        ownName, englishName, ConfirmButtonStyle::Gray, 0, ConfirmPopupTextStyle::Merriweather);
}

// --- the menu ---

void StartSceneController::UpdateButtons() {
    const auto enable = [](const Engine::Ref<Engine::CanvasGroup>& button, bool isEnabled) {
        button->SetInteractable(isEnabled);
        button->SetAlpha(isEnabled ? 1 : 0.5f);
    };
    // With 0 slots in use just New Game is open; with MaxSaveSlot in use it is the one that
    // closes. That keeps NewGame from being pressed when there is no free slot to find.
    const int used = SaveManager::GetUsedLocalSaveSlotsCount();
    enable(continueButton, used > 0);
    enable(loadGameButton, used > 0);
    enable(newGameButton, used < SaveManager::MaxSaveSlot);
}

void StartSceneController::FadeButtonsGroup(float alpha, float duration) {
    // Refreshed before the menu comes in, since a character may have been deleted in the list
    // meanwhile.
    if (alpha > 0) UpdateButtons();
    FadeCanvasGroup(buttonsGroup, alpha, duration);
}

Tween StartSceneController::FadeCanvasGroup(Engine::Ref<Engine::CanvasGroup> group, float alpha, float duration) {
    // The end of an older way out would switch off what comes in now.
    Tween::KillAll(group.Get());
    const bool isWayIn = alpha > 0;
    // Input changes at the start of the fade, not at its end, so a group on its way out takes no
    // more presses.
    group->SetInteractable(isWayIn);
    group->SetBlocksHits(isWayIn);
    if (isWayIn) group->Owner().SetActive(true);
    Tween fade = Engine::FadeTo(*group, alpha, duration);
    // The group stays active until it is invisible, or it would vanish at once instead of fading.
    if (!isWayIn) fade.OnComplete({group, [group] { group->Owner().SetActive(false); }});
    return fade;
}

void StartSceneController::ConfirmTermsOfServiceAccepted(Engine::Callback<void()> onAccepted) {
    // Already accepted, so the action runs inside this call. Otherwise it runs later, from the
    // popup's answer, and callers can't count on it having happened when this returns.
    if (::Settings::AcceptedTerms.IsOn()) return onAccepted();
    Popup().QueryInput(_tosLocalizedString.Get(),
        {this,
            [onAccepted](bool yes) {
                // Nothing is stored on a refusal, so the next press asks again.
                if (!yes) return;
                ::Settings::AcceptedTerms.Set(true);
                // Saved before going on, because the action may lead straight out of this scene.
                CustomPrefs::Save();
                onAccepted();
            }},
        _acceptLocalizedString.Get(), _declineLocalizedString.Get(), ConfirmButtonStyle::Gray, 0, ConfirmPopupTextStyle::Merriweather,
        {this, [this](std::string link) {
             if (link == "Terms") OpenPage(_termsPage);
             if (link == "Privacy") OpenPage(_privacyPage);
         }});
}

void StartSceneController::Continue() {
    ConfirmTermsOfServiceAccepted({this, [this] {
                                       // The slot is chosen inside the callback, after the terms,
                                       // so it reflects the saves at that moment.
                                       const int slot = SaveManager::GetLatestOrFirstUnusedLocalSaveSlot();
                                       const bool isNew = !SaveManager::HasDataInLocalSaveSlot(slot);
                                       // Slots are in use, yet the one picked holds no data: none
                                       // of the used ones could be offered. With no slot in use
                                       // this is simply a first game, which needs no question.
                                       if (isNew && SaveManager::GetUsedLocalSaveSlotsCount() > 0) TellThatNobodyCanBeRead(slot);
                                       else LoadSaveSlot(slot);
                                   }});
}

// Nobody begins anew without knowing why.
void StartSceneController::TellThatNobodyCanBeRead(int freeSlot) {
    using ::Localization::LocalizationHelper;
    Popup().QueryInput(LocalizationHelper::GetLocalizedString("Title/Unreadable", FirebaseWrapper::GetUserIdOrDeviceId()),
        {this,
            [this, freeSlot](bool beginsAnew) {
                if (beginsAnew) LoadSaveSlot(freeSlot);
            }},
        LocalizationHelper::GetLocalizedString("Title/NewGame"), LocalizationHelper::GetLocalizedString("Title/Back"),
        ConfirmButtonStyle::Gray, 0, ConfirmPopupTextStyle::Merriweather);
}

void StartSceneController::NewGame() {
    // Sent before the terms are asked, so it counts presses, including those that end in a
    // refusal.
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_StartSceneNewGame);
    ConfirmTermsOfServiceAccepted({this, [this] { LoadSaveSlot(SaveManager::GetFirstUnusedLocalSaveSlot()); }});
}

void StartSceneController::LoadGame() {
    ConfirmTermsOfServiceAccepted({this, [this] {
                                       // The cards are filled before the group comes in, so the
                                       // list doesn't show old contents. The group becomes active
                                       // at once, so back already works during the fade.
                                       LoadSavedGames();
                                       Refade(logo, 0, 0.5f);
                                       FadeCanvasGroup(savedGamesGroup, 1, 0.5f);
                                       FadeButtonsGroup(0, 0.5f);
                                   }});
}

void StartSceneController::BackFromSavedGames() {
    Refade(logo, 1, 0.5f);
    FadeButtonsGroup(1, 0.5f);
    FadeCanvasGroup(savedGamesGroup, 0, 0.5f);
}

void StartSceneController::LoadSavedGames() {
    // Read afresh on every call, so the cards follow a deletion or a synchronization.
    const auto documents = SaveManager::GetAllLocalSaveSlots();
    for (const auto& card : saveGameEntries) {
        const auto found = documents.find(card->SaveSlot());
        const auto document = found == documents.end() ? Engine::Shared<::SaveDataDTO>() : found->second;
        card->SetSaveData(document, document != nullptr, _loadSaveSlotAction);
    }
}

void StartSceneController::ExitGame() { ::Util::HelperMethods::ExitGame(); }
void StartSceneController::CloudButtonPressed() { GlobalCanvas::Instance->FirebaseAuthenticationPopup()->Open(); }

// Whether the group is interactable serves as the open flag. The three settings change together,
// and HandleBack relies on that when it judges by transparency.
void StartSceneController::ToggleSocials() {
    const bool isOpen = socialsSlideCanvasGroup->Interactable();
    socialsSlideCanvasGroup->SetAlpha(isOpen ? 0 : 1);
    socialsSlideCanvasGroup->SetInteractable(!isOpen);
    socialsSlideCanvasGroup->SetBlocksHits(!isOpen);
}

void StartSceneController::OpenPage(const std::string& address) const {
    // Anything with a scheme goes to the system as it stands; the rest is taken as a file name.
    if (address.find("://") != address.npos) return Engine::Application::OpenAddress(address);
    // With "de" selected, "terms.html" is looked for in pages/de and then in pages/en. The first
    // file found is opened by its absolute path, as a file address needs one. When neither exists,
    // nothing opens.
    for (const std::string& language : {Engine::Localization::SelectedLocale().Code, std::string("en")})
        if (const std::string file = Engine::AssetStore::FindFile("pages/" + language + "/" + address); !file.empty())
            return Engine::Application::OpenAddress("file://" + std::filesystem::absolute(file).string());
}
void StartSceneController::OpenFacebook() { OpenPage(_facebookPage); }
void StartSceneController::OpenDiscord() { OpenPage(_discordPage); }
void StartSceneController::OpenTrello() { OpenPage(_trelloPage); }
void StartSceneController::OpenReddit() { OpenPage(_redditPage); }
void StartSceneController::OpenFandom() { OpenPage(_fandomPage); }

// --- into the world ---

void StartSceneController::LoadSaveSlot(int slot) {
    static constexpr int Background = 2;
    // Not reset in this code, so a second tap or key during the fade can't switch the slot or load
    // twice.
    if (_isLoadingScene) return;
    _isLoadingScene = true;
    SaveManager::Instance->CurrentSaveSlot = slot;
    const auto canvas = GlobalCanvas::Instance;
    // A slot without data leads to character creation, one with data to the world. Loading waits
    // for the end of the fade, so the change of scene happens behind a covered screen.
    if (!SaveManager::HasDataInLocalSaveSlot(slot)) canvas->FadeOut(0.5f, 0.5f).OnComplete({this, &StartSceneController::LoadCreatorScene});
    else canvas->FadeInLoadingScreen(0.5f, 0.5f, Background).OnComplete({this, &StartSceneController::LoadWorldScene});
}

void StartSceneController::LoadCreatorScene() {
    Analytics::LogToCrashlytics("Loading scene: character creation");
    Engine::SceneLoader::Load(_createCharacterScene);
}

void StartSceneController::LoadWorldScene() {
    Analytics::SetSection(Analytics::SectionOverworld);
    Analytics::LogToCrashlytics("Loading scene: world");
    ::Util::MainThreadWatchdog::IgnoreHangsUntilSceneLoaded();
    Engine::SceneLoader::Load(_worldScene);
}

// --- keys ---

// The second tap of a double tap isn't meant for what comes in under the finger: it can be hit once it is half there.
static void TakeHitsOnceVisible(const Engine::Ref<Engine::CanvasGroup>& group) {
    // Overrides every frame what FadeCanvasGroup set. A group on its way in takes no hits at an
    // alpha of 0.3 and takes them from 0.5; one on its way out takes none, as it is no longer
    // interactable.
    group->SetBlocksHits(group->Interactable() && group->Alpha() >= 0.5f);
}

void StartSceneController::OnFrame() {
    TakeHitsOnceVisible(buttonsGroup);
    TakeHitsOnceVisible(savedGamesGroup);
    // Popups, covers and the loading window claim the keys while they are shown. The claim holds for the whole frame, so the press
    // that closes one does nothing here.
    if (GameInput::IsCurrentPriorityController({})) {
        // The start comes before HandleBack in the frame. A cancel press that also counts as any
        // key starts the menu and does no more, because State() is still TitleScreen while the
        // button fades.
        if (State() == MenuState::TitleScreen && startButton->Interactable() && startButton->IsActiveAndEnabled() && _anyKeyAction &&
            _anyKeyAction->WasPerformed())
            StartClick();
        // A used back press ends the frame here, so it can't also move the selection or delete a
        // save.
        if (HandleBack()) return;
        if (GameInput::IsUsingGamepad()) Navigate();
        else if (_deleteSaveAction && _deleteSaveAction->WasPerformed()) DeletePointedSave();
    }
    // Outside the check above, so highlights go even while a popup holds the keys.
    if (!GameInput::IsUsingGamepad()) ResetHighlights();
}

// Stops at the first card under the pointer. The state is asked too, so a card counts only while
// the list is shown.
void StartSceneController::DeletePointedSave() {
    for (const auto& card : saveGameEntries)
        if (State() == MenuState::LoadGame && card->IsPointedAt()) return card->OpenDeletePopup();
}

// Returns whether the press was used, which tells OnFrame to leave the other keys alone.
bool StartSceneController::HandleBack() {
    if (!GameInput::WasCancelled()) return false;
    switch (State()) {
        case MenuState::TitleScreen: return false;
        case MenuState::LoadGame:
            Engine::Sound::Play(_backSound);
            BackFromSavedGames();
            ResetCards();
            return true;
        case MenuState::MainMenu: break;
    }
    // One press closes one thing, in this order, with the socials last. With nothing open the
    // press is reported as unused and no sound plays.
    if (languagePanel && languagePanel->IsActive()) languagePanel->SetActive(false);
    else if (creditsPanel && creditsPanel->IsActive()) creditsPanel->SetActive(false);
    else if (newsPanel && newsPanel->IsActive()) newsPanel->SetActive(false);
    else if (socialsSlideCanvasGroup->Alpha() > 0.5f) ToggleSocials();
    else return false;
    Engine::Sound::Play(_backSound);
    return true;
}

}
