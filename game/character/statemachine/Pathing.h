#pragma once
#include "engine/object/Vector.h"

namespace Engine {
struct NavigationPath;
}

namespace Character::StateMachine {

// The way for a walker between two places; looks at the world anew when it has changed, when they lie outside of what is
// known, or when no way is known.
bool FindPath(Engine::Vector2 from, Engine::Vector2 to, Engine::NavigationPath& path);

}
