#pragma once
#include "engine/dialogue/DialogueStorage.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "game/core/save/SaveContainers.h"
#include "game/core/signals/Signals.h"

#include <map>
#include <optional>
#include <string>

class SaveDataDTO;
namespace Backend {
struct CharacterBackupSummaryDTO;
}
namespace Character {
struct CharacterAppearanceData;
enum class Lineage;
enum class NpcID;
}

namespace Core {

// Keeps the characters: up to ten encrypted slots with backups, the document of the one in play, the rules of saving, cloud
// copies, and the variables of the dialogue scripts. One object from the boot scene to the end of the run.
class SaveManager : public Engine::Component, public Engine::DialogueStorage {
public:
    static Engine::Ref<SaveManager> Instance;

    class OnSave : public Signals::ASignal<Engine::Shared<::SaveDataDTO>> {};
    class OnLoad : public Signals::ASignal<Engine::Shared<::SaveDataDTO>> {};

    Engine::Shared<::SaveDataDTO> SaveDataDTO;  // of the character in play; none before a load
    // An independent copy of what the slot's file holds. None before a load.
    Engine::Shared<::SaveDataDTO> LastSavedDataDTO();
    // The same for each caller alone, without what was noted in that copy since.
    Engine::Shared<::SaveDataDTO> ReadLastSave();
    std::optional<int> CurrentSaveSlot;

    static constexpr const char* HighestSaveVersionKey = "$highestSaveVersion";
    static constexpr const char* HighestSaveVersionBloodstonesKey = "$highestSaveVersionBloodstones";

    // --- the character in play (SaveManager.cpp) ---

    // Whoever persists something copies it into the document when told to, and reads it after a load; one who comes after the
    // load is called at once.
    void AddOnSaveListener(const OnSave::Handler& handler);
    void RemoveOnSaveListener(const OnSave::Handler& handler);
    void AddOnLoadListener(const OnLoad::Handler& handler);
    void RemoveOnLoadListener(const OnLoad::Handler& handler);

    // Somebody who has just been made, and may be called away before the world has seen him. It makes the rest of him when he comes.
    void SaveNewcomer(const std::string& playerName, const ::Character::CharacterAppearanceData& appearance, ::Character::Lineage lineage);
    // Loads the chosen slot, or makes a new character in an empty one. False when the slot can't be read.
    bool LoadSavedData(const std::string& playerName, Engine::Ref<Engine::Object> defaultPlayerSpawnPoint,
        const ::Character::CharacterAppearanceData& characterAppearanceData, ::Character::Lineage lineage);
    // Whether a save is allowed now; forced saves don't ask.
    bool CanSave() const;
    // False when it was refused, which shows nothing, or failed, which shows a notice.
    bool SaveData(bool forceSave, bool uploadToCloud);
    // Once at the end of this frame, if the player wants it and the rules allow it then. Nobody waits for it: the file is written beside
    // the game, and OnGameSaved comes when it is there.
    void AutoSave();
    // The same for what nothing saves later, such as a gift or a purchase: as soon as the rules allow it.
    void AutoSaveSoon();
    static bool AutoSaveEnabled();
    // Writes the last saved state again, with what was changed in that copy.
    bool TryToResaveLastSavedData();
    // One at a time: what comes while another is under way is dropped. Nor does it replace a copy that was played further than
    // `knownPlayTime`. The answer tells whether the document is there now.
    void UploadSaveDataToCloud(
        const Engine::Shared<::SaveDataDTO>& document, std::optional<double> knownPlayTime = {}, Engine::Callback<void(bool)> onEnd = {});
    bool IsUploadingToCloud() const { return _isUploadingToCloud; }
    void Reset();  // back to the title screen
    static std::string UniqueDeviceID();

    // --- slots (SaveSlots.cpp) ---

