#pragma once

namespace UI::Tutorials {

// The tutorials.
enum class TutorialType {
    None = 0,
    LevelUp,
    Equip,
    Crafting,
    Online,
    PremiumChest,
};

}
