#pragma once

namespace Character {

// How fast a character walks by itself.
enum class MovementSpeed {
    Crawl = 0,
    SlowWalk,
    NormalWalk,
    BriskWalk,
    Jog,
    Sprint,
};

}
