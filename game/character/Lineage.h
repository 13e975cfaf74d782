#pragma once

namespace Character {

// The player's bloodline, chosen at creation, with a small lasting bonus.
enum class Lineage {
    None = 0,
    Radevizoz,
    Magistrav,
    Ranjeni,
    Equides,
    Leontari,
};

}
