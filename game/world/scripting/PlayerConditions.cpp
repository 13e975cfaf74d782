/*
 * Answers questions about the player's areas, level and equipment. Each condition is asked anew
 * when its signal comes, and Concerns, where it is overridden, lets through only the signals that
 * can change the answer. The answers are read from the player each time and not kept here, so a
 * player must exist whenever one is asked.
 */
#include "game/world/scripting/PlayerConditions.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/PersistentItem.h"
#include "game/world/areas/AreaID.h"

#include <algorithm>

REFLECT(World::ConditionalEvents::PlayerAreaCondition, World::ConditionalEvents::Condition)
    FIELD(_isOutsideOfArea)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::AreaDiscoveredCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::PlayerLevelCondition, World::ConditionalEvents::Condition)
    FIELD(_currentPlayer)
    FIELD(_comparison)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::PlayerEquippedCondition, World::ConditionalEvents::Condition)
    FIELD(_itemId)
END

namespace World::ConditionalEvents {

using ::Character::Player;
using ::Core::Signals::OnPlayerItemUnequipped;
using ::Core::Signals::Signals;

static bool Contains(const std::vector<AreaID>& areas, AreaID area) { return std::ranges::find(areas, area) != areas.end(); }

PlayerAreaCondition::PlayerAreaCondition() : _condition{} {}
// The comparison turns the answer round when the flag is set. Inside the area, true != false is
// met without the flag, and true != true isn't met with it.
bool PlayerAreaCondition::IsConditionMetInternal() { return Contains(Player::Current()->CurrentAreas, _condition) != _isOutsideOfArea; }

AreaDiscoveredCondition::AreaDiscoveredCondition() : _condition{} {}
bool AreaDiscoveredCondition::IsConditionMetInternal() { return Contains(Player::Current()->DiscoveredAreas, _condition); }

// The two may be different players, so the level and the signal filter must both choose through
// here.
static Engine::Ref<Player> ChosenPlayer(bool current) { return current ? Player::Current() : ::Services::Instance->Player; }
bool PlayerLevelCondition::IsConditionMetInternal() {
    return ::Util::ValueComparisonExtensions::Evaluate(_comparison, ChosenPlayer(_currentPlayer)->Level(), _condition);
}
bool PlayerLevelCondition::Concerns(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat) {
    // The level is watched through experience: changes of other stats, or of other characters,
    // don't lead to a new question.
    return stat == ::Character::CharacterStat::Experience && character == ChosenPlayer(_currentPlayer);
}

void PlayerEquippedCondition::Setup(Engine::Callback<void()> reevaluate) {
    SignalCondition::Setup(std::move(reevaluate));
    // The base class listens to one kind of signal, here the equipping. Taking an item off is
    // another kind and needs its own listener, or the condition would stay met.
    Signals::Get<OnPlayerItemUnequipped>().AddListener(Engine::Bind<&PlayerEquippedCondition::OnUnequipped>(this));
}
void PlayerEquippedCondition::CleanUp() {
    // This must name the same method and object as in Setup, so that the right listener goes.
    Signals::Get<OnPlayerItemUnequipped>().RemoveListener(Engine::Bind<&PlayerEquippedCondition::OnUnequipped>(this));
    SignalCondition::CleanUp();
}
bool PlayerEquippedCondition::IsConditionMetInternal() { return Player::Current()->HasEquippedItem(_itemId); }
bool PlayerEquippedCondition::Concerns(Engine::Shared<::PersistentItem> item) { return item->ItemID == _itemId; }
void PlayerEquippedCondition::OnUnequipped(Engine::Shared<::PersistentItem> item) {
    // The same filter as for equipping, so other items cause no new question.
    if (Concerns(item)) Reevaluate();
}

}
