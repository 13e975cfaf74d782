#pragma once
#include "engine/scene/ContentNames.h"

namespace Engine {

// All texts of the game's first language, as scenes, tables and scripts name them: "Game/Continue".
std::vector<std::string> AllTextNames();
inline constexpr NameKind TextNames{"text", &AllTextNames};

}
