/*
 * Answers questions about the dungeon for conditional events: whether the player is in it, how
 * deep, how often, with which upgrades, and how far or in what kind of room. Each condition
 * derives from SignalCondition with the signal that concerns it and works out its answer in
 * IsConditionMetInternal. Those with numbers pass the current value and the wanted one to
 * Evaluate. Where a manager or a record may be missing, a substitute value or a plain false stands
 * in.
 */
#include "game/world/scripting/DungeonConditions.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"

REFLECT(World::ConditionalEvents::IsInDungeonCondition, World::ConditionalEvents::Condition)
END
REFLECT(World::ConditionalEvents::DungeonDepthCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::DungeonEntriesCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::DungeonPermanentUpgradeCondition, World::ConditionalEvents::Condition)
    FIELD(_permanentUpgrade)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::DungeonRoomProgressionCondition, World::ConditionalEvents::Condition)
    FIELD(_compareToRequiredKills)
    FIELD(_conditionPercentage)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::DungeonRoomTypeCondition, World::ConditionalEvents::Condition)
    FIELD(_roomType)
END

namespace World::ConditionalEvents {

using ::Core::Signals::OnDungeonExited;
using ::Core::Signals::Signals;
using ::Util::ValueComparisonExtensions::Evaluate;
using ::World::Dungeons::DungeonManager;

void IsInDungeonCondition::Setup(Engine::Callback<void()> reevaluate) {
    SignalCondition::Setup(std::move(reevaluate));
    // The base class is bound to the signal for entering alone, so leaving needs a listener of its
    // own. Without it the condition would stay met after the exit.
    Signals::Get<OnDungeonExited>().AddListener(Engine::Bind<&IsInDungeonCondition::Reevaluate>(this));
}
void IsInDungeonCondition::CleanUp() {
    // Must name the same signal and method as in Setup, or the listener stays behind. The steps
    // run in reverse order of Setup.
    Signals::Get<OnDungeonExited>().RemoveListener(Engine::Bind<&IsInDungeonCondition::Reevaluate>(this));
    SignalCondition::CleanUp();
}
bool IsInDungeonCondition::IsConditionMetInternal() { return DungeonManager::IsInDungeon(); }

bool DungeonDepthCondition::IsConditionMetInternal() {
    const auto dungeons = DungeonManager::Instance;
    // The substitute -1 lies below 0, so a missing manager can't be mistaken for depth 0.
    return Evaluate(_comparison, dungeons ? dungeons->CurrentDungeonDepth() : -1, _condition);
}

bool DungeonEntriesCondition::IsConditionMetInternal() {
    const auto& record = ::Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData;
    // A save without a dungeon record counts as 0 entries.
    return Evaluate(_comparison, record ? record->TimesEntered : 0, _condition);
}

DungeonPermanentUpgradeCondition::DungeonPermanentUpgradeCondition() : _permanentUpgrade{} {}
bool DungeonPermanentUpgradeCondition::IsConditionMetInternal() {
    const auto dungeons = DungeonManager::Instance;
    // Without a manager the upgrade counts as level 0, that is, as not bought.
    return Evaluate(_comparison, dungeons ? dungeons->GetDungeonPermanentUpgradeLevel(_permanentUpgrade) : 0, _condition);
}

bool DungeonRoomProgressionCondition::IsConditionMetInternal() {
    // Must come first, since the lines below use the manager and its room without a check.
    if (!DungeonManager::IsInDungeon()) return false;
    const auto room = DungeonManager::Instance->CurrentDungeon;
    // In a safe room both are 0, and the share is no number: nothing compares to it.
    const int all = _compareToRequiredKills ? room->KillsRequiredToExit() : room->MaxEnemies();
    // Divided as floats to keep the fraction: 5 kills of 8 required give 0.625, and the same 5 of
    // 10 enemies give 0.5. The wanted value is such a share too, not a number up to 100.
    return Evaluate(_comparison, static_cast<float>(room->CurrentKills) / static_cast<float>(all), _conditionPercentage);
}

DungeonRoomTypeCondition::DungeonRoomTypeCondition() : _roomType{} {}
bool DungeonRoomTypeCondition::IsConditionMetInternal() {
    // The check on the left guards the access on the right; outside a dungeon no room type
    // matches.
    return DungeonManager::IsInDungeon() && DungeonManager::Instance->CurrentDungeon->DungeonRoomType == _roomType;
}

}
