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

void AutomaticBackup::OnFrame() {
    Component::OnFrame();
    if (::Services::IsStarting) {
        _elsewhere = Elsewhere::Nothing;
        _knownPlayTime = 0;
        return;
    }
    if (_elsewhere == Elsewhere::Found && MayAskPlayer()) AskWhereToGoOn();
    if ((_isUnsent || _mustLook) && HasAccount() && Time::UnscaledNow() >= _nextTime && !IsBusy()) AskAndSend();
}

void AutomaticBackup::AskAndSend() {
    _nextTime = Time::UnscaledNow() + SecondsBetween;
    _isAsking = true;
    _mustLook = false;  // who wakes the phone before the answer wants a newer one
    FirebaseWrapper::Instance->ListCharacterBackups({this,
                                                        [this](std::vector<CharacterBackupSummaryDTO> backups) {
                                                            _isAsking = false;
                                                            Compare(backups);
                                                        }},
        {this, [this](::Backend::FailureType, std::string) {
             _isAsking = false;
             // A phone that wakes up may have no network yet; one that slept in the middle asks again at once.
             if (!std::exchange(_mustLook, true)) _nextTime = Time::UnscaledNow() + SecondsAfterFailure;
         }});
}

void AutomaticBackup::Compare(const std::vector<CharacterBackupSummaryDTO>& backups) {
    using ::Util::ExtensionMethods::DoubleExtensions::ApproximatelyGreaterThan;
    const auto document = SaveManager::Instance->ReadLastSave();
    if (!document) return;
    const auto copy = std::ranges::find(backups, document->guid, &CharacterBackupSummaryDTO::guid);
    if (copy == backups.end() || copy->playTime < document->playTime) return Send();
    _isUnsent = false;
    if (!ApproximatelyGreaterThan(copy->playTime, std::max(document->playTime, _knownPlayTime))) return;
    _knownPlayTime = copy->playTime;
    if (_elsewhere == Elsewhere::Nothing) _elsewhere = Elsewhere::Found;
}

void AutomaticBackup::Send() {
    const auto saves = SaveManager::Instance;
    if (!HasSomethingToSend() || saves->IsUploadingToCloud()) return;
    _isUnsent = false;
    if (const auto document = saves->ReadLastSave())
        saves->UploadSaveDataToCloud(document, {this, [this](bool isThere) { _isUnsent |= !isThere; }});
}

// --- what was played with another phone ---

// Notices and other questions share the popup, and whoever left a duel would have lost it.
bool AutomaticBackup::MayAskPlayer() const {
    return !::Services::IsQuittingOrPaused && !::Battles::BattleController::IsDuelUnderWay() &&
        !GlobalCanvas::Instance->ConfirmPopup()->IsShown();
}

// The title fetches the longer way. A save on the way there might make this one the longer.
void AutomaticBackup::AskWhereToGoOn() {
    const auto answer = [this](bool goesOnFromThere) {
        _elsewhere = goesOnFromThere ? Elsewhere::Chosen : Elsewhere::Nothing;
        if (goesOnFromThere)
            GlobalCanvas::Instance->FadeInLoadingScreen(0.5f, 0.5f, 0).OnComplete({Instance, [] { ::Services::GoToTitle(); }});
        else SaveManager::Instance->AutoSave();  // a fight may have ended meanwhile
    };
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(
        ::Localization::LocalizationHelper::GetLocalizedString("SaveManager/PlayedElsewhere"), {this, answer},
        ConfirmPopup::YesLocalizedString().Get(), ConfirmPopup::NoLocalizedString().Get(), ::UI::ConfirmButtonStyle::Green, 0,
        ::UI::ConfirmPopupTextStyle::Merriweather);
}

// --- the end, perhaps ---

// No answer comes before the game sleeps, so nobody is asked. The town itself refuses what was played less.
// Once it is awake, the account may know more than this phone.
void AutomaticBackup::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    if (paused) return Send();
    _mustLook = true;
    _nextTime = 0;
}

void AutomaticBackup::OnApplicationQuit() {
    Component::OnApplicationQuit();
    Send();
}

Engine::Routine AutomaticBackup::SendBeforeEnd() {
    if (!HasSomethingToSend()) co_return;
    const auto isFree = [this] { return !IsBusy(); };
    co_await Engine::Until(isFree);
    if (HasSomethingToSend()) AskAndSend();
    co_await Engine::Until(isFree);
}

}
