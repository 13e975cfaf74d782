#pragma once
#include "game/util/ValueComparison.h"
#include "game/world/scripting/Condition.h"

#include <string>

namespace World::ConditionalEvents {

// What a dialogue variable is now. The name begins with "$".
template <class T>
class YarnCondition : public Condition {
protected:
    virtual void OnValueChanged(T) { Reevaluate(); }

    std::string _variableName;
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
