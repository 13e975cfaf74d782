/*
 * Lists the account's fields for access by name, and looks up titles.
 */
#include "game/backend/UserData.h"

#include "engine/object/Reflect.h"

#include <algorithm>

REFLECT(Backend::UserData)
    FIELD(uid)
    FIELD(displayName)
    FIELD(hasChangedUsername)
    FIELD(createdAt)
    FIELD(isAnonymous)
    FIELD(lastSeasonPlayed)
    FIELD(rating)
    FIELD(lastSeasonRating)
    FIELD(winStreak)
    FIELD(wins)
    FIELD(losses)
    FIELD(matchesPlayed)
    FIELD(hasSeasonalChestToOpen)
    FIELD(totalWins)
    FIELD(totalLosses)
    FIELD(titles)
    FIELD(activeTitle)
    FIELD(supporterStatus)
    FIELD(reincarnateEnemyRecord)
    FIELD(ClearedDepth)
END

namespace Backend {

// Titles must match exactly, capitals included. The whole list is searched, so a title counts
// whether or not it is the active one.
bool UserData::HasTitle(const std::string& title) const { return std::find(titles.begin(), titles.end(), title) != titles.end(); }

}
