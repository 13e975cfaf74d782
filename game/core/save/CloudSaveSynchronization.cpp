/*
 * Brings the characters on this phone and the account's backups into line. SynchronizeCloudSaves
 * fetches the list of backups, carries out deletions still owed, joins both sides by GUID, and
 * then copies characters up or down: first those known on both sides, by play time, then those
 * missing on one. Synchronization does the single transfers and remembers whether one failed. Each
 * answer of the backend is waited for through an Answer, which the callbacks fill and the routine
 * polls. The steps run one after another, since each relies on the slots and the list as the
 * former left them.
 */
#include "engine/object/Enum.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/PendingDeletions.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

namespace Core {

using ::Backend::CharacterBackupSummaryDTO;
using ::Backend::FailureType;
using ::Backend::FirebaseWrapper;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;

// An entry has at least one of the two sides, so the summary is read only where there is no local
// save.
const std::string& SaveManager::LocalAndCloudSaveData::Guid() const { return LocalSave ? LocalSave->guid : CloudSaveSummary->guid; }

// Makes one entry for each GUID, local saves first, so that a summary finds the save it belongs
// to. Example: slots 1 and 3 hold the same character with play times 100 and 250. Slot 1 makes the
// entry; slot 3 has more, so 1 goes to DuplicateSlots and the entry moves to slot 3. With equal
// times the slot met first stays. Nothing is deleted here; that is left to the caller.
SaveManager::CombinedSaves SaveManager::CombineLocalSaveDataAndCloudSummaries(
    const std::map<int, Engine::Shared<::SaveDataDTO>>& localSlots, const std::vector<CharacterBackupSummaryDTO>& summaries) {
    CombinedSaves combined;
    // The pointer leads into Entries and may not outlast the next push_back, so it is looked up
    // anew for each save and each summary.
    const auto entryOf = [&](const std::string& guid) -> LocalAndCloudSaveData* {
        const auto found =
            std::find_if(combined.Entries.begin(), combined.Entries.end(), [&](const auto& entry) { return entry.Guid() == guid; });
        return found == combined.Entries.end() ? nullptr : &*found;
    };
    for (const auto& [slot, document] : localSlots) {
        // A save with a fatal error makes no entry, so it is neither uploaded nor listed as a
        // duplicate to delete.
        if (!document || document->fatalError) continue;
        LocalAndCloudSaveData* entry = entryOf(document->guid);
        if (!entry) combined.Entries.push_back({slot, document, {}, false});
        else if (document->playTime > entry->LocalSave->playTime) {
            combined.DuplicateSlots.push_back(entry->LocalSlot);
            entry->LocalSlot = slot;
            entry->LocalSave = document;
        } else combined.DuplicateSlots.push_back(slot);
    }
    for (const auto& summary : summaries) {
        const auto shared = Engine::MakeShared<CharacterBackupSummaryDTO>(summary);
        // Slot 0 of an entry without a local save is only a filler: Download reads LocalSlot only
        // if LocalSave is set.
        if (LocalAndCloudSaveData* entry = entryOf(summary.guid)) entry->CloudSaveSummary = shared;
        else combined.Entries.push_back({0, {}, shared, false});
    }
    return combined;
}

namespace {

// The answer to a call. The callbacks may outlive the routine that waits for them, so they share it.
template <class T>
struct Answer {
    // The callbacks set it last, whether the call worked or not. The routines wait for this alone
    // and then tell success by Result, which a failure leaves empty.
    bool IsDone = false;
    std::optional<T> Result;
    FailureType Failure{};
    std::string Message;
};
template <class T>
using SharedAnswer = Engine::Shared<Answer<T>>;

template <class T>
Engine::Callback<void(T)> Success(const SharedAnswer<T>& answer) {
    return {answer, [answer = answer.Get()](T result) {
                answer->Result = std::move(result);
                answer->IsDone = true;
            }};
}
template <class T>
Engine::Callback<void(FailureType, std::string)> Failure(const SharedAnswer<T>& answer) {
    return {answer, [answer = answer.Get()](FailureType type, std::string message) {
                answer->Failure = type;
                answer->Message = std::move(message);
                answer->IsDone = true;
            }};
}

template <class T>
std::string Describe(const Answer<T>& answer) {
    return Engine::EnumName(answer.Failure) + " - " + answer.Message;
}

void ShowNotice(const std::string& text) { ::UI::ConfirmPopup::ShowNotice(text, ::UI::ConfirmPopupTextStyle::Merriweather); }

class Synchronization : public Engine::SharedObject {
public:
    bool HasErrors = false;

