/*
 * Keeps the live document of the character being played and moves it between memory, slot file and
 * cloud. LoadSavedData reads or creates it and hands it to the OnLoad listeners; before a save,
 * PrepareSave lets the OnSave listeners enter their parts and makes JSON of the result. SaveData
 * writes that JSON at once, while an automatic save leaves this to a helper thread if there is
 * one. FinishWriting has to collect such a write before the next one starts or the last saved JSON
 * is used.
 */
#include "game/core/save/SaveManager.h"

#include "engine/device/Attribution.h"
#include "engine/object/Application.h"
#include "engine/object/Guid.h"
#include "engine/object/JobPool.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/core/DeploymentKeys.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/world/scripting/Cutscene.h"

#include <future>

REFLECT(Core::SaveManager, Engine::Component)
    ORDER(-200)
END

namespace Core {

using ::Util::Analytics;
using Engine::DateTime;

// How long after its start the world may still change by itself.
static constexpr int FramesWithoutSavingAfterStart = 120;

Engine::Ref<SaveManager> SaveManager::Instance;

void SaveManager::OnCreated() {
    Component::OnCreated();
    ClaimInstance(Instance);
}

void SaveManager::AddOnSaveListener(const OnSave::Handler& handler) { Signals::Signals::Get<OnSave>().AddListener(handler); }
void SaveManager::RemoveOnSaveListener(const OnSave::Handler& handler) { Signals::Signals::Get<OnSave>().RemoveListener(handler); }
void SaveManager::AddOnLoadListener(const OnLoad::Handler& handler) {
    Signals::Signals::Get<OnLoad>().AddListener(handler);
    if (_isLoaded) handler(SaveDataDTO);
}
void SaveManager::RemoveOnLoadListener(const OnLoad::Handler& handler) { Signals::Signals::Get<OnLoad>().RemoveListener(handler); }

static Engine::Shared<::SaveDataDTO> TryCreateNewSaveData(const std::string& playerName, Engine::Ref<Engine::Object> spawnPoint,
    const ::Character::CharacterAppearanceData& appearance, ::Character::Lineage lineage) {
    try {
        const Engine::Vector3 position = spawnPoint->Position();
        return Engine::MakeShared<::SaveDataDTO>(
            playerName, position.X, position.Y, ::Services::Instance->Player->MaxHealth(), appearance, lineage);
    } catch (...) {
        Analytics::LogErrorToCrashlytics("Failed to create new save data! Exception in next message.");
        Analytics::LogCurrentExceptionToCrashlytics();
        return {};
    }
}

// Writes a provisional document with saveCount, playTime and characterCreatedAt left at 0.
// IsNewcomer knows it by these zeros, and the next load builds the real character from it, once
// there is a spawn point.
void SaveManager::SaveNewcomer(
    const std::string& playerName, const ::Character::CharacterAppearanceData& appearance, ::Character::Lineage lineage) {
    const auto newcomer = Engine::MakeShared<::SaveDataDTO>();
    newcomer->CreateMissingContainers();
    newcomer->guid = Engine::Guid::New().ToText();
    newcomer->saveVersion = Engine::Application::Version();
    newcomer->saveTime = DateTime::UtcNow().Ticks();
    newcomer->name = playerName;
    (*newcomer->YarnStrings)["$playerName"] = playerName;
    newcomer->characterAppearanceData = appearance;
    newcomer->lineage = lineage;
    if (!CurrentSaveSlot) CurrentSaveSlot = GetFirstUnusedLocalSaveSlot();
    TryToSaveLocalSaveData(newcomer, *CurrentSaveSlot);
}

// Whoever has played is none, whatever an old document lacks.
static bool IsNewcomer(const ::SaveDataDTO& document) {
    // The first PrepareSave raises saveCount to 1, so a character saved in play no longer matches.
    // Should the game end before that save, the file still has the provisional document and the
    // next load completes it again.
    return !document.fatalError && document.saveCount == 0 && document.characterCreatedAt == 0 && document.playTime == 0 &&
        !document.name.empty();
}

static Engine::Shared<::SaveDataDTO> TryCompleteNewcomer(const ::SaveDataDTO& newcomer, Engine::Ref<Engine::Object> spawnPoint) {
    const auto document = TryCreateNewSaveData(newcomer.name, spawnPoint, newcomer.characterAppearanceData, newcomer.lineage);
    // The constructor has drawn a new guid, but the one already in the slot is the character's
    // identity.
    if (document) document->guid = newcomer.guid;
    return document;
}

bool SaveManager::LoadSavedData(const std::string& playerName, Engine::Ref<Engine::Object> defaultPlayerSpawnPoint,
    const ::Character::CharacterAppearanceData& characterAppearanceData, ::Character::Lineage lineage) {
    _isLoaded = false;
    try {
        if (!CurrentSaveSlot) CurrentSaveSlot = GetLatestOrFirstUnusedLocalSaveSlot();
        auto document = TryToLoadLocalSaveData(*CurrentSaveSlot);
        if (!document) document = TryCreateNewSaveData(playerName, defaultPlayerSpawnPoint, characterAppearanceData, lineage);
        else if (IsNewcomer(*document)) document = TryCompleteNewcomer(*document, defaultPlayerSpawnPoint);
        // Tested before the assignment, so an unreadable slot does not become the live document,
        // which a later save would write back.
        if (document->fatalError) return false;
        SaveDataDTO = document;
        // 0 counts as no seed. Replaced this early, the listeners and the last save get the same
        // number.
        if (document->seed == 0) document->seed = static_cast<int>(static_cast<std::uint32_t>(DateTime::Now().Ticks()));
        // Taken before the listeners run, since they may change the document.
        RememberAsSaved(document->GetRawJson());
        Signals::Signals::Get<OnLoad>().Dispatch(document);
        _isLoaded = true;
        return true;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

// Read only when somebody asks for it: that takes longer than to write it.
void SaveManager::RememberAsSaved(std::string json) {
    _lastSavedJson = std::move(json);
    _lastSaved = nullptr;
}

Engine::Shared<::SaveDataDTO> SaveManager::LastSavedDataDTO() {
    FinishWriting();
    // One parsed copy is shared by all who ask until the next save replaces it; ReadLastSave
    // parses a separate one per call.
    if (!_lastSaved) _lastSaved = ReadLastSave();
    return _lastSaved;
}

Engine::Shared<::SaveDataDTO> SaveManager::ReadLastSave() {
    FinishWriting();
    if (_lastSavedJson.empty()) return {};
    try {
        return ::SaveDataDTO::FromJson(_lastSavedJson);
    } catch (const std::exception&) {
        // Dropped so that the next call ends at the test above and does not parse the same text
        // again.
        _lastSavedJson.clear();
        return {};
    }
}

bool SaveManager::CanSave() const {
    using ::World::Dungeons::DungeonManager;
    if (::Services::IsStarting) return false;
    // With a start in frame 1000, frame 1120 is still refused and 1121 is the first that may save.
    if (Engine::Time::FrameNumber() - ::Services::StartedFrame <= FramesWithoutSavingAfterStart) return false;
    if (::Services::IsQuittingOrPaused) return false;
    if (GameDialogueRunner::IsDialogueScheduledOrRunning()) return false;
    if (::Battles::BattleController::IsAnyBattleActive() || ::Battles::BattleController::IsAnyBattleScheduled()) return false;
    if (::World::Cutscenes::Cutscene::AnyCutsceneRunning()) return false;
    if (DungeonManager::IsLoadingOrUnloadingDungeon()) return false;
    if (AutomaticBackup::Instance && AutomaticBackup::Instance->IsChoicePending()) return false;
    // What he has opened would be gone, and what he chooses not yet his.
    if (::UI::Dungeon::DungeonLootPopup::IsChoicePending()) return false;
    return !DungeonManager::IsInDungeon() || DungeonManager::IsInSafeRoom();
}

std::string SaveManager::PrepareSave() {
    if (!CurrentSaveSlot) CurrentSaveSlot = GetFirstUnusedLocalSaveSlot();
    const auto document = SaveDataDTO;
    // Has to come before the JSON is made: until the listeners have entered their parts, the
    // document lacks what happened since the last save.
    Signals::Signals::Get<OnSave>().Dispatch(document);
    const std::string& version = Engine::Application::Version();
    ++document->saveCount;
    document->saveTime = DateTime::UtcNow().Ticks();
    document->saveVersion = version;
    const auto highestVersion = GetHighestSaveVersion(*document);
    // An equal version counts as well, so each save by the highest version notes the bloodstones
    // anew. If the highest is 1.4.0, a save by 1.3.0 leaves both notes alone, and one by 1.5.0
    // replaces them.
    if (!highestVersion || CompareVersions(version, *highestVersion) >= 0) {
        SetValue(HighestSaveVersionKey, version);
        SetValue(HighestSaveVersionBloodstonesKey, static_cast<float>(document->playerBloodStones));
    }
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    if (document->createdBy.empty() && backend && backend->Initialized()) document->createdBy = backend->UserID();
    return document->GetRawJson();
}

bool SaveManager::TellSaved(bool isSaved) {
    if (isSaved) Signals::Signals::Get<Signals::OnGameSaved>().Dispatch();
    else
        ::UI::ConfirmPopup::ShowNotice(
            ::Localization::LocalizationHelper::GetLocalizedString("FailedToSaveGameConfirmation"), ::UI::ConfirmPopupTextStyle::Exocet);
    return isSaved;
}

bool SaveManager::SaveData(bool forceSave, bool uploadToCloud) {
    if (!forceSave && !CanSave()) return false;
    // An older write still running could end after this one and leave old data in the slot, or
    // take its place as the last save.
    FinishWriting();
    bool isSaved = false;
    try {
        std::string json = PrepareSave();
        isSaved = TryToWriteSlot(json, *CurrentSaveSlot);
        if (isSaved) RememberAsSaved(std::move(json));
    } catch (...) {
        Analytics::LogWarningToCrashlytics("Saving data failed!");
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    if (!TellSaved(isSaved)) return false;
    // Only asks for the upload: the true below means written to the slot and says nothing about
    // the cloud.
    if (uploadToCloud && AutomaticBackup::Instance) AutomaticBackup::Instance->SendSoon();
    return true;
}

// --- saving by itself ---

// What a helper thread writes into the slot's file. Going away it waits for the end.
struct SaveInProgress {
    // The thread reads this through a plain pointer, so it must not be changed or moved until
    // IsSaved has its result.
    std::string Json;
    // Declared after Json and therefore destroyed before it: the future of std::async waits in its
    // destructor, and the text must outlive the thread.
    std::future<bool> IsSaved;
};

bool SaveManager::AutoSaveEnabled() { return ::Util::CustomPrefs::GetBool("AutoSave", true); }

Engine::Routine SaveManager::AutoSaveAtEndOfFrame() {
    co_await Engine::EndOfFrame();
    // Asked after the wait, since a battle or dialogue may have begun in this frame; the save is
    // then dropped.
    if (!CanSave()) co_return;
    if (!Engine::JobPool::HasThreads()) {
        SaveData(false, false);
        co_return;
    }
    FinishWriting();
    try {
        // Listeners and document are handled on this thread. The helper gets finished text, so
        // play can go on changing the document meanwhile.
        std::string json = PrepareSave();
        Core::DeploymentKeys::Get();  // read here, used there
        _writing = std::make_shared<SaveInProgress>();
        _writing->Json = std::move(json);
        // The slot goes along by value, so a later change of CurrentSaveSlot does not redirect a
        // running write.
        _writing->IsSaved = std::async(
            std::launch::async, [writing = _writing.get(), slot = *CurrentSaveSlot] { return TryToWriteSlot(writing->Json, slot); });
        StartRoutine(TellWhenWritten());
    } catch (...) {
        Analytics::LogWarningToCrashlytics("Saving data failed!");
        Analytics::LogCurrentExceptionToCrashlytics();
        TellSaved(false);
    }
}

Engine::Routine SaveManager::TellWhenWritten() {
    // Looks in without blocking, and also ends when somebody else has already called
    // FinishWriting.
    co_await Engine::Until(
        [this] { return !_writing || _writing->IsSaved.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    FinishWriting();
}

void SaveManager::FinishWriting() {
    if (!Instance || !Instance->_writing) return;
    // Emptied first: TellSaved reaches listeners, and a save started by one of them would come
    // back here, while a future yields its result just once.
    const auto writing = std::exchange(Instance->_writing, nullptr);
    const bool isSaved = writing->IsSaved.get();
    if (isSaved) Instance->RememberAsSaved(std::move(writing->Json));
    Instance->TellSaved(isSaved);
}

void SaveManager::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    // Starts no new save. The system may end a paused app, so the write under way is completed
    // first.
    FinishWriting();
}

void SaveManager::OnApplicationQuit() {
    Component::OnApplicationQuit();
    FinishWriting();
}

void SaveManager::AutoSave() {
    if (!AutoSaveEnabled()) return;
    // Several calls in one frame end in a single save. The routine waits just once, before it
    // saves, so Stop cannot cut a save in half.
    _autoSaveRoutine.Stop();
    _autoSaveRoutine = StartRoutine(AutoSaveAtEndOfFrame());
}

void SaveManager::AutoSaveSoon() {
    _autoSaveSoonRoutine.Stop();
    _autoSaveSoonRoutine = StartRoutine(AutoSaveOnceAllowed());
}

Engine::Routine SaveManager::AutoSaveOnceAllowed() {
    // Puts the save off until it is allowed, where AutoSave alone would drop it.
    co_await Engine::Until([this] { return CanSave(); });
    AutoSave();
}

bool SaveManager::TryToResaveLastSavedData() {
    // The last saved state is written again and not the live document, so changes since then stay
    // out of the file.
    const auto lastSaved = LastSavedDataDTO();
    if (!CurrentSaveSlot || !lastSaved) return false;
    try {
        return TryToSaveLocalSaveData(Encrypt(lastSaved->GetRawJson()), GetLocalSaveSlotPath(*CurrentSaveSlot));
    } catch (...) {
        Analytics::LogErrorToCrashlytics("Resaving last saved data failed!");
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

void SaveManager::UploadSaveDataToCloud(
    const Engine::Shared<::SaveDataDTO>& document, std::optional<double> knownPlayTime, Engine::Callback<void(bool)> onEnd) {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    if (!backend || !backend->IsSignedInWithAccount() || _isUploadingToCloud) return onEnd(false);
    const auto end = [this, onEnd](bool isThere) {
        // Cleared before the caller is told, so that onEnd may start the next upload.
        _isUploadingToCloud = false;
        onEnd(isThere);
    };
    _isUploadingToCloud = true;
    try {
        backend->SaveCharacterBackup(document, {this, [end](std::string) { end(true); }},
            {this, [end](::Backend::FailureType, std::string) { end(false); }}, knownPlayTime);
    } catch (...) {
        // No answer will come.
        Analytics::LogCurrentExceptionToCrashlytics();
        end(false);
    }
}

void SaveManager::Reset() {
    _autoSaveSoonRoutine.Stop();
    // Must precede the clearing: a write that succeeds sets the last saved JSON, and collected
    // later it would bring back the old character's.
    FinishWriting();
    SaveDataDTO = nullptr;
    RememberAsSaved("");
    CurrentSaveSlot.reset();
    _isLoaded = false;
}

std::string SaveManager::UniqueDeviceID() {
    const std::string installId = Engine::Attribution::Get().InstallId();
    // The device id steps in when attribution has no install id to give.
    return installId.empty() ? Engine::Application::DeviceId() : installId;
}

}
