#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace Backend {

// A player's account and how he stands in the season.
struct UserData {
    bool HasTitle(const std::string& title) const;

    std::string uid, displayName;
    bool hasChangedUsername = false;  // a name can be changed once
    std::int64_t createdAt = 0;
    bool isAnonymous = false;
    int lastSeasonPlayed = 0;
    int rating = 0, lastSeasonRating = 0;                        // rank and teeth follow from it, see Formulas
    int winStreak = 0, wins = 0, losses = 0, matchesPlayed = 0;  // of this season
    bool hasSeasonalChestToOpen = false;
    int totalWins = 0, totalLosses = 0;
    std::vector<std::string> titles;
    std::string activeTitle;
    int supporterStatus = 0;
    int reincarnateEnemyRecord = 0, ClearedDepth = 0;
};

}
