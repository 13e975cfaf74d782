#include "game/character/CharacterAppearanceData.h"

#include "engine/object/Reflect.h"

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
