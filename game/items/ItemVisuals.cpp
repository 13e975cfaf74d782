/*
 * Answers which icon, clothing art and weight belong to a look. The gender rule sits in Fits,
 * which the icon and clothing queries share: art for Both serves either gender unless the caller
 * asks for exclusive art. Where data is left out, the queries fall back to a placeholder icon,
 * empty references or a default mass.
 */
#include "game/items/ItemVisuals.h"

#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
#include "game/util/FloatExtensions.h"

using ::Character::ClothingPiece;
using ::Character::Gender;

REFLECT(Character::GenderedAssetReferenceData)
    FIELD(gender)
    FIELD(asset)
END
REFLECT(Character::GenderedFrontBackAssetReferenceData)
    FIELD(gender)
    FIELD(front)
    FIELD(back)
END
REFLECT(Character::ClothingPieceAssetReferenceData)
    FIELD(clothingPiece)
    FIELD(assets)
END
REFLECT(GenderedRigPart)
    FIELD(gender)
    FIELD(rigPart)
END
REFLECT(ItemVisuals, Engine::AssetObject)
    FIELD(appearanceType)
    FIELD(equipmentType)
    FIELD(handHeldType)
    FIELD(overrideAttackAnimation)
    FIELD(consumableType)
    FIELD(_shouldFlyInBattle)
    FIELD(overrideEquipSound)
    FIELD(overrideUnequipSound)
    FIELD(icon)
    FIELD(clothes)
    FIELD(clothingPieces)
    FIELD(frontRigPartsToHide)
    FIELD(backRigPartsToHide)
    FIELD(mass)
    AFTER_READING(FindClothes)
END

static bool Fits(Gender art, Gender wanted, bool exclusive = false) { return art == wanted || (!exclusive && art == Gender::Both); }

// The order of entries matters: an icon for Both listed ahead of one for Male is returned for Male
// too. The placeholder is static, so the reference to it stays valid after the call.
const ::Character::GenderedAssetReferenceData& ItemVisuals::GetIconForGender(Gender gender) const {
    for (const auto& entry : icon)
        if (Fits(entry.gender, gender)) return entry;
    static const ::Character::GenderedAssetReferenceData placeholder{Gender::Both, Engine::AssetReference("items/missing")};
    return placeholder;
}

// With art for Both alone, a query for Male is true, but false when exclusive.
bool ItemVisuals::HasClothesForGender(Gender gender, bool exclusiveCheck) const {
    for (const auto& piece : clothingPieces)
        if (HasClothingPiece(piece.clothingPiece, gender, exclusiveCheck)) return true;
    return false;
}

bool ItemVisuals::HasClothingPiece(ClothingPiece clothingPiece, Gender gender, bool exclusiveCheck) const {
    for (const auto& piece : clothingPieces)
        if (piece.clothingPiece == clothingPiece)
            for (const auto& art : piece.assets)
                if (Fits(art.gender, gender, exclusiveCheck)) return true;
    return false;
}

std::pair<Engine::AssetReference, Engine::AssetReference> ItemVisuals::GetFrontAndBackAssetReferencesForClothingPiece(
    ClothingPiece clothingPiece, Gender gender) const {
    std::pair<Engine::AssetReference, Engine::AssetReference> found;
    for (const auto& piece : clothingPieces) {
        if (piece.clothingPiece != clothingPiece) continue;
        for (const auto& art : piece.assets) {
            if (!Fits(art.gender, gender)) continue;
            // A later entry overwrites only the sides it has. If Both brings front and back and a
            // following Male entry just a front, Male gets its own front and the back of Both.
            // Entries for Both should therefore stand before the specific ones.
            if (art.front.IsValid()) found.first = art.front;
            if (art.back.IsValid()) found.second = art.back;
        }
        // Only the first entry for this clothing piece is read, even if it yields no art; the
        // references then stay empty.
        break;
    }
    return found;
}

float ItemVisuals::GetMass() const {
    // A mass of about zero or below counts as not set. Hand-held equipment then takes the default
    // of its type, and everything else weighs 1.
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(mass, 0)) return mass;
    return equipmentType == EquipmentType::HandHeld ? HandHeldTypeExtensions::GetDefaultMass(handHeldType) : 1;
}
