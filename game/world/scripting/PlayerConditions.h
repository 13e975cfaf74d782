#pragma once
#include "game/core/ContentKinds.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/SignalCondition.h"

namespace World {
enum class AreaID;
}

namespace World::ConditionalEvents {

// Where the player is, or isn't.
class PlayerAreaCondition : public SignalCondition<::Core::Signals::OnPlayerAreaChanged> {
public:
    PlayerAreaCondition();

protected:
    bool IsConditionMetInternal() override;

private:
    bool _isOutsideOfArea = false;
    AreaID _condition;

    REFLECTED
};

// Where he has ever been.
class AreaDiscoveredCondition : public SignalCondition<::Core::Signals::OnPlayerAreaChanged> {
public:
    AreaDiscoveredCondition();

protected:
    bool IsConditionMetInternal() override;

private:
    AreaID _condition;

    REFLECTED
};

// His level: that of the world, or of whoever plays now, as in a dungeon.
class PlayerLevelCondition : public SignalCondition<::Core::Signals::OnCharacterStatChanged> {
protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat) override;

private:
    bool _currentPlayer = false;
    ::Util::ValueComparison _comparison{};
    int _condition = 0;

    REFLECTED
};

// He wears it, or has it in his hand.
class PlayerEquippedCondition : public SignalCondition<::Core::Signals::OnPlayerItemEquipped> {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Shared<::PersistentItem> item) override;

private:
    void OnUnequipped(Engine::Shared<::PersistentItem> item);

    Content::ItemId _itemId;

    REFLECTED
};

}
