#pragma once
#include <string>
#include <vector>

namespace World {

// The interact button offers one thing at a time, so no two places where the player can do something may overlap: he would do the
// other one. This names those that do, as things stand now; the world tells designers at its start.
std::vector<std::string> FindInteractionOverlaps();

}
