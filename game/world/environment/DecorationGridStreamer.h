#pragma once

namespace World {

// Loads the decoration of the world cell by cell around the player.
class DecorationGridStreamer {
public:
    // The player stands in a cell that is still loading.
    static inline bool PlayerInLoadingCell = false;
};

}
