#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/scene/AssetStore.h"
#include "game/character/ClothingPiece.h"
#include "game/character/Gender.h"
#include "game/character/RigPart.h"
#include "game/items/TypeTables.h"

#include <utility>
#include <vector>

namespace Battles {
enum class AttackAnimation;
}
namespace Engine {
class SoundEvent;
}

namespace Character {

// A picture for one gender, or for both.
struct GenderedAssetReferenceData {
    Gender gender = Gender::Both;
    Engine::AssetReference asset;
};

// Clothing art of one gender for the front and the back of a puppet. Either may be missing.
struct GenderedFrontBackAssetReferenceData {
    Gender gender = Gender::Both;
    Engine::AssetReference front, back;
};

struct ClothingPieceAssetReferenceData {
    ClothingPiece clothingPiece = ClothingPiece::None;
    std::vector<GenderedFrontBackAssetReferenceData> assets;
};

}

// A puppet part that an item hides while it is worn.
struct GenderedRigPart {
    ::Character::Gender gender = ::Character::Gender::Both;
    ::Character::RigPart rigPart = ::Character::RigPart::None;
};

// What an item is and how it looks: its kind, icons, clothing art, weight. Several items may share one look, and are then
// recognised by it.
class ItemVisuals : public Engine::AssetObject {
public:
    AppearanceType appearanceType = AppearanceType::None;
    EquipmentType equipmentType = EquipmentType::None;
    HandHeldType handHeldType = HandHeldType::None;
    ::Battles::AttackAnimation overrideAttackAnimation{};
    ConsumableType consumableType = ConsumableType::None;
    bool ShouldFlyInBattle() const { return _shouldFlyInBattle; }
    Engine::Asset<Engine::SoundEvent> overrideEquipSound, overrideUnequipSound;  // none: the usual ones
    std::vector<::Character::GenderedAssetReferenceData> icon;
    // Whose pictures it takes, see content/characters/README.md; left out, they are called like its icon.
    std::string clothes;
    std::vector<::Character::ClothingPieceAssetReferenceData> clothingPieces;  // left out: what is found by that name
    std::vector<GenderedRigPart> frontRigPartsToHide, backRigPartsToHide;
    float mass = 0;  // 0: the usual one of its kind

    // The first icon for this gender or both; a placeholder when there is none.
    const ::Character::GenderedAssetReferenceData& GetIconForGender(::Character::Gender gender) const;
    // Whether there is clothing art for this gender, or, unless exclusive, for both.
    bool HasClothesForGender(::Character::Gender gender, bool exclusiveCheck) const;
    bool HasClothingPiece(::Character::ClothingPiece clothingPiece, ::Character::Gender gender, bool exclusiveCheck) const;
    // Front and back art. Of several that fit the last one wins, for each side separately.
    std::pair<Engine::AssetReference, Engine::AssetReference> GetFrontAndBackAssetReferencesForClothingPiece(
        ::Character::ClothingPiece clothingPiece, ::Character::Gender gender) const;
    float GetMass() const;

private:
    void FindClothes();

    bool _shouldFlyInBattle = false;

    REFLECTED
};
