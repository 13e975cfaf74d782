#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/Condition.h"

#include <string>

namespace Character {
class Character;
}
namespace Engine {
class Animator;
}

namespace World::ConditionalEvents {

// What a character's figure does. Movements tell nobody of themselves, so these look every frame while somebody waits for them. Whoever
// can't be seen has no figure.
class AnimatorCondition : public Condition {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    Engine::Ref<Engine::Animator> Animator() const;  // or none

private:
    Engine::Routine Watch();

    Engine::Ref<::Character::Character> _character;
    Engine::RoutineHandle _routine;

    REFLECTED
};

class CharacterAnimatorStateCondition : public AnimatorCondition {
protected:
    bool IsConditionMetInternal() override;

private:
    std::string _stateName;
    bool _condition = false;

    REFLECTED
};

class CharacterBoolAnimatorParameterCondition : public AnimatorCondition {
protected:
    bool IsConditionMetInternal() override;

private:
    std::string _parameterName;
    bool _condition = false;

    REFLECTED
};

class CharacterFloatAnimatorParameterCondition : public AnimatorCondition {
protected:
    bool IsConditionMetInternal() override;

private:
    std::string _parameterName;
    ::Util::ValueComparison _comparison{};
    float _condition = 0;

    REFLECTED
};

}
