#pragma once
#include <string>

namespace Skills {

// The page of the skill tree.
enum class SkillCategory {
    None = 0,
    Physical,
    Magical,
    Defensive,
    Tactical,
};

namespace SkillCategoryExtensions {
std::string GetLocalizedName(SkillCategory category);
}

}