    static constexpr int MinSaveSlot = 1, MaxSaveSlot = 10;
    static std::string GetLocalSaveSlotPath(int slot);
    static std::string GetLocalBackupSaveSlotPath(int slot);
    static bool HasSaveInLocalSlot(int slot);
    static bool HasDataInLocalSaveSlot(int slot);
    static int GetUsedLocalSaveSlotsCount();
    static int GetFirstUnusedLocalSaveSlot();  // raises an error when all are used
    static std::map<int, Engine::Shared<::SaveDataDTO>> GetAllLocalSaveSlots();
    static int GetLatestOrFirstUnusedLocalSaveSlot();
    // None for an empty slot; a document with `fatalError` for one that can't be read. Turns to the backup by itself.
    static Engine::Shared<::SaveDataDTO> TryToLoadLocalSaveData(int slot);
    static Engine::Shared<::SaveDataDTO> TryToLoadLocalSaveData(const std::string& path);
    // At every moment a readable file lies on the device, whatever happens to it.
    static bool TryToSaveLocalSaveData(const Engine::Shared<::SaveDataDTO>& document, int slot);
    static bool TryToSaveLocalSaveData(const std::string& encryptedText, const std::string& path);
    // On any thread; on the main one after FinishWriting.
    static bool TryToWriteSlot(const std::string& json, int slot);
    static bool TryToDeleteLocalSaveData(int slot);
    static void TryToDeleteAllLocalSaveData();
    static std::string Encrypt(const std::string& json);
    static std::string Decrypt(const std::string& encryptedText);
    static std::string DescribeCorruptContent(const std::string& content);

    // --- old documents (SaveMigration.cpp) ---

    static void MigrateSaveData(const Engine::Shared<::SaveDataDTO>& document);
    static std::vector<int> GetVersionAsIntArray(const std::string& version);
    static int CompareVersions(const std::string& left, const std::string& right);
    static int CompareVersions(const std::vector<int>& left, const std::vector<int>& right);
    // The newest game that ever saved this character; none where the document says nothing understandable.
    static std::optional<std::string> GetHighestSaveVersion(const ::SaveDataDTO& document);

    // --- the cloud (CloudSaveSynchronization.cpp) ---

    struct LocalAndCloudSaveData {
        int LocalSlot = 0;
        Engine::Shared<::SaveDataDTO> LocalSave;
        Engine::Shared<::Backend::CharacterBackupSummaryDTO> CloudSaveSummary;
        bool HasBeenSynced = false;
        const std::string& Guid() const;
    };
    struct CombinedSaves {
        std::vector<LocalAndCloudSaveData> Entries;
        std::vector<int> DuplicateSlots;
    };
    // Copies each character to the side that lacks it or played it less. Ends by itself when there is nothing to do.
    Engine::Routine SynchronizeCloudSaves();
    static CombinedSaves CombineLocalSaveDataAndCloudSummaries(
        const std::map<int, Engine::Shared<::SaveDataDTO>>& localSlots, const std::vector<::Backend::CharacterBackupSummaryDTO>& summaries);

    // --- variables of the dialogue scripts (DialogueVariables.cpp) ---

    // False when there is none; a value of another type raises an error. Floats go before texts, texts before bools.
    template <class T>
    bool TryGetValue(const std::string& name, T& value) const;
    template <class T>
    bool IsValueOfType(const std::string& name) const;
    Engine::DialogueValue FindValue(const std::string& name) const override;
    void SetValue(const std::string& name, const std::string& value) override;
    void SetValue(const std::string& name, const char* value) { SetValue(name, std::string(value)); }
    void SetValue(const std::string& name, float value) override;
    void SetValue(const std::string& name, bool value) override;
    void Clear();
    bool Contains(const std::string& name) const;
    struct Variables {
        Engine::OrderedMap<std::string, float> Floats;
        Engine::OrderedMap<std::string, std::string> Texts;
        Engine::OrderedMap<std::string, bool> Bools;
    };
    void SetAllVariables(const Variables& variables, bool clearFirst);
    Variables GetAllVariables() const;
    bool HasVisitedNode(const std::string& node) const;
    void SetHasVisitedNode(const std::string& node);
    void DefeatedEnemyForQuest(int questId, int questPartId, ::Character::NpcID npc);
    bool HasCompletedEnemyKillTarget(int questId, ::Character::NpcID npc, int targetCount) const;

protected:
    void OnCreated() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationQuit() override;

private:
    Engine::Routine AutoSaveAtEndOfFrame();
    Engine::Routine AutoSaveOnceAllowed();
    Engine::Routine TellWhenWritten();
    // Gathers the state of the game into the document.
    std::string PrepareSave();
    bool TellSaved(bool isSaved);
    void RememberAsSaved(std::string json);
    // Whoever touches a slot waits first until the last automatic save is in its file.
    static void FinishWriting();

    std::string _lastSavedJson;
    Engine::Shared<::SaveDataDTO> _lastSaved;  // once somebody has asked for it
    std::shared_ptr<struct SaveInProgress> _writing;
    bool _isLoaded = false;
    bool _isUploadingToCloud = false;
    Engine::RoutineHandle _autoSaveRoutine, _autoSaveSoonRoutine;

    REFLECTED
};

}
