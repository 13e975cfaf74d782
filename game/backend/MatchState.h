#pragma once

namespace Backend {

// How far a duel has come.
enum class MatchState {
    STARTED = 0,
    ACTIVE,
    COMPLETED,
};

}
