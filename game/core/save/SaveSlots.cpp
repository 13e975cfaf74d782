/*
 * Loads, writes and deletes the encrypted files of the slots. A load tries the main file, then the
 * backup, and remembers a main file that failed, so that the next write doesn't move it over the
 * backup. Loading, saving and deleting wait for a pending automatic save first; TryToWriteSlot
 * leaves that wait to its caller. Failures there are logged and come back as false or as a
 * document with `fatalError`, so callers must tell that document from the null of an empty slot.
 */
#include "engine/store/Encryption.h"
#include "engine/store/Files.h"
#include "engine/text/Culture.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/Analytics.h"
#include "game/core/DeploymentKeys.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

#include <set>

// The files of the ten slots: an encrypted document each, the one before it as "_b", and "_tmp" while one is written.
namespace Core {

using ::Util::Analytics;
using Engine::Files;

namespace {

// The position ties a name to its slot, the first to slot 1. Another order would show the
// characters in other slots, and a changed name would make a file unfindable.
constexpr const char* FileNames[] = {"78h3PR4D7B", "8QYthVSZd8", "gXsE3B51hn", "j4twOQ0yRi", "KrnPlMqqqS", "QBNhmOrI84", "QhYKayAb6P",
    "tTJp7HJ9ua", "wwElL8aXMZ", "zLRQrfZkYr"};

// Slots whose main file failed to load. It must never take the place of the good backup.
std::set<std::string>& BrokenFiles() {
    // Lives as long as the process and isn't stored; after a restart, a slot's file is judged anew
    // when it is loaded.
    static std::set<std::string> paths;
    return paths;
}

Engine::Shared<::SaveDataDTO> ErrorDocument() {
    auto document = Engine::MakeShared<::SaveDataDTO>();
    document->fatalError = true;
    return document;
}

// Turns any exception of the action into a log entry and false, so a caller can go on or report
// the failure.
template <class Action>
bool Try(const char* complaint, Action action) {
    try {
        action();
        return true;
    } catch (...) {
        Analytics::LogErrorToCrashlytics(complaint);
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

// The new file is whole on the device before it takes the old one's place. With a backup path the old one moves there, unless it
// is broken.
void Write(const std::string& encryptedText, const std::string& path, const std::string& backupPath = "") {
    Files::CreateFolder("");
    // If this fails, the exception leaves the main file and the backup untouched.
    Files::Write(path + "_tmp", encryptedText);
    // Between this move and the next one the slot has no main file; a load would then find the
    // backup. A failed move is only logged, and the new file still takes its place.
    if (!backupPath.empty() && Files::Exists(path) && !BrokenFiles().contains(path))
        Try("Backing up save data failed!", [&] { Files::Replace(path, backupPath); });
    Files::Replace(path + "_tmp", path);
    Files::FlushFolder();
    // Reached only when the new file is in place; after an earlier exception the mark stays and
    // keeps protecting the backup.
    BrokenFiles().erase(path);
}

}

std::string SaveManager::GetLocalSaveSlotPath(int slot) {
    // Slots count from 1 and the array from 0: slot 10 takes FileNames[9], while 0 and 11 raise an
    // error.
    if (slot < MinSaveSlot || slot > MaxSaveSlot) throw Engine::OutOfRangeError("slot", slot);
    return FileNames[slot - 1];
}
std::string SaveManager::GetLocalBackupSaveSlotPath(int slot) { return GetLocalSaveSlotPath(slot) + "_b"; }
// A backup alone makes the slot used, since loading would bring that character back. Otherwise a
// new one could be put in its place.
bool SaveManager::HasSaveInLocalSlot(int slot) {
    return Files::Exists(GetLocalSaveSlotPath(slot)) || Files::Exists(GetLocalBackupSaveSlotPath(slot));
}
// The same question for callers that can't handle an exception: a slot out of range is logged and
// answered with false.
bool SaveManager::HasDataInLocalSaveSlot(int slot) {
    try {
        return HasSaveInLocalSlot(slot);
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

int SaveManager::GetUsedLocalSaveSlotsCount() {
    int count = 0;
    for (int slot = MinSaveSlot; slot <= MaxSaveSlot; ++slot) count += HasSaveInLocalSlot(slot);
    return count;
}

int SaveManager::GetFirstUnusedLocalSaveSlot() {
    for (int slot = MinSaveSlot; slot <= MaxSaveSlot; ++slot)
        if (!HasSaveInLocalSlot(slot)) return slot;
    throw Engine::InvalidOperationError("No free save slots available! Always check the number of save slots before calling this method!");
}

std::map<int, Engine::Shared<::SaveDataDTO>> SaveManager::GetAllLocalSaveSlots() {
    std::map<int, Engine::Shared<::SaveDataDTO>> slots;
    // Each slot gets an entry, even an empty one, whose document is null.
    for (int slot = MinSaveSlot; slot <= MaxSaveSlot; ++slot) slots[slot] = TryToLoadLocalSaveData(slot);
    return slots;
}

// The greatest saveTime wins, and on a tie the lower slot, as the map runs upwards and the
// comparison is strict. Unreadable slots are neither latest nor unused; when nothing else is left,
// the answer is MinSaveSlot.
int SaveManager::GetLatestOrFirstUnusedLocalSaveSlot() {
    const auto slots = GetAllLocalSaveSlots();
    int latest = 0;
    std::int64_t latestTime = 0;
    for (const auto& [slot, document] : slots)
        if (document && !document->fatalError && document->saveTime > latestTime) {
            latest = slot;
            latestTime = document->saveTime;
        }
    if (latest) return latest;
    for (const auto& [slot, document] : slots)
        if (!document) return slot;
    return MinSaveSlot;
}

// --- reading ---

Engine::Shared<::SaveDataDTO> SaveManager::TryToLoadLocalSaveData(const std::string& path) {
    FinishWriting();
    try {
        // Null means that no file is there, which the overload for slots tells apart from a file
        // that failed.
        if (!Files::Exists(path)) return {};
        const auto document = ::SaveDataDTO::FromJson(Decrypt(Files::ReadAll(path)));
        if (!document) throw Engine::FormatError("Failed to deserialize save data for " + path + "!");
        document->CreateMissingContainers();
        MigrateSaveData(document);
        bool isFilledIn = false;
        // Sets a member only when it is empty and there is something to put in, so an existing
        // guid or creator is never replaced.
        const auto fillIn = [&](std::string& member, const std::string& value) {
            if (!member.empty() || value.empty()) return;
            member = value;
            isFilledIn = true;
        };
        fillIn(document->guid, Engine::Guid::New().ToText());
        const auto backend = ::Backend::FirebaseWrapper::Instance;
        if (backend && backend->Initialized()) fillIn(document->createdBy, backend->UserID());
        fillIn(document->appsFlyerID, UniqueDeviceID());
        // Written back at once, or the next load would give the same character another guid. This
        // goes to the path just read, without touching a backup, and a failed write doesn't spoil
        // the load.
        if (isFilledIn) TryToSaveLocalSaveData(Encrypt(document->GetRawJson()), path);
        return document;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return ErrorDocument();
    }
}

Engine::Shared<::SaveDataDTO> SaveManager::TryToLoadLocalSaveData(int slot) {
    try {
        const std::string path = GetLocalSaveSlotPath(slot), backupPath = GetLocalBackupSaveSlotPath(slot);
        const auto document = TryToLoadLocalSaveData(path);
        if (document && !document->fatalError) {
            BrokenFiles().erase(path);
            return document;
        }
        // Marked before the backup is tried, so that the next save writes a new main file without
        // moving the broken one over the backup.
        if (document) BrokenFiles().insert(path);
        if (!document && !Files::Exists(backupPath)) return {};
        Analytics::LogExceptionToCrashlytics(
            document ? "Main save data is corrupted!" : "Main save data is missing, falling back to backup!");
        const auto backup = TryToLoadLocalSaveData(backupPath);
        if (!backup) {
            if (!document) return {};
            Analytics::LogExceptionToCrashlytics("Main save data is corrupted, backup is missing!");
            return ErrorDocument();
        }
        // An unreadable backup is returned as it is; its `fatalError` tells the caller that both
        // ways failed.
        if (backup->fatalError) Analytics::LogExceptionToCrashlytics("Backup save data is corrupted!");
        return backup;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return ErrorDocument();
    }
}

// --- writing ---

bool SaveManager::TryToSaveLocalSaveData(const Engine::Shared<::SaveDataDTO>& document, int slot) {
    // Waits first, so that an older automatic save can't land on top of this newer one.
    FinishWriting();
    std::string json;
    if (!Try("Saving data failed!", [&] { json = document->GetRawJson(); }) || !TryToWriteSlot(json, slot)) return false;
    // Only a write to the slot in play changes what the manager remembers as last saved.
    if (Instance && Instance->CurrentSaveSlot == slot) Instance->RememberAsSaved(std::move(json));
    return true;
}

bool SaveManager::TryToWriteSlot(const std::string& json, int slot) {
    // The paths are worked out inside the action, so a slot out of range also ends as false.
    return Try("Saving data failed!", [&] { Write(Encrypt(json), GetLocalSaveSlotPath(slot), GetLocalBackupSaveSlotPath(slot)); });
}

bool SaveManager::TryToSaveLocalSaveData(const std::string& encryptedText, const std::string& path) {
    FinishWriting();
    return Try("Saving data failed!", [&] { Write(encryptedText, path); });
}

bool SaveManager::TryToDeleteLocalSaveData(int slot) {
    // A write still under way could otherwise bring the file back after the deletion.
    FinishWriting();
    try {
        if (!Files::Delete(GetLocalSaveSlotPath(slot))) return false;
        Files::Delete(GetLocalBackupSaveSlotPath(slot));
        return true;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
        return false;
    }
}

void SaveManager::TryToDeleteAllLocalSaveData() {
    for (int slot = MinSaveSlot; slot <= MaxSaveSlot; ++slot) TryToDeleteLocalSaveData(slot);
}

// --- encryption ---

std::string SaveManager::Encrypt(const std::string& json) {
    const DeploymentKeys& keys = DeploymentKeys::Get();
    // Base64 makes the encrypted bytes plain text; Decrypt undoes the two steps in reverse order
    // with the same keys.
    return Engine::ToBase64(Engine::Encrypt(json, keys.Yek, keys.Vi));
}

std::string SaveManager::Decrypt(const std::string& encryptedText) {
    const DeploymentKeys& keys = DeploymentKeys::Get();
    const auto report = [&](const Engine::Error& error) {
        Analytics::LogErrorToCrashlytics(
            std::string("Decrypt failed (") + error.KindName() + ": " + error.what() + "). " + DescribeCorruptContent(encryptedText));
    };
    // Both kinds of error are reported with a description of the content and thrown on, so that
    // the loader treats the file as unreadable.
    try {
        return Engine::Decrypt(Engine::FromBase64(encryptedText), keys.Yek, keys.Vi);
    } catch (const Engine::FormatError& error) {
        report(error);
        throw;
    } catch (const Engine::CryptographicError& error) {
        report(error);
        throw;
    }
}

std::string SaveManager::DescribeCorruptContent(const std::string& content) {
    // Length and prefix count UTF-16 units, not bytes. "AB" gives length=2, prefix="AB",
    // charCodes=0041 0042.
    const std::u16string units = Engine::ToUtf16(content);
    const std::u16string prefix = units.substr(0, 32);
    std::string codes;
    for (const char16_t unit : prefix) {
        char code[8];
        std::snprintf(code, sizeof code, "%s%04X", codes.empty() ? "" : " ", static_cast<unsigned>(unit));
        codes += code;
    }
    return "length=" + std::to_string(units.size()) + ", prefix=\"" + Engine::ToUtf8(prefix) + "\", charCodes=" + codes;
}

}
