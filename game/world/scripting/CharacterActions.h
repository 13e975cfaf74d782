/*
 * Declares the actions that designers can apply to a character. Each one holds its settings as
 * reflected fields and does its work in InvokeInternal, while the choice of the character and the
 * scheduling come from the base classes. The settings are read when the action runs, not when it
 * is invoked.
 */
#pragma once
#include "engine/object/Shared.h"
#include "game/world/scripting/CharacterAction.h"

#include <string>

namespace Character {
enum class LookDirection;
}
namespace Character::StateMachine {
class State;
}

namespace World::Actions {

// He moves so, if he can be seen.
class PlayCharacterAnimation : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    std::string animationStateName;

    REFLECTED
};

class SetCharacterAnimatorBool : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    std::string animatorBoolName;
    bool animatorBoolValue = false;

    REFLECTED
};

class SetCharacterAnimatorTrigger : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    std::string animatorTriggerName;

    REFLECTED
};

// The names are repeated in REFLECT_ENUM in the source file, and its switch has a case for each; a
// new kind needs both.
enum class AnimatorParameterType { Trigger = 0, Integer, Float, Bool };

// One action for all four kinds of parameter.
class SetCharacterAnimatorParameterAction : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    // Decides which of the values below counts: with Integer, intValue is used and the others are
    // ignored.
    AnimatorParameterType parameterType{};
    std::string parameterName;
    int intValue = 0;
    float floatValue = 0;
    // resetTrigger matters for Trigger alone, which takes no other value.
    bool boolValue = false, resetTrigger = false;

    REFLECTED
};

class SetCharacterLookDirectionAction : public CharacterAction {
public:
    SetCharacterLookDirectionAction();

protected:
    void InvokeInternal(Who character) override;

private:
    ::Character::LookDirection lookDirection;

    REFLECTED
};

// What he does from now on. The designer's state serves any number of characters: each gets a copy.
class SetCharacterStateAction : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    // Serves as a pattern and must be set, as it is used without a check.
    Engine::Shared<::Character::StateMachine::State> state;

    REFLECTED
};

class SheatheWeaponAction : public CharacterAction {
protected:
    void InvokeInternal(Who character) override;

private:
    // False, the default, draws the weapons.
    bool _sheathe = false;

    REFLECTED
};

// The player fights him.
class FightAction : public CharacterAction {
protected:
    // Announces the battle ahead of the fight itself.
    void OnScheduledToInvoke() override;
    void InvokeInternal(Who character) override;
};

}
