#pragma once
#include "engine/object/Component.h"
#include "game/character/CharacterStat.h"

namespace Character {
class Character;
}
namespace Engine {
class Image;
class UiText;
}

namespace Battles::UI {

// Shows one value of a character: health of its maximum, gold.
class CharacterBar : public Engine::Component {
public:
    void SetCharacter(Engine::Ref<::Character::Character> character);

protected:
    void OnDestroyed() override;

private:
    void Show(::Character::CharacterStat stat);
    void Listen(bool isOn);

    Engine::Ref<Engine::Image> _fill;
    Engine::Ref<Engine::UiText> _text;
    ::Character::CharacterStat _valueStat{}, _maximumStat{};
    bool _hasMaximum = true;
    Engine::Ref<::Character::Character> _character;

    REFLECTED
};

}
