#pragma once
#include "game/world/scripting/Condition.h"

#include <vector>

namespace World::ConditionalEvents {

// Several conditions as one. A change in any of them reaches the holder directly.
class ConditionGroup : public Condition {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    // The first child that answers so decides, and those behind it aren't asked.
    bool HasChildThatIs(bool met) const;

private:
    std::vector<Engine::Shared<Condition>> _conditions;

    REFLECTED
};

// All of them; without any it is met.
class AndCondition : public ConditionGroup {
protected:
    bool IsConditionMetInternal() override { return !HasChildThatIs(false); }
};

// At least one of them; without any it isn't met.
class OrCondition : public ConditionGroup {
protected:
    bool IsConditionMetInternal() override { return HasChildThatIs(true); }
};

// Always the same answer.
class ConstantCondition : public Condition {
public:
    // For tools that change the answer while the game runs.
    void OnValueChanged();

protected:
    bool IsConditionMetInternal() override { return _conditionMet; }

private:
    bool _conditionMet = false;

    REFLECTED
};

// Stands in for a condition while something is tried out.
class DebugCondition : public ConstantCondition {};

// Another draw at each question; with the dungeon's seed the same answer as long as the run stays on its depth.
class RandomCondition : public Condition {
public:
    RandomCondition() { GenerateNewSeedOffset(); }
    void GenerateNewSeedOffset();

protected:
    bool IsConditionMetInternal() override;

private:
    float _percentChance = 0;  // from 0 to 1
    bool _useDungeonSeed = false;
    int _dungeonSeedOffset = 0;

    REFLECTED
};

}
