/*
 * Keeps the blocked user ids in a set in memory and mirrors them as a JSON list under one
 * CustomPrefs key. One startup hook clears the set and another loads it; each block or unblock
 * then writes the whole list again.
 */
#include "game/backend/BlockedPlayersManager.h"

#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/store/Json.h"
#include "game/core/CustomPrefs.h"

namespace Backend {

using ::Util::CustomPrefs;

static constexpr const char* Key = "BlockedPlayers";
std::unordered_set<std::string> BlockedPlayersManager::blockedPlayers;

void BlockedPlayersManager::Init() { blockedPlayers.clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &BlockedPlayersManager::Init);

// An empty text leaves the set as it is. So does an unreadable one, because the set is assigned
// only after the list was parsed in full.
void BlockedPlayersManager::Load() {
    const std::string text = CustomPrefs::GetString(Key);
    if (text.empty()) return;
    try {
        std::vector<std::string> players;
        Engine::ReadJson(text, players);
        blockedPlayers = {players.begin(), players.end()};
    } catch (const Engine::FormatError&) {
        // The next change writes the list anew.
    }
}
static const Engine::Startup load(Engine::StartupWave::AfterFirstScene, &BlockedPlayersManager::Load);

void BlockedPlayersManager::BlockPlayer(const std::string& uid) {
    blockedPlayers.insert(uid);
    Save();
}

void BlockedPlayersManager::UnblockPlayer(const std::string& uid) {
    blockedPlayers.erase(uid);
    Save();
}

void BlockedPlayersManager::Save() {
    CustomPrefs::SetString(Key, Engine::WriteJson(std::vector<std::string>(blockedPlayers.begin(), blockedPlayers.end())));
    CustomPrefs::Save();
}

}
