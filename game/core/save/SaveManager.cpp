#include "game/core/save/SaveManager.h"

#include "engine/device/Attribution.h"
#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/world/scripting/Cutscene.h"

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
    if (Instance) {
        Owner().Destroy();
        return;
    }
    Instance = this;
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

bool SaveManager::LoadSavedData(const std::string& playerName, Engine::Ref<Engine::Object> defaultPlayerSpawnPoint,
    const ::Character::CharacterAppearanceData& characterAppearanceData, ::Character::Lineage lineage) {
    _isLoaded = false;
    try {
        if (!CurrentSaveSlot) CurrentSaveSlot = GetLatestOrFirstUnusedLocalSaveSlot();
        auto document = TryToLoadLocalSaveData(*CurrentSaveSlot);
        if (!document) document = TryCreateNewSaveData(playerName, defaultPlayerSpawnPoint, characterAppearanceData, lineage);
        if (document->fatalError) return false;
        SaveDataDTO = document;
        if (document->seed == 0) document->seed = static_cast<int>(static_cast<std::uint32_t>(DateTime::Now().Ticks()));
        RememberAsSaved(document->GetRawJson());
        Signals::Signals::Get<OnLoad>().Dispatch(document);
        _isLoaded = true;
        return true;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

void SaveManager::RememberAsSaved(const std::string& json) {
    try {
        LastSavedDataDTO = ::SaveDataDTO::FromJson(json);
    } catch (const std::exception&) {
        LastSavedDataDTO = nullptr;
    }
}

bool SaveManager::CanSave() const {
    using ::World::Dungeons::DungeonManager;
    if (::Services::IsStarting) return false;
    if (Engine::Time::FrameNumber() - ::Services::StartedFrame <= FramesWithoutSavingAfterStart) return false;
    if (::Services::IsQuittingOrPaused) return false;
    if (GameDialogueRunner::IsDialogueScheduledOrRunning()) return false;
    if (::Battles::BattleController::IsAnyBattleActive() || ::Battles::BattleController::IsAnyBattleScheduled()) return false;
    if (::World::Cutscenes::Cutscene::AnyCutsceneRunning()) return false;
    if (DungeonManager::IsLoadingOrUnloadingDungeon()) return false;
    return !DungeonManager::IsInDungeon() || DungeonManager::IsInSafeRoom();
}

bool SaveManager::SaveData(bool forceSave, bool uploadToCloud) {
    if (!forceSave && !CanSave()) return false;
    bool isSaved = false;
    try {
        if (!CurrentSaveSlot) CurrentSaveSlot = GetFirstUnusedLocalSaveSlot();
        const auto document = SaveDataDTO;
        Signals::Signals::Get<OnSave>().Dispatch(document);
        const std::string& version = Engine::Application::Version();
        ++document->saveCount;
        document->saveTime = DateTime::UtcNow().Ticks();
        document->saveVersion = version;
        std::string highestVersion;
        if (!TryGetValue(HighestSaveVersionKey, highestVersion) || CompareVersions(version, highestVersion) >= 0) {
            SetValue(HighestSaveVersionKey, version);
            SetValue(HighestSaveVersionBloodstonesKey, static_cast<float>(document->playerBloodStones));
        }
        const auto backend = ::Backend::FirebaseWrapper::Instance;
        if (document->createdBy.empty() && backend && backend->Initialized()) document->createdBy = backend->UserID();
        isSaved = TryToSaveLocalSaveData(document, *CurrentSaveSlot);
    } catch (...) {
        Analytics::LogWarningToCrashlytics("Saving data failed!");
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    if (!isSaved) {
        ::UI::ConfirmPopup::ShowNotice(
            ::Localization::LocalizationHelper::GetLocalizedString("FailedToSaveGameConfirmation"), ::UI::ConfirmPopupTextStyle::Exocet);
        return false;
    }
    Signals::Signals::Get<Signals::OnGameSaved>().Dispatch();
    if (uploadToCloud) UploadSaveDataToCloud(SaveDataDTO);
    return true;
}

bool SaveManager::AutoSaveEnabled() { return ::Util::CustomPrefs::GetBool("AutoSave", true); }

Engine::Routine SaveManager::AutoSaveAtEndOfFrame() {
    co_await Engine::EndOfFrame();
    SaveData(false, false);
}

void SaveManager::AutoSave() {
    if (!AutoSaveEnabled()) return;
    _autoSaveRoutine.Stop();
    _autoSaveRoutine = StartRoutine(AutoSaveAtEndOfFrame());
}

bool SaveManager::TryToResaveLastSavedData() {
    if (!CurrentSaveSlot || !LastSavedDataDTO) return false;
    try {
        return TryToSaveLocalSaveData(Encrypt(LastSavedDataDTO->GetRawJson()), GetLocalSaveSlotPath(*CurrentSaveSlot));
    } catch (...) {
        Analytics::LogErrorToCrashlytics("Resaving last saved data failed!");
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

void SaveManager::UploadSaveDataToCloud(const Engine::Shared<::SaveDataDTO>& document) {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    if (!backend || !backend->IsSignedInWithAccount() || _isUploadingToCloud) return;
    _isUploadingToCloud = true;
    try {
        backend->SaveCharacterBackup(document, {this, [this](std::string) { _isUploadingToCloud = false; }},
            {this, [this](::Backend::FailureType, std::string) { _isUploadingToCloud = false; }});
    } catch (...) {
        // No answer will come.
        _isUploadingToCloud = false;
        Analytics::LogCurrentExceptionToCrashlytics();
    }
}

void SaveManager::Reset() {
    SaveDataDTO = nullptr;
    LastSavedDataDTO = nullptr;
    CurrentSaveSlot.reset();
    _isLoaded = false;
}

std::string SaveManager::UniqueDeviceID() {
    const std::string installId = Engine::Attribution::Get().InstallId();
    return installId.empty() ? Engine::Application::DeviceId() : installId;
}

}
