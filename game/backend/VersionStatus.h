#pragma once
#include <string>

namespace Backend {

// What the makers say about this version of the game.
struct VersionStatus {
    bool IsSupported = false, ShouldUpdate = false;
    std::string Message;
};

}
