#include "game/core/save/AutomaticBackup.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"

#include <algorithm>

REFLECT(Core::AutomaticBackup, Engine::Component)
END

namespace Core {

using ::Backend::CharacterBackupSummaryDTO;
using ::Backend::FirebaseWrapper;
using Engine::Time;

static constexpr double SecondsBetween = 300;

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

bool AutomaticBackup::HasSomethingToSend() const {
    return _isUnsent && FirebaseWrapper::Instance && FirebaseWrapper::Instance->IsSignedInWithAccount();
}

bool AutomaticBackup::IsBusy() const { return _isAsking || SaveManager::Instance->IsUploadingToCloud(); }

void AutomaticBackup::OnFrame() {
    Component::OnFrame();
    if (Time::UnscaledNow() >= _nextTime && HasSomethingToSend() && !IsBusy()) AskAndSend();
}

void AutomaticBackup::AskAndSend() {
    _nextTime = Time::UnscaledNow() + SecondsBetween;
    _isAsking = true;
    FirebaseWrapper::Instance->ListCharacterBackups({this,
                                                        [this](std::vector<CharacterBackupSummaryDTO> backups) {
                                                            _isAsking = false;
                                                            Send(backups);
                                                        }},
        {this, [this](::Backend::FailureType, std::string) { _isAsking = false; }});
}

void AutomaticBackup::Send(const std::vector<CharacterBackupSummaryDTO>& backups) {
    const auto saves = SaveManager::Instance;
    if (!HasSomethingToSend() || saves->IsUploadingToCloud()) return;
    _isUnsent = false;
    const auto document = saves->ReadLastSave();
    const auto isAsGood = [&](const CharacterBackupSummaryDTO& backup) {
        return backup.guid == document->guid && backup.playTime >= document->playTime;
    };
    if (!document || std::ranges::any_of(backups, isAsGood)) return;
    saves->UploadSaveDataToCloud(document, {this, [this](bool isThere) { _isUnsent |= !isThere; }});
}

// --- the end, perhaps ---

// No answer comes before the game goes on, so nobody is asked. The town itself refuses what was played less.
void AutomaticBackup::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    if (paused) Send({});
}

void AutomaticBackup::OnApplicationQuit() {
    Component::OnApplicationQuit();
    Send({});
}

Engine::Routine AutomaticBackup::SendBeforeEnd() {
    if (!HasSomethingToSend()) co_return;
    const auto isFree = [this] { return !IsBusy(); };
    co_await Engine::Until(isFree);
    if (HasSomethingToSend()) AskAndSend();
    co_await Engine::Until(isFree);
}

}
