#pragma once
#include "engine/object/Component.h"

namespace Character {
class Character;
enum class CharacterStat;
}

namespace Battles {

// Burns beside a duellist's door for as long as he stands.
class ArenaCandle : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnStatChanged(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat);

    bool _isOpponents = false;
    Engine::Ref<Engine::Object> _flame, _wisp;  // of smoke, when it has gone out

    REFLECTED
};

}
