#pragma once

namespace Backend {

// What a season's chest holds.
struct SeasonRewards {
    int gold = 0, shards = 0;
};

}
