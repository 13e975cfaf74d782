#pragma once

namespace Character {

// Whom a character bumps into.
enum class CharacterCollisionPreset {
    Default = 0,
    Disabled,  // nobody
    Battle,
    Pathing,  // nobody: his way leads around things
};

}
