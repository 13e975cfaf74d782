#pragma once

namespace Skills {

// The page of the skill tree.
enum class SkillCategory {
    None = 0,
    Physical,
    Magical,
    Defensive,
    Tactical,
};

}
