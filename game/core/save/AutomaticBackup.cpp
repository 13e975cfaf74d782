#include "game/core/save/AutomaticBackup.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

REFLECT(Core::AutomaticBackup, Engine::Component)
END

namespace Core {

using ::Backend::CharacterBackupSummaryDTO;
using ::Backend::FirebaseWrapper;
using ::UI::ConfirmPopup;
using ::UI::GlobalCanvas;
using Engine::Time;

static constexpr double SecondsBetween = 300, SecondsAfterFailure = 20;
static constexpr float SecondsToRead = 1.5f;

Engine::Ref<AutomaticBackup> AutomaticBackup::Instance;

void AutomaticBackup::OnCreated() {
    Component::OnCreated();
    ClaimInstance(Instance);
}

void AutomaticBackup::OnEnabled() {
    Component::OnEnabled();
    Listen(true);
}

void AutomaticBackup::OnDisabled() {
    Listen(false);
    Component::OnDisabled();
}

void AutomaticBackup::Listen(bool isOn) {
    Signals::Signals::Hear<Signals::OnGameSaved>(isOn, Engine::Bind<&AutomaticBackup::OnGameSaved>(this));
    Signals::Signals::Hear<Signals::OnReturningToMainMenu>(isOn, Engine::Bind<&AutomaticBackup::OnReturningToMainMenu>(this));
}

bool AutomaticBackup::HasAccount() const { return FirebaseWrapper::Instance && FirebaseWrapper::Instance->IsSignedInWithAccount(); }

bool AutomaticBackup::IsBusy() const { return _isAsking || SaveManager::Instance->IsUploadingToCloud(); }

void AutomaticBackup::OnGameSaved() {
    _isUnsent = true;
    _nextLook = 0;  // he has come back to a game that lay open, perhaps
    if (IsChoicePending()) WeighLastSave();
}

void AutomaticBackup::OnFrame() {
    Component::OnFrame();
    if (::Services::IsStarting) {
        _playTimeElsewhere.reset();
        _sentPlayTimes.clear();
        if (const auto document = SaveManager::Instance->SaveDataDTO) _knownPlayTime = document->playTime;
        _nextLook = 0;  // the title may have been open for hours
        return;
    }
    if (IsChoicePending() && MayAskPlayer()) AskWhereToGoOn();
    if (Time::UnscaledNow() >= _nextLook && HasAccount() && !IsBusy()) LookAndSend();
}

void AutomaticBackup::LookAndSend() {
    _nextLook = Time::UnscaledNow() + SecondsBetween;  // before the answer: who wakes the phone until then wants a newer one
    _isAsking = true;
    FirebaseWrapper::Instance->ListCharacterBackups({this,
                                                        [this](std::vector<CharacterBackupSummaryDTO> backups) {
                                                            _isAsking = false;
                                                            Compare(backups);
                                                        }},
        {this, [this](::Backend::FailureType, std::string) {
             _isAsking = false;
             // A phone that wakes up may have no network yet; one that slept in the middle asks again at once.
             _nextLook = std::min(_nextLook, Time::UnscaledNow() + SecondsAfterFailure);
         }});
}

void AutomaticBackup::Compare(const std::vector<CharacterBackupSummaryDTO>& backups) {
    using ::Util::ExtensionMethods::DoubleExtensions::ApproximatelyGreaterThan;
    const auto character = SaveManager::Instance->SaveDataDTO;
    if (!character) return;
    const auto copy = std::ranges::find(backups, character->guid, &CharacterBackupSummaryDTO::guid);
    const double playTimeThere = copy == backups.end() ? 0 : copy->playTime;
    const bool isFromHere = std::ranges::find(_sentPlayTimes, playTimeThere) != _sentPlayTimes.end();
    if (ApproximatelyGreaterThan(playTimeThere, _knownPlayTime) && !isFromHere) {
        _playTimeElsewhere = playTimeThere;
        return WeighLastSave();
    }
    _knownPlayTime = playTimeThere;
    if (Time::UnscaledNow() >= _nextSend) Send();
    else _nextLook = std::min(_nextLook, _nextSend);
}

void AutomaticBackup::Send() {
    const auto saves = SaveManager::Instance;
    if (!HasSomethingToSend() || IsChoicePending() || saves->IsUploadingToCloud()) return;
    _isUnsent = false;
    const auto document = saves->ReadLastSave();
    if (!document || document->playTime <= _knownPlayTime) return;
    _nextSend = Time::UnscaledNow() + SecondsBetween;
    _sentPlayTimes.push_back(document->playTime);
    const auto onEnd = [this, playTime = document->playTime](bool isThere) {
        _isUnsent |= !isThere;
        if (isThere) _knownPlayTime = playTime;
        else _nextSend = 0;
    };
    saves->UploadSaveDataToCloud(document, _knownPlayTime, {this, onEnd});
}

// --- what was played with another phone ---

// Notices and other questions share the popup, and whoever left a duel would have lost it. Fingers go through a cover that fades: he would
// answer unread. In the dark he is on his way into a room.
bool AutomaticBackup::MayAskPlayer() const {
    const auto canvas = GlobalCanvas::Instance;
    const auto world = ::UIManager::Current();
    return !::Services::IsQuittingOrPaused && !::Battles::BattleController::IsDuelUnderWay() && !canvas->ConfirmPopup()->IsShown() &&
        !canvas->IsCovered() && !(world && world->IsDark());
}

// The title fetches the other way.
void AutomaticBackup::AskWhereToGoOn() {
    const auto answer = [this](bool goesOnFromThere) {
        if (!goesOnFromThere) return StayHere();
        GlobalCanvas::Instance->FadeInLoadingScreen(0.5f, 0.5f, 0).OnComplete({Instance, [] { ::Services::GoToTitle(); }});
    };
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(
        ::Localization::LocalizationHelper::GetLocalizedString("SaveManager/PlayedElsewhere"), {this, answer},
        ConfirmPopup::YesLocalizedString().Get(), ConfirmPopup::NoLocalizedString().Get(), ::UI::ConfirmButtonStyle::Green, 0,
        ::UI::ConfirmPopupTextStyle::Merriweather);
    // It may come up where he is tapping through a talk.
    GlobalCanvas::Instance->ConfirmPopup()->AwaitReader(SecondsToRead);
}

void AutomaticBackup::StayHere() {
    _knownPlayTime = std::exchange(_playTimeElsewhere, {}).value_or(_knownPlayTime);
    WeighLastSave();
    SaveManager::Instance->AutoSave();  // a fight may have ended meanwhile
}

// The title goes by play time, and hours in which a game lay open count as played. They mustn't outweigh what he did elsewhere, unless he says
// that he stays.
void AutomaticBackup::WeighLastSave() {
    const auto saves = SaveManager::Instance;
    const auto saved = saves->ReadLastSave(), inFile = saves->LastSavedDataDTO();
    if (!saved || !inFile) return;
    const double playTime = IsChoicePending() ? std::min(saved->playTime, _knownPlayTime) : saved->playTime;
    if (inFile->playTime == playTime) return;
    inFile->playTime = playTime;
    saves->TryToResaveLastSavedData();
}

// --- the end, perhaps ---

// No answer comes before the game sleeps, so nobody is asked. The town itself refuses what would replace more than this phone knows of.
// Once it is awake, the account may know more than this phone.
void AutomaticBackup::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    if (paused) Send();
    else SendSoon();
}

void AutomaticBackup::OnApplicationQuit() {
    Component::OnApplicationQuit();
    Send();
}

Engine::Routine AutomaticBackup::SendBeforeEnd() {
    if (!HasSomethingToSend()) co_return;
    const auto isFree = [this] { return !IsBusy(); };
    co_await Engine::Until(isFree);
    SendSoon();
    if (HasSomethingToSend()) LookAndSend();
    co_await Engine::Until(isFree);
}

}
