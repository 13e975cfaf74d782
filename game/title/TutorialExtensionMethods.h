/*
 * Maps a tutorial step to its lesson, which TutorialBase compares to decide whether two steps may
 * be on the screen together.
 */
#pragma once
#include "game/title/TutorialID.h"
#include "game/title/TutorialType.h"

namespace UI::Tutorials::TutorialExtensionMethods {

// The lesson that a step belongs to. The map's step stands alone.
constexpr TutorialType GetTutorialType(TutorialID step) {
    using enum TutorialID;
    // The cases are listed by name because numeric ranges wouldn't do: EquipStep4 is numbered
    // apart from the other equip steps.
    switch (step) {
        case LevelUpStep1:
        case LevelUpStep2:
        case LevelUpStep3:
        case LevelUpStep4: return TutorialType::LevelUp;
        case EquipStep1:
        case EquipStep2:
        case EquipStep3:
        case EquipStep4: return TutorialType::Equip;
        case CraftingStep1:
        case CraftingStep2:
        case CraftingStep3:
        case CraftingStep4: return TutorialType::Crafting;
        case OnlineStep1:
        case OnlineStep2: return TutorialType::Online;
        case PremiumChestTutorialStep1:
        case PremiumChestTutorialStep2:
        case PremiumChestTutorialStep3:
        case PremiumChestTutorialStep4: return TutorialType::PremiumChest;
        // OpenMapTutorialStep1 ends here, as does a step that was not added above; such steps
        // would count as one lesson.
        default: return TutorialType::None;
    }
}

}
