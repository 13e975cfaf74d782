/*
 * Remembers in the preferences which backups each user still wants deleted, so that a later
 * synchronization can do it. The notes are one JSON map, read afresh for each call and written
 * back whole. Nothing is kept in memory between calls.
 */
#include "game/core/save/PendingDeletions.h"

#include "engine/object/Error.h"
#include "engine/store/Value.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"

#include <algorithm>

namespace Core {

// Notes already stored are found by this text, so it must not change.
static constexpr const char* PreferenceKey = "pending deletions";

// User id to a list of GUIDs.
static Engine::Value Read() {
    const std::string text = ::Util::CustomPrefs::GetString(PreferenceKey);
    if (text.empty()) return Engine::Value::EmptyMap();
    try {
        // Text that can't be parsed is logged, and anything but a map is passed over: both count
        // as no notes.
        if (auto notes = Engine::Value::FromJson(text); notes.IsMap()) return notes;
    } catch (const Engine::FormatError& error) {
        ::Util::Analytics::LogExceptionToCrashlytics(error);
    }
    return Engine::Value::EmptyMap();
}

// Reads everything again, so other users' notes survive. A user without GUIDs loses his entry.
static void Write(const std::string& userId, const std::vector<std::string>& guids) {
    Engine::Value notes = Read();
    if (guids.empty()) notes.Remove(userId);
    else notes[userId] = Engine::Value::List(guids.begin(), guids.end());
    ::Util::CustomPrefs::SetString(PreferenceKey, notes.ToJson());
    ::Util::CustomPrefs::Save();
}

std::vector<std::string> PendingDeletions::Of(const std::string& userId) {
    std::vector<std::string> guids;
    const Engine::Value notes = Read();
    const Engine::Value* const noted = notes.Find(userId);
    if (noted && noted->AsList())
        for (const Engine::Value& guid : *noted->AsList())
            if (guid.Text()) guids.push_back(*guid.Text());
    return guids;
}

void PendingDeletions::Add(const std::string& userId, const std::string& guid) {
    auto guids = Of(userId);
    if (std::find(guids.begin(), guids.end(), guid) == guids.end()) guids.push_back(guid);
    Write(userId, guids);
}

void PendingDeletions::Remove(const std::string& userId, const std::string& guid) {
    auto guids = Of(userId);
    // Writes only if something was removed.
    if (std::erase(guids, guid) > 0) Write(userId, guids);
}

}
