#pragma once
#include "game/core/signals/WorldSignals.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/SignalCondition.h"

namespace World::Dungeons {
enum class DungeonRoomType;
}

namespace World::ConditionalEvents {

// The player is in a dungeon room.
class IsInDungeonCondition : public SignalCondition<::Core::Signals::OnDungeonEntered> {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;
};

// How deep the run is; -1 without one.
class DungeonDepthCondition : public SignalCondition<::Core::Signals::OnDungeonDepthChanged> {
protected:
    bool IsConditionMetInternal() override;

private:
    int _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// How often he went down there.
class DungeonEntriesCondition : public SignalCondition<::Core::Signals::OnDungeonEntered> {
protected:
    bool IsConditionMetInternal() override;

private:
    int _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// How much of something he has bought for all runs.
class DungeonPermanentUpgradeCondition : public SignalCondition<::Core::Signals::OnDungeonPermanentUpgradeLevelChanged> {
public:
    DungeonPermanentUpgradeCondition();

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(::World::Dungeons::DungeonPermanentUpgrade upgrade) override { return upgrade == _permanentUpgrade; }

private:
    ::World::Dungeons::DungeonPermanentUpgrade _permanentUpgrade;
    int _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// How much of the room is cleared: 1 is all of it.
class DungeonRoomProgressionCondition : public SignalCondition<::Core::Signals::OnDungeonRoomProgression> {
protected:
    bool IsConditionMetInternal() override;

private:
    bool _compareToRequiredKills = false;  // else to all enemies
    float _conditionPercentage = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// The kind of room.
class DungeonRoomTypeCondition : public SignalCondition<::Core::Signals::OnDungeonDepthChanged> {
public:
    DungeonRoomTypeCondition();

protected:
    bool IsConditionMetInternal() override;

private:
    ::World::Dungeons::DungeonRoomType _roomType;

    REFLECTED
};

}
