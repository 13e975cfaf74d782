/*
 * Names the lessons; a value initialised to zero is None.
 */
#pragma once

namespace UI::Tutorials {

enum class TutorialType {
    None = 0,
    LevelUp,
    Equip,
    Crafting,
    Online,
    PremiumChest,
};

}
