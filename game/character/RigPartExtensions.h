#pragma once

namespace Character {

enum class ClothingPiece;
enum class RigPart;

namespace ClothingPieceExtensions {
// Where on a rig it is drawn; None for what is no piece.
RigPart ToRigPart(ClothingPiece clothingPiece);
}

namespace RigPartExtensions {
bool IsSkin(RigPart rigPart);
// None for what isn't clothing, and for whatever glows or smokes.
ClothingPiece ToClothingPiece(RigPart rigPart);
}

}
