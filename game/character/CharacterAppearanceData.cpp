/*
 * Tells reflection which fields of an appearance belong to its records, and copies, searches and
 * preloads appearances. The whole record of the asset object also lists worn equipment, hand-held
 * visuals and disabled rig parts, which the plain one leaves out. Those lists are held by shared
 * pointers that may be null, so the methods here test them before use.
 */
#include "game/character/CharacterAppearanceData.h"

#include "engine/object/Reflect.h"
#include "game/character/RigPart.h"
#include "game/items/AppearanceType.h"
#include "game/items/ItemVisuals.h"
#include "game/util/AddressableResourceLocationCache.h"

// What belongs to the moment, such as the worn equipment, is not part of the stored record.
REFLECT(Character::CharacterAppearanceData)
    FIELD(_gender)
    FIELD(_skinColor)
    FIELD(_height)
    FIELD(_frontHair)
    FIELD(_backHair)
    FIELD(_frontBeard)
    FIELD(_backBeard)
    FIELD(_frontFace)
    FIELD(_frontFaceTattoo)
    FIELD(_backFaceTattoo)
    FIELD(_frontScar)
    FIELD(_frontEyes)
    FIELD(_frontNose)
    FIELD(_frontMouth)
    FIELD(_hairColor)
    FIELD(_beardColor)
    FIELD(_irisColor)
    FIELD(_tattooColor)
END
REFLECT(Character::CharacterAppearanceDataObject::WholeRecord)
    FIELD(_guid)
    FIELD(_gender)
    FIELD(_skinColor)
    FIELD(_height)
    FIELD(_equipmentItemVisuals)
    FIELD(_leftHandHeldItemVisuals)
    FIELD(_rightHandHeldItemVisuals)
    FIELD(_disabledFrontRigParts)
    FIELD(_disabledBackRigParts)
    FIELD(_frontHair)
    FIELD(_backHair)
    FIELD(_frontBeard)
    FIELD(_backBeard)
    FIELD(_frontFace)
    FIELD(_frontFaceTattoo)
    FIELD(_backFaceTattoo)
    FIELD(_frontScar)
    FIELD(_frontEyes)
    FIELD(_frontNose)
    FIELD(_frontMouth)
    FIELD(_frontWaistDetails)
    FIELD(_hairColor)
    FIELD(_beardColor)
    FIELD(_irisColor)
    FIELD(_tattooColor)
    FIELD(_startLookDirection)
END
REFLECT(Character::CharacterAppearanceDataObject, Engine::AssetObject)
    FIELD(_characterAppearanceData)
END

namespace Character {

// Gives a new vector with the same elements, or null when there is no list or the data isn't
// wanted. An empty list that is kept stays an empty list.
template <class T>
static CharacterAppearanceData::List<T> Copy(const CharacterAppearanceData::List<T>& list, bool keepData) {
    return list && keepData ? std::make_shared<std::vector<T>>(*list) : nullptr;
}

CharacterAppearanceData CharacterAppearanceData::DeepCopy(bool keepData) const {
    // The plain copy still shares its three lists with the original, so each is replaced below;
    // otherwise a change to one appearance would show in the other. Without keepData the lists
    // become null, but the hand-held visuals stay, as they are not among the three.
    CharacterAppearanceData copy = *this;
    copy._equipmentItemVisuals = Copy(_equipmentItemVisuals, keepData);
    copy._disabledFrontRigParts = Copy(_disabledFrontRigParts, keepData);
    copy._disabledBackRigParts = Copy(_disabledBackRigParts, keepData);
    return copy;
}

// The first match in list order wins if two worn items have the same type. Empty entries are
// skipped, and the answer is empty when nothing fits.
Engine::Asset<ItemVisuals> CharacterAppearanceData::GetItemVisualsForAppearanceType(AppearanceType appearanceType) const {
    if (_equipmentItemVisuals)
        for (const auto& worn : *_equipmentItemVisuals)
            if (worn && worn->appearanceType == appearanceType) return worn;
    return {};
}

void CharacterAppearanceData::PreloadResourceLocations() const {
    using ::Util::AddressableResourceLocationCache;
    // Takes empty visuals too, so the callers below can pass list entries and hands without
    // testing them.
    const auto findClothes = [](const Engine::Asset<ItemVisuals>& visuals) {
        if (!visuals) return;
        for (const auto& piece : visuals->clothingPieces)
            for (const auto& art : piece.assets) {
                // The result is dropped: the call is made for the cache alone. Front and back are
                // both asked for, since each has its own art.
                AddressableResourceLocationCache::GetLocation(art.front);
                AddressableResourceLocationCache::GetLocation(art.back);
            }
    };
    if (_equipmentItemVisuals)
        for (const auto& worn : *_equipmentItemVisuals) findClothes(worn);
    findClothes(_leftHandHeldItemVisuals);
    findClothes(_rightHandHeldItemVisuals);
    // These parts are optional, so each is tested before it is dereferenced; a character without a
    // beard simply adds no lookup for it.
    for (const auto& reference :
        {_frontHair, _backHair, _frontBeard, _backBeard, _frontFace, _frontScar, _frontEyes, _frontNose, _frontMouth, _frontWaistDetails})
        if (reference) AddressableResourceLocationCache::GetLocation(*reference);
}

}