    // The entry must stay where it is until the routine ends, since it is used again after the
    // wait. A failure is noted and logged but not thrown, so the other characters still get their
    // turn.
    Engine::Routine Upload(SaveManager::LocalAndCloudSaveData* entry) {
        const auto answer = Engine::MakeShared<Answer<std::string>>();
        FirebaseWrapper::Instance->SaveCharacterBackup(entry->LocalSave, Success(answer), Failure(answer));
        co_await Engine::Until([&] { return answer->IsDone; });
        entry->HasBeenSynced = answer->Result.has_value();
        if (entry->HasBeenSynced) co_return;
        HasErrors = true;
        Analytics::LogErrorToCrashlytics(
            "SynchronizeCloudSaves: Failed to upload local save '" + entry->Guid() + "' to cloud: " + Describe(*answer));
    }

    // Into the character's own slot, or the first free one.
    Engine::Routine Download(SaveManager::LocalAndCloudSaveData* entry) {
        const auto answer = Engine::MakeShared<Answer<Engine::Shared<::SaveDataDTO>>>();
        FirebaseWrapper::Instance->GetCharacterBackup(entry->Guid(), Success(answer), Failure(answer));
        co_await Engine::Until([&] { return answer->IsDone; });
        // A failed call and an answer without a document both become null here and end the same
        // way.
        auto document = answer->Result.value_or(nullptr);
        if (document && (document->guid != entry->Guid() || document->fatalError)) {
            // Another character, or none at all: it must not take this one's place.
            answer->Message = "the backup holds another character";
            document = nullptr;
        }
        if (!document) {
            HasErrors = true;
            entry->HasBeenSynced = true;
            Analytics::LogErrorToCrashlytics(
                "SynchronizeCloudSaves: Failed to download cloud save '" + entry->Guid() + "' from cloud: " + Describe(*answer));
            co_return;
        }
        // A character that is here already overwrites its own slot and needs no free one. A new
        // one needs room: with all slots in use nothing is written, and that counts as an error
        // too.
        bool isWritten = false;
        if (entry->LocalSave || SaveManager::GetUsedLocalSaveSlotsCount() < SaveManager::MaxSaveSlot)
            isWritten = SaveManager::TryToSaveLocalSaveData(
                document, entry->LocalSave ? entry->LocalSlot : SaveManager::GetFirstUnusedLocalSaveSlot());
        entry->HasBeenSynced = isWritten;
        if (isWritten) co_return;
        HasErrors = true;
        Analytics::LogErrorToCrashlytics("SynchronizeCloudSaves: Failed to save downloaded cloud save to local slot.");
    }

