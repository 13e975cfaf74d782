#pragma once
#include "engine/dialogue/DialogueNames.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/Condition.h"

#include <string>
#include <type_traits>

namespace World::ConditionalEvents {

// What a dialogue variable is now. The name begins with "$".
template <class T>
class YarnCondition : public Condition {
protected:
    virtual void OnValueChanged(T) { Reevaluate(); }

    // Named as talks declare it, with a value of this kind.
    std::conditional_t<std::is_same_v<T, bool>, Engine::BoolVariableName,
        std::conditional_t<std::is_same_v<T, float>, Engine::NumberVariableName, Engine::TextVariableName>>
        _variableName;
    T _condition{};

    REFLECTED
};

class YarnBoolCondition : public YarnCondition<bool> {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    bool _allowDefaultValue = false, _defaultValue = false;  // counts while nothing has written the variable

    REFLECTED
};

class YarnFloatCondition : public YarnCondition<float> {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

class YarnStringCondition : public YarnCondition<std::string> {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

    REFLECTED
};

}
