// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/title/TutorialID.h"
#include "game/title/TutorialType.h"

REFLECT_ENUM(UI::Tutorials::TutorialID, None, LevelUpStep1, LevelUpStep2, LevelUpStep3, LevelUpStep4, EquipStep1, EquipStep2, EquipStep3,
    CraftingStep1, CraftingStep2, CraftingStep3, CraftingStep4, OnlineStep1, OnlineStep2, EquipStep4, PremiumChestTutorialStep1,
    PremiumChestTutorialStep2, PremiumChestTutorialStep3, PremiumChestTutorialStep4, OpenMapTutorialStep1)
REFLECT_ENUM(UI::Tutorials::TutorialType, None, LevelUp, Equip, Crafting, Online, PremiumChest)