    // What the player deleted while the cloud didn't hear of it. These backups take no part in the rest, whether that works now or not.
    Engine::Routine FinishDeletions(std::vector<CharacterBackupSummaryDTO>* summaries) {
        const std::string userId = FirebaseWrapper::Instance->UserID();
        // The loop goes over a copy of the notes, so Remove may change them meanwhile.
        for (const std::string& guid : PendingDeletions::Of(userId)) {
            // The backup leaves the list before the call is made, so even after a failed deletion
            // it isn't downloaded again. If the list doesn't have it, there is nothing to delete
            // and only the note is dropped.
            if (std::erase_if(*summaries, [&](const auto& summary) { return summary.guid == guid; }) > 0) {
                const auto answer = Engine::MakeShared<Answer<bool>>();
                FirebaseWrapper::Instance->DeleteCharacterBackup(guid,
                    {answer,
                        [answer = answer.Get()] {
                            // The call reports success without a value, so true is put in: an
                            // empty Result would count as a failure.
                            answer->Result = true;
                            answer->IsDone = true;
                        }},
                    Failure(answer));
                co_await Engine::Until([&] { return answer->IsDone; });
                if (!answer->Result) {
                    Analytics::LogErrorToCrashlytics(
                        "SynchronizeCloudSaves: Failed to delete cloud save '" + guid + "': " + Describe(*answer));
                    // The note stays, so the next synchronization tries again.
                    continue;
                }
            }
            PendingDeletions::Remove(userId, guid);
        }
    }
};

}

Engine::Routine SaveManager::SynchronizeCloudSaves() {
    const auto backend = FirebaseWrapper::Instance;
    if (!backend || !backend->IsSignedInWithAccount()) co_return;
    // What is still on its way from the world would come after all that is done here, and bring back whom the player deletes now.
    co_await Engine::Until([this] { return !IsUploadingToCloud(); });
    const auto list = Engine::MakeShared<Answer<std::vector<CharacterBackupSummaryDTO>>>();
    backend->ListCharacterBackups(Success(list), Failure(list));
    co_await Engine::Until([&] { return list->IsDone; });
    // Without the list nothing may be compared: taken as empty, it would make each local character
    // look as if it had no backup.
    if (!list->Result) {
        const bool isSoft = list->Failure == FailureType::Soft;
        if (isSoft)
            Analytics::LogExceptionToCrashlytics("SynchronizeCloudSaves: FAILED to get list of character backups - (" +
                Engine::EnumName(list->Failure) + ") " + list->Message);
        ShowNotice(isSoft ? LocalizationHelper::GetLocalizedString("SaveManager/FailedToSyncSoft", list->Message)
                          : LocalizationHelper::GetLocalizedString("SaveManager/FailedToSyncHard"));
        co_return;
    }
    const auto synchronization = Engine::MakeShared<Synchronization>();
    co_await synchronization->FinishDeletions(&*list->Result);
    CombinedSaves combined = CombineLocalSaveDataAndCloudSummaries(GetAllLocalSaveSlots(), *list->Result);
    // Done before the transfers, since Download counts the used slots and looks for a free one.
    for (const int slot : combined.DuplicateSlots) TryToDeleteLocalSaveData(slot);

    using ::Util::ExtensionMethods::DoubleExtensions::ApproximatelyGreaterThan;
    // These characters have a slot already, so they are handled even if there are too many in all.
    // With 3600 here and 3000 in the cloud the local save goes up; the other way round the backup
    // comes down. Nearly equal times count as the same state, and nothing is sent.
    for (auto& entry : combined.Entries) {
        if (entry.HasBeenSynced || !entry.LocalSave || !entry.CloudSaveSummary) continue;
        if (ApproximatelyGreaterThan(entry.LocalSave->playTime, entry.CloudSaveSummary->playTime)) co_await synchronization->Upload(&entry);
        else if (ApproximatelyGreaterThan(entry.CloudSaveSummary->playTime, entry.LocalSave->playTime))
            co_await synchronization->Download(&entry);
    }
    // If there were 4 slots, 6 entries would give 2 and 3 entries -1. Above 0 not all characters
    // fit, so the pass below is left out and the player is told the number.
    const int surplus = static_cast<int>(combined.Entries.size()) - MaxSaveSlot;
    if (surplus > 0) {
        Analytics::LogWarningToCrashlytics(
            "SynchronizeCloudSaves: Combined local and cloud saves resulted in more saves than we have slots for.");
        ShowNotice(LocalizationHelper::GetLocalizedString("SaveManager/SyncTooManyCharacters", surplus));
        co_return;
    }
    // Only characters missing on one side are moved here. Those with equal play times come by as
    // well, but have both sides and match neither branch.
    for (auto& entry : combined.Entries) {
        if (entry.HasBeenSynced) continue;
        if (!entry.CloudSaveSummary) co_await synchronization->Upload(&entry);
        else if (!entry.LocalSave) co_await synchronization->Download(&entry);
    }
    // Failed transfers don't stop the rest. They are told once, here, and the signal goes out all
    // the same.
    if (synchronization->HasErrors) ShowNotice(LocalizationHelper::GetLocalizedString("SaveManager/SyncError"));
    Signals::Signals::Get<Signals::OnSynchronizedWithCloud>().Dispatch();
}

}
