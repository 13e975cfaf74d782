/*
 * Checks Yarn conditions that are read from scene text and not built in code. The fixture starts a
 * world with one holder of four conditions and keeps its handles to them; Answers turns them into
 * a row of digits in scene order. The test writes variables through the SaveManager and compares
 * this row, along with the number of calls the conditions make between Setup and CleanUp.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/core/save/SaveManager.h"
#include "game/world/scripting/YarnConditions.h"
#include "tests/game/WorldTest.h"

using World::ConditionalEvents::Condition;

// Holds conditions as designers write them.
class ConditionHolder : public Engine::Component {
public:
    std::vector<Engine::Shared<Condition>> Conditions;
    REFLECTED
};
REFLECT(ConditionHolder, Engine::Component)
    FIELD(Conditions)
END

class YarnConditionTests : public WorldTest {
protected:
    YarnConditionTests() {
        StartWorld(1, R"(
  Holder:
    ConditionHolder:
      Conditions:
        - {type: YarnBoolCondition, _variableName: $isOpen, _condition: true}
        - {type: YarnBoolCondition, _variableName: $isOpen, _condition: false, _allowDefaultValue: true}
        - {type: YarnFloatCondition, _variableName: $age, _condition: 2, _comparison: GreaterThanOrEqual}
        - {type: YarnStringCondition, _variableName: $name, _condition: "", _invertCondition: true}
)");
        Frames(1);
        Conditions = Engine::FindFirst<ConditionHolder>()->Conditions;
    }
    std::string Answers() {
        std::string answers;
        for (const auto& condition : Conditions) answers += condition->IsConditionMet() ? '1' : '0';
        return answers;
    }
    std::vector<Engine::Shared<Condition>> Conditions;
};

TEST_F(YarnConditionTests, TheyFollowTheVariables) {
    const auto save = Core::SaveManager::Instance;
    // The second is met because it allows the default value, the fourth because it is inverted.
    EXPECT_EQ(Answers(), "0101") << "nothing is written yet";
    const auto owner = Engine::MakeShared<Engine::SharedObject>();
    int calls = 0;
    // All four share one counter, so it tells how many conditions heard a write: $isOpen is named
    // by two of them and counts twice.
    for (const auto& condition : Conditions) condition->Setup({owner, [&] { ++calls; }});
    save->SetValue("$isOpen", true);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(Answers(), "1001");
    save->SetValue("$isOpen", true);
    EXPECT_EQ(calls, 4) << "also without a change";
    save->SetValue("$age", 2.0f);
    save->SetValue("$name", "");
    save->SetValue("$other", 1.0f);
    // $age and $name have one condition each, $other has none: 4 + 1 + 1 = 6.
    EXPECT_EQ(calls, 6);
    EXPECT_EQ(Answers(), "1010");
    for (const auto& condition : Conditions) condition->CleanUp();
    save->SetValue("$isOpen", false);
    EXPECT_EQ(calls, 6);
    // CleanUp ends the calls only; the answers still come from the save.
    EXPECT_EQ(Answers(), "0110");
}
