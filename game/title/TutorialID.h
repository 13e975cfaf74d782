/*
 * Numbers the tutorial steps for saves and for the lists of shown steps.
 */
#pragma once

namespace UI::Tutorials {

// The steps of the tutorials. Saves hold the numbers.
enum class TutorialID {
    None = 0,
    LevelUpStep1,
    LevelUpStep2,
    LevelUpStep3,
    LevelUpStep4,
    EquipStep1,
    EquipStep2,
    EquipStep3,
    CraftingStep1,
    CraftingStep2,
    CraftingStep3,
    CraftingStep4,
    OnlineStep1,
    OnlineStep2,
    // Has the number 14, after the online steps. Moved up to EquipStep3 it would shift the numbers
    // that saves hold; new steps go at the end.
    EquipStep4,
    PremiumChestTutorialStep1,
    PremiumChestTutorialStep2,
    PremiumChestTutorialStep3,
    PremiumChestTutorialStep4,
    OpenMapTutorialStep1,
};

}
