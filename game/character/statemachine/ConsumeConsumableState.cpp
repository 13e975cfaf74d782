/*
 * Lets a character use up an item while the matching animation plays. Consume() is the way in: it
 * fills the state's data, enters the state and waits for its end, or applies the item at once if
 * it can't be shown. The animation reports its middle and its end; the middle applies the item and
 * the end completes the state. Leaving early applies it as well, and a flag makes sure that this
 * happens once per run.
 */
#include "game/character/statemachine/ConsumeConsumableState.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/items/Item.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"

REFLECT(Character::StateMachine::ConsumeConsumableStateData, Character::StateMachine::StateData)
END
REFLECT(Character::StateMachine::ConsumeConsumableState, Character::StateMachine::State)
END

namespace Character::StateMachine {

// Checks from the outside in, since each link may be null. An item without visuals or equipment
// type can't be shown in a hand.
bool ConsumeConsumableStateData::IsValid() const {
    return consumable && consumable->item && consumable->item->ItemType == ItemType::Consumable && consumable->item->ItemVisuals &&
        consumable->item->ItemVisuals->equipmentType != EquipmentType::None;
}

void ConsumeConsumableStateData::SetData(const StateData& copyFrom) {
    if (const auto* other = dynamic_cast<const ConsumeConsumableStateData*>(&copyFrom)) consumable = other->consumable;
}

Engine::Shared<ConsumeConsumableStateData> ConsumeConsumableStateData::SetData(Engine::Shared<PersistentItem> item) {
    consumable = std::move(item);
    return Engine::SharedFromThis(this);
}

Engine::Routine ConsumeConsumableState::Consume(Engine::Ref<::Character::Character> character, Engine::Shared<PersistentItem> item) {
    const auto state = character->StateMachine()->GetState<ConsumeConsumableState>(true);
    state->SetData(StateDataPool<ConsumeConsumableStateData>::Get()->SetData(item));
    // Covers both an unsuitable item and a character without a humanoid puppet. The state is never
    // entered then, so there is nothing to wait for.
    if (!state->IsValid()) co_return character->ConsumeItem(item, false);
    character->StateMachine()->SetState(state);
    co_await state->YieldInstruction();
}

bool ConsumeConsumableState::IsValid() const {
    return CompletableState::IsValid() && Engine::RefCast<HumanoidPuppetController>(Owner().PuppetController());
}

void ConsumeConsumableState::Enter() {
    CompletableState::Enter();
    _hasConsumed = false;
    // Each run gets its own number, which the callbacks remember. If run 1 is interrupted and run
    // 2 begins, a late callback of run 1 compares 1 with 2 and does nothing.
    const int run = ++_run;
    const auto self = Engine::SharedFromThis(this);
    Engine::RefCast<HumanoidPuppetController>(Owner().PuppetController())
        ->PerformConsumeAnimation(_data->consumable->item->ItemVisuals, Owner().Gender,
            {self,
                [this, run] {
                    if (run == _run) PerformConsume();
                }},
            {self, [this, run] {
                 // The number alone isn't enough here: if the state was left and not entered
                 // again, it still matches, and IsCurrent() has to stop the completion.
                 if (run == _run && IsCurrent()) OnComplete();
             }});
}

void ConsumeConsumableState::Exit() {
    // Comes first because the base method may call listeners that start the next run, with other
    // data and a cleared flag.
    PerformConsume();
    CompletableState::Exit();
}

void ConsumeConsumableState::PerformConsume() {
    if (!std::exchange(_hasConsumed, true)) Owner().ConsumeItem(_data->consumable, false);
}

}
