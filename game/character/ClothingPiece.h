/*
 * Numbers the separate pieces that make up a puppet's dress and looks, counting up without gaps
 * from None at 0 to HeadSmoke at 37. The enumerators are listed again by name in Enumerations.cpp,
 * so the two lists have to change together.
 */
#pragma once

namespace Character {

// A piece of clothing or appearance that a puppet wears.
enum class ClothingPiece {
    None = 0,
    Head,
    Torso,
    ArmLeft,
    ArmRight,
    GloveLeft,
    GloveRight,
    FingersLeft,
    FingersRight,
    LegLeft,
    LegRight,
    BootLeft,
    BootRight,
    HandHeldLeft,
    HandHeldRight,
    Skirt,
    WaistDetails,
    SheathedLeft,
    SheathedRight,
    Cape,
    CapeLong,
    WingsLeft,
    WingsRight,
    Hair,
    Beard,
    FaceTattoo,
    Talisman,
    TorsoGlow,
    HeadGlow,
    ArmLeftGlow,
    ArmRightGlow,
    HandLeftGlow,
    HandRightGlow,
    FeetLeftGlow,
    FeetRightGlow,
    SkirtGlow,
    TorsoSmoke,
    HeadSmoke,
};

}
