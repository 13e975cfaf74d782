#pragma once
#include "engine/object/Vector.h"

namespace Character {

enum class LookDirection;

namespace LookDirectionExtensionMethods {
// The nearest direction that shows the character's front.
LookDirection ForceSouth(LookDirection direction);
// The nearest that shows his back.
LookDirection ForceNorth(LookDirection direction);
// North, South, or None for a level one.
LookDirection GetNorthSouthComponent(LookDirection direction);
// One unit long; zero for None.
Engine::Vector2 GetDirectionVector(LookDirection direction);
}

}
