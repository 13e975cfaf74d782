#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "engine/scene/AssetStore.h"
#include "game/character/Gender.h"

#include <optional>
#include <string>
#include <vector>

class ItemVisuals;
enum class AppearanceType;

namespace Character {

enum class RigPart;

// What a humanoid looks like. A copy shares the lists that it holds.
struct CharacterAppearanceData {
    using Reference = std::optional<Engine::AssetReference>;
    template <class T>
    using List = Engine::Shared<std::vector<T>>;

    // Of whoever chose none.
    static constexpr Engine::Color UsualTattooColor{29 / 255.0f, 29 / 255.0f, 29 / 255.0f, 1};

    std::string _guid;
    Gender _gender = Gender::Male;
    Engine::Color _skinColor = Engine::Color::Clear;
    float _height = 0;  // in centimetres
    List<Engine::Asset<ItemVisuals>> _equipmentItemVisuals;
    Engine::Asset<ItemVisuals> _leftHandHeldItemVisuals, _rightHandHeldItemVisuals;
    List<RigPart> _disabledFrontRigParts, _disabledBackRigParts;
    Reference _frontHair, _backHair, _frontBeard, _backBeard, _frontFace, _frontFaceTattoo, _backFaceTattoo, _frontScar, _frontEyes,
        _frontNose, _frontMouth, _frontWaistDetails;
    Engine::Color _hairColor = Engine::Color::Clear, _beardColor = Engine::Color::Clear, _irisColor = Engine::Color::Clear,
                  _tattooColor = Engine::Color::Clear;
    Engine::Vector3 _startLookDirection;

    // With lists of its own, or without any.
    CharacterAppearanceData DeepCopy(bool keepData) const;
    // What he wears in place of his own hair, beard or tattoo; none without such a thing.
    Engine::Asset<ItemVisuals> GetItemVisualsForAppearanceType(AppearanceType appearanceType) const;
    bool SharesListReference(const CharacterAppearanceData& other) const { return _equipmentItemVisuals == other._equipmentItemVisuals; }
    // Finds out where all its art lies, before somebody needs it.
    void PreloadResourceLocations() const;
};

// A look that designers keep, `characters/people.yaml`. Other than in saves, it says all of a record.
class CharacterAppearanceDataObject : public Engine::AssetObject {
public:
    struct WholeRecord : CharacterAppearanceData {
        WholeRecord() { _startLookDirection = {1, -1, 0}; }  // whoever says nothing shows his face
    };
    WholeRecord _characterAppearanceData;
    const std::string& GetId() const { return _characterAppearanceData._guid; }
};

}
