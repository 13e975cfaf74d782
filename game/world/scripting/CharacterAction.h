#pragma once
#include "engine/object/Ref.h"
#include "game/world/scripting/CustomAction.h"

namespace Character {
class Character;
}

namespace World::Actions {

// Something that a character does, or that is done to him: the one whom designers set, or the one for whom it is invoked.
class CharacterAction : public CustomAction {
public:
    using Who = Engine::Ref<::Character::Character>;

    using CustomAction::Invoke;
    void Invoke(Who character);
    const Who& Value() const { return value; }

protected:
    void InvokeInternal() final { InvokeInternal(value); }
    virtual void InvokeInternal(Who character) = 0;

private:
    Who value;

    REFLECTED
};

// How somebody who stands for a character runs an action: it is meant for him unless it names another.
void InvokeFor(CustomAction& action, CharacterAction::Who character);

}
