/*
 * Declares a condition on a character's stat that is told of changes instead of polling for them.
 */
#pragma once
#include "engine/object/Ref.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/Condition.h"

namespace Character {
class Character;
enum class CharacterStat;
}

namespace World::ConditionalEvents {

// What a character's number is like: he lives, has enough gold...
class CharacterStatCondition : public Condition {
public:
    CharacterStatCondition();
    // For conditions made in code; the default constructor leaves the fields to reflection.
    CharacterStatCondition(
        Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat, ::Util::ValueComparison comparison, float condition)
        : _character(character), _characterStat(stat), _condition(condition), _comparison(comparison) {}

    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    // Needs a character, as does Setup; just CleanUp does without.
    bool IsConditionMetInternal() override;

private:
    // Lets through news of the chosen stat alone.
    void OnCharacterStatChanged(::Character::CharacterStat stat);

    Engine::Ref<::Character::Character> _character;
    ::Character::CharacterStat _characterStat;
    float _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

}
