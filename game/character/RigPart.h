/*
 * Names the drawable parts of a rig, from bare skin through clothing and facial features to glow
 * and smoke effects.
 */
#pragma once

namespace Character {

// A part of a puppet's rig that can be drawn, tinted and hidden by itself.
enum class RigPart {
    // The skin parts must stay together, with SkinHead first and SkinLegRight last:
    // RigPartExtensions::IsSkin() tests for that range, so a part inserted between them counts as
    // skin.
    None = 0, SkinHead, SkinNeck, SkinTorso, SkinArmLeft, SkinArmRight, SkinFingersLeft, SkinFingersRight,
    SkinLegLeft, SkinLegRight, ClothingHead, ClothingTorso, ClothingWaistDetails, ClothingArmLeft, ClothingArmRight,
    ClothingHandLeft, ClothingHandRight, ClothingFingersLeft, ClothingFingersRight, ClothingLegLeft, ClothingLegRight,
    ClothingSkirt, ClothingFeetLeft, ClothingFeetRight, ClothingHandHeldLeft, ClothingHandHeldRight, CustomHair,
    CustomBeard, CustomFace, CustomEyes, CustomNose, CustomMouth, CustomScar, ClothingSheathedLeft,
    ClothingSheathedRight, ClothingCape, ClothingCapeLong, ClothingWingLeft, ClothingWingRight, CustomFaceTattoo,
    ClothingTalisman, ClothingTorsoGlow, ClothingHeadGlow, ClothingArmLeftGlow, ClothingArmRightGlow,
    ClothingHandLeftGlow, ClothingHandRightGlow, ClothingFeetLeftGlow, ClothingFeetRightGlow, ClothingSkirtGlow,
    ClothingTorsoSmoke, ClothingHeadSmoke,
};

}
