#pragma once
#include <string>
#include <unordered_set>

namespace Backend {

// Whom the player doesn't want to hear from. Known only to this device.
class BlockedPlayersManager {
public:
    static bool IsPlayerBlocked(const std::string& uid) { return blockedPlayers.contains(uid); }
    // On disk at once.
    static void BlockPlayer(const std::string& uid);
    static void UnblockPlayer(const std::string& uid);

    static void Init();
    static void Load();

private:
    static void Save();

    static std::unordered_set<std::string> blockedPlayers;
};

}
