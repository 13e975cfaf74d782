#pragma once
#include "game/character/CharacterAppearanceData.h"
#include "game/character/Lineage.h"

#include <optional>
#include <string>

namespace UI {

// Makes a new character. What the player chose waits here for the world scene.
class CharacterCreatorView {
public:
    static inline std::string CharacterName;
    static inline std::optional<::Character::CharacterAppearanceData> CharacterAppearanceData;
    static inline std::optional<::Character::Lineage> Lineage;
};

}
