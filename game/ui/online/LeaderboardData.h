#pragma once
#include "engine/object/Shared.h"

namespace Backend {
struct UserData;
}

namespace UI {

// One row of a leaderboard.
struct LeaderboardData {
    int Number = 0;  // from 1
    Engine::Shared<::Backend::UserData> UserData;
};

}
