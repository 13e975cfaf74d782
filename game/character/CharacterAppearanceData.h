#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "engine/scene/AssetStore.h"
#include "game/character/Gender.h"

#include <optional>
#include <string>
#include <vector>

class ItemVisuals;

namespace Character {

enum class RigPart;

// What a humanoid looks like. A copy shares the lists that it holds.
struct CharacterAppearanceData {
    using Reference = std::optional<Engine::AssetReference>;
    template <class T>
    using List = Engine::Shared<std::vector<T>>;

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
};

}
