/*
 * Answers for a group by asking its children, for a constant from its field, and for a random
 * condition by a roll. Setup hands the holder's callback down through the group, so a change in a
 * child reaches the holder without passing the group. CleanUp has to go the same way for every
 * child that was set up.
 */
#include "game/world/scripting/LogicConditions.h"

#include "engine/object/Reflect.h"
#include "game/core/HelperMethods.h"
#include "game/core/RandomStateScope.h"
#include "game/dungeons/DungeonManager.h"

#include <algorithm>

REFLECT(World::ConditionalEvents::ConditionGroup, World::ConditionalEvents::Condition)
    FIELD(_conditions)
END
REFLECT(World::ConditionalEvents::AndCondition, World::ConditionalEvents::ConditionGroup)
END
REFLECT(World::ConditionalEvents::OrCondition, World::ConditionalEvents::ConditionGroup)
END
REFLECT(World::ConditionalEvents::ConstantCondition, World::ConditionalEvents::Condition)
    FIELD(_conditionMet)
END
REFLECT(World::ConditionalEvents::DebugCondition, World::ConditionalEvents::ConstantCondition)
END
REFLECT(World::ConditionalEvents::RandomCondition, World::ConditionalEvents::Condition)
    FIELD(_percentChance)
    FIELD(_useDungeonSeed)
    FIELD(_dungeonSeedOffset)
END

namespace World::ConditionalEvents {

void ConditionGroup::Setup(Engine::Callback<void()> reevaluate) {
    Condition::Setup(reevaluate);
    for (const auto& condition : _conditions) condition->Setup(reevaluate);
}

void ConditionGroup::CleanUp() {
    for (const auto& condition : _conditions) condition->CleanUp();
    Condition::CleanUp();
}

// With children that answer true and false, this is true for either value of `met`: the "or" holds
// and the "and" fails.
bool ConditionGroup::HasChildThatIs(bool met) const {
    return std::ranges::any_of(_conditions, [met](const auto& condition) { return condition->IsConditionMet() == met; });
}

void ConstantCondition::OnValueChanged() { Reevaluate(); }

void RandomCondition::GenerateNewSeedOffset() { _dungeonSeedOffset = static_cast<int>(Engine::DateTime::Now().Ticks()); }

bool RandomCondition::IsConditionMetInternal() {
    const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
    // Without the seed, or where there is no dungeon manager, each question rolls anew.
    if (!_useDungeonSeed || !dungeons) return ::Util::HelperMethods::RollChance(_percentChance);
    ::Util::RandomStateScope scope(dungeons->GetSeedForDepth(dungeons->CurrentDungeonDepth(), _dungeonSeedOffset));
    // The scope must still be alive here, as the roll draws from the state that it has set.
    return ::Util::HelperMethods::RollChance(_percentChance);
}

}
