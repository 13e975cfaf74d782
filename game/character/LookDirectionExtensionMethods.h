#pragma once

namespace Character {

enum class LookDirection;

namespace LookDirectionExtensionMethods {
// The nearest direction that shows the character's front.
LookDirection ForceSouth(LookDirection direction);
}

}
