#pragma once

namespace Character {

// Where a character faces.
enum class LookDirection {
    None = 0,
    NorthEast,
    NorthWest,
    SouthEast,
    SouthWest,
    North,
    East,
    West,
    South,
};

}
