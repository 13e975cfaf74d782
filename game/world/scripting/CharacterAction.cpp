/*
 * Hands a character to an action that names none, and leaves other actions to their plain Invoke.
 */
#include "game/world/scripting/CharacterAction.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"

REFLECT(World::Actions::CharacterAction, World::Actions::CustomAction)
    FIELD(value)
END

namespace World::Actions {

void CharacterAction::Invoke(Who character) {
    // The lambda keeps its own copy of the reference, so it doesn't depend on this call's
    // argument.
    Schedule({this, [this, character] { InvokeInternal(character); }}, false);
}

void InvokeFor(CustomAction& action, CharacterAction::Who character) {
    auto* characterAction = dynamic_cast<CharacterAction*>(&action);
    if (characterAction && !characterAction->Value()) characterAction->Invoke(character);
    else action.Invoke();
}

}
