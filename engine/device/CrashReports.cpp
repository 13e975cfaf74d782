/*
 * Gives the process one exchangeable crash reporter and a local one that keeps reports in memory,
 * in a file and in the service log. Get and Set exchange the service atomically, while the local
 * one guards its lists and its file with a single mutex.
 */
#include "engine/device/CrashReports.h"

#include "engine/Engine.h"
#include "engine/device/ServiceLog.h"

#include <atomic>
#include <filesystem>

namespace Engine {

// The hang watchdog may report while the process ends, so nothing here is ever destroyed.
static std::shared_ptr<CrashReports>& Service() {
    static auto& service = *new std::shared_ptr<CrashReports>(std::make_shared<LocalCrashReports>());
    return service;
}

// The loaded pointer ends with this line; the reference outlives a Set because that keeps the old
// services.
CrashReports& CrashReports::Get() { return *std::atomic_load(&Service()); }
void CrashReports::Set(std::shared_ptr<CrashReports> service) {
    // Whoever holds a reference to the old one may still be reporting.
    static auto& old = *new std::vector<std::shared_ptr<CrashReports>>();
    old.push_back(std::atomic_load(&Service()));
    // Null brings back a new local one, so Get has something to return.
    std::atomic_store(&Service(), service ? std::move(service) : std::make_shared<LocalCrashReports>());
}

// Every roll of a fight leaves a line: neither memory nor disk may fill up with them.
static constexpr std::size_t MostKept = 2000;
static constexpr std::streamoff LargestFile = 1 << 20;

static void Keep(std::vector<std::string>& list, const std::string& text) {
    // At 2000 the older 1000 go at once, so the rest is moved once in 1000 calls and not with
    // each.
    if (list.size() == MostKept) list.erase(list.begin(), list.begin() + MostKept / 2);
    list.push_back(text);
}

// Needs the caller to hold the mutex, as the open file and its folder are shared.
void LocalCrashReports::Write(const std::string& line) {
    const std::string& folder = Options().DataFolder;
    if (folder.empty()) return;
    const auto path = std::filesystem::path(folder) / "crash-reports.log";
    if (folder != _folder || !_file) {  // it fails for good once there was no room
        // Placed at the end, so that the size check below counts what earlier runs have left.
        _file = std::ofstream(path, std::ios::app | std::ios::ate);
        _folder = folder;
    }
    // Checked before writing, so the file may pass the limit by one line before it starts again
    // from nothing.
    if (_file.tellp() > LargestFile) _file = std::ofstream(path, std::ios::trunc);
    // Flushed with each line, so that it has left the process if that crashes next.
    _file << line << std::endl;
}

void LocalCrashReports::Breadcrumb(const std::string& text) {
    const std::lock_guard lock(_mutex);
    Keep(_breadcrumbs, text);
    Write(text);
    ServiceLog::Write("breadcrumb " + text);
}
void LocalCrashReports::NonFatal(const std::string& error) {
    const std::lock_guard lock(_mutex);
    Keep(_errors, error);
    Write("non-fatal: " + error);
    ServiceLog::Write("non-fatal " + error);
}
void LocalCrashReports::SetKey(const std::string& key, const std::string& value) {
    const std::lock_guard lock(_mutex);
    // The old value goes first: a key has one value, the last one set.
    std::erase_if(_keys, [&](const auto& each) { return each.first == key; });
    _keys.emplace_back(key, value);
}
void LocalCrashReports::SetUser(const std::string& id) {
    const std::lock_guard lock(_mutex);
    _user = id;
}

// A copy made under the lock, which the caller can read while others go on reporting.
std::vector<std::string> LocalCrashReports::Breadcrumbs() const {
    const std::lock_guard lock(_mutex);
    return _breadcrumbs;
}
std::vector<std::string> LocalCrashReports::Errors() const {
    const std::lock_guard lock(_mutex);
    return _errors;
}
// Empty for an unknown key, just as for one set to an empty value.
std::string LocalCrashReports::Key(const std::string& key) const {
    const std::lock_guard lock(_mutex);
    for (const auto& [name, value] : _keys)
        if (name == key) return value;
    return {};
}
std::string LocalCrashReports::User() const {
    const std::lock_guard lock(_mutex);
    return _user;
}

}
