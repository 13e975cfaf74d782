#pragma once
#include "engine/object/Component.h"
#include "game/character/Character.h"

namespace UI {

// How far the player is on his way to the next level.
class XpBar : public Engine::Component {
public:
    void SetCharacter(Engine::Ref<::Character::Character> character) { _character = character; }

private:
    Engine::Ref<::Character::Character> _character;

    REFLECTED
};

}
