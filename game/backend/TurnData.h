#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace Backend {

// One turn of a duel, as both games play it.
struct TurnData {
    std::string ToJson() const;

    std::vector<std::string> actions;
    std::int64_t timestamp = 0;  // Unix milliseconds
    // As the sender saw them when the turn began.
    int playerAHealthAtStart = 0, playerBHealthAtStart = 0;
};

}
