/*
 * Compares one number of a character with a fixed value. Setup listens for changes of that stat
 * and passes them on as a request to ask again; CleanUp takes the listener away.
 */
#include "game/world/scripting/CharacterStatCondition.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"

REFLECT(World::ConditionalEvents::CharacterStatCondition, World::ConditionalEvents::Condition)
    FIELD(_character)
    FIELD(_characterStat)
    FIELD(_condition)
    FIELD(_comparison)
END

namespace World::ConditionalEvents {

CharacterStatCondition::CharacterStatCondition() : _characterStat{} {}

void CharacterStatCondition::Setup(Engine::Callback<void()> reevaluate) {
    Condition::Setup(std::move(reevaluate));
    // CleanUp builds the same binding and stat again to find this listener, so the two calls have
    // to match.
    _character->AddListenerOnCharacterStatChanged(_characterStat, Engine::Bind<&CharacterStatCondition::OnCharacterStatChanged>(this));
}

void CharacterStatCondition::CleanUp() {
    // The character may be gone by now, and his listeners with him.
    if (_character)
        _character->RemoveListenerOnCharacterStatChanged(
            _characterStat, Engine::Bind<&CharacterStatCondition::OnCharacterStatChanged>(this));
    Condition::CleanUp();
}

bool CharacterStatCondition::IsConditionMetInternal() {
    // The character's number stands on the left: a stat of 30 and a _condition of 50 are compared
    // as 30 against 50.
    return ::Util::ValueComparisonExtensions::Evaluate(_comparison, _character->GetCharacterStat(_characterStat), _condition);
}

void CharacterStatCondition::OnCharacterStatChanged(::Character::CharacterStat stat) {
    if (stat == _characterStat) Reevaluate();
}

}
