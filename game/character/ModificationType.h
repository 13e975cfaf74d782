#pragma once

namespace Character {

// How a modifier joins the others of its stat.
enum class ModificationType {
    Additive = 0,
    Percentage,
    Multiplicative,
};

}
