/*
 * Lets a character use up an item as his action. The data must come from GetAbilityData, which
 * carries the item; the routine plays the sound, notes the item for the player and leaves the rest
 * to the consuming state.
 */
#include "game/skills/abilities/ConsumeConsumable.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/ConsumeConsumableState.h"
#include "game/items/PersistentItem.h"

REFLECT(Skills::Abilities::ConsumeConsumable, Skills::Abilities::Ability)
END

namespace Skills::Abilities {

Engine::Shared<AbilityData> ConsumeConsumable::GenerateAbilityData(Engine::Ref<::Character::Character>) const {
    // This signature has no place for the item, so calling it is an error.
    throw Engine::NotImplementedError("Invalid method call, use overload instead!");
}

Engine::Shared<ConsumeConsumableAbilityData> ConsumeConsumable::GetAbilityData(
    Engine::Ref<::Character::Character> source, Engine::Shared<PersistentItem> consumable) const {
    const auto data = Engine::MakeShared<ConsumeConsumableAbilityData>();
    data->SkillID = SkillID();
    data->Source = data->Target = source;
    data->FocusCost = GetFocusCost(source);
    data->Consumable = std::move(consumable);
    return data;
}

::Battles::AttackAnimation ConsumeConsumable::GetAttackAnimation(std::optional<bool>) const { return ::Battles::AttackAnimation::None; }

Engine::Routine ConsumeConsumable::PerformAbilityRoutine() {
    // Data of another kind end the routine at once, without a sound.
    const auto data = Engine::SharedCast<ConsumeConsumableAbilityData>(InstanceData());
    if (!data) co_return;
    PlayAbilityAudio();
    const auto fight = ::Battles::BattleController::Instance;
    // Only the player's items are noted, with the slot they had before Consume gets them.
    if (fight && data->Source == fight->Player) fight->ConsumedConsumables[data->Consumable] = data->Consumable->equippedInSlot;
    co_await ::Character::StateMachine::ConsumeConsumableState::Consume(data->Source, data->Consumable);
}

}
