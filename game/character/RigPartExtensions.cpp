/*
 * Translates between pieces of clothing and the parts of a rig they are drawn on. One constant
 * table serves both directions, and each lookup scans it from the top. The way from piece to part
 * uses every row, while the way back only uses rows marked as clothing, so the two aren't exact
 * inverses. Whether a part is skin is decided without the table, by its position in the enum.
 */
#include "game/character/RigPartExtensions.h"

#include "game/character/ClothingPiece.h"
#include "game/character/RigPart.h"

namespace Character {

namespace {

// One pairing of piece and part. The flag matters only for the way from part to piece.
struct Row {
    ClothingPiece Piece;
    RigPart Part;
    bool IsClothing;  // taken off with the clothes
};
// No piece and no part occurs twice, so the order of rows doesn't affect the result. A new piece
// needs a row here, or both lookups answer None for it.
constexpr Row Rows[] = {
    // clang-format off
    {ClothingPiece::Head, RigPart::ClothingHead, true},
    {ClothingPiece::Torso, RigPart::ClothingTorso, true},
    {ClothingPiece::ArmLeft, RigPart::ClothingArmLeft, true},
    {ClothingPiece::ArmRight, RigPart::ClothingArmRight, true},
    {ClothingPiece::GloveLeft, RigPart::ClothingHandLeft, true},
    {ClothingPiece::GloveRight, RigPart::ClothingHandRight, true},
    {ClothingPiece::FingersLeft, RigPart::ClothingFingersLeft, true},
    {ClothingPiece::FingersRight, RigPart::ClothingFingersRight, true},
    {ClothingPiece::LegLeft, RigPart::ClothingLegLeft, true},
    {ClothingPiece::LegRight, RigPart::ClothingLegRight, true},
    {ClothingPiece::BootLeft, RigPart::ClothingFeetLeft, true},
    {ClothingPiece::BootRight, RigPart::ClothingFeetRight, true},
    {ClothingPiece::HandHeldLeft, RigPart::ClothingHandHeldLeft, true},
    {ClothingPiece::HandHeldRight, RigPart::ClothingHandHeldRight, true},
    {ClothingPiece::Skirt, RigPart::ClothingSkirt, true},
    {ClothingPiece::WaistDetails, RigPart::ClothingWaistDetails, false},
    {ClothingPiece::SheathedLeft, RigPart::ClothingSheathedLeft, true},
    {ClothingPiece::SheathedRight, RigPart::ClothingSheathedRight, true},
    {ClothingPiece::Cape, RigPart::ClothingCape, true},
    {ClothingPiece::CapeLong, RigPart::ClothingCapeLong, true},
    {ClothingPiece::WingsLeft, RigPart::ClothingWingLeft, true},
    {ClothingPiece::WingsRight, RigPart::ClothingWingRight, true},
    {ClothingPiece::Hair, RigPart::CustomHair, false},
    {ClothingPiece::Beard, RigPart::CustomBeard, false},
    {ClothingPiece::FaceTattoo, RigPart::CustomFaceTattoo, true},
    {ClothingPiece::Talisman, RigPart::ClothingTalisman, true},
    {ClothingPiece::TorsoGlow, RigPart::ClothingTorsoGlow, false},
    {ClothingPiece::HeadGlow, RigPart::ClothingHeadGlow, false},
    {ClothingPiece::ArmLeftGlow, RigPart::ClothingArmLeftGlow, false},
    {ClothingPiece::ArmRightGlow, RigPart::ClothingArmRightGlow, false},
    {ClothingPiece::HandLeftGlow, RigPart::ClothingHandLeftGlow, false},
    {ClothingPiece::HandRightGlow, RigPart::ClothingHandRightGlow, false},
    {ClothingPiece::FeetLeftGlow, RigPart::ClothingFeetLeftGlow, false},
    {ClothingPiece::FeetRightGlow, RigPart::ClothingFeetRightGlow, false},
    {ClothingPiece::SkirtGlow, RigPart::ClothingSkirtGlow, false},
    {ClothingPiece::TorsoSmoke, RigPart::ClothingTorsoSmoke, false},
    {ClothingPiece::HeadSmoke, RigPart::ClothingHeadSmoke, false},
    // clang-format on
};

}

// Ignores IsClothing, so hair, beard, glow and smoke find their parts too.
RigPart ClothingPieceExtensions::ToRigPart(ClothingPiece clothingPiece) {
    for (const Row& row : Rows)
        if (row.Piece == clothingPiece) return row.Part;
    return RigPart::None;
}

// Both ends are included. None is 0 and lies before SkinHead, so it isn't skin.
bool RigPartExtensions::IsSkin(RigPart rigPart) { return rigPart >= RigPart::SkinHead && rigPart <= RigPart::SkinLegRight; }

// Rows that aren't clothing are passed over: WaistDetails leads to ClothingWaistDetails, but
// ClothingWaistDetails leads back to None. Skin and features such as CustomEyes have no row and
// give None as well.
ClothingPiece RigPartExtensions::ToClothingPiece(RigPart rigPart) {
    for (const Row& row : Rows)
        if (row.Part == rigPart && row.IsClothing) return row.Piece;
    return ClothingPiece::None;
}

}
