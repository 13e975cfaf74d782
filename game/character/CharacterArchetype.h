#pragma once

namespace Character {

// What a character is. Decides its innate resistances and which stat raises damage against it.
enum class CharacterArchetype {
    None = 0,
    Human,
    Beast,
    Spectre,
    Vampire,
    Humanoid,
};

}
