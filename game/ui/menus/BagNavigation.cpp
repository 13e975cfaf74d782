/*
 * Turns controller input into steps and looks up which equipment slot lies in that direction. Read
 * yields a step, Of finds a slot's row in the table, and Towards picks that row's neighbour for
 * the step.
 */
#include "game/ui/menus/BagNavigation.h"

#include "engine/object/Vector.h"
#include "game/input/GameInput.h"

#include <algorithm>

namespace UI {

using enum ItemSlotType;

BagStep BagStep::Read() {
    Engine::Vector2 direction;
    if (!ControllerSupport::GameInput::Instance->TryGetNavigationDirection(direction)) return {};
    // Y is turned round, as steps count downwards: (0.6, 0.8) becomes {1, -1}. Values from -0.5 to
    // 0.5 give 0.
    return {direction.X > 0.5f ? 1 : direction.X < -0.5f ? -1 : 0, direction.Y > 0.5f ? -1 : direction.Y < -0.5f ? 1 : 0};
}

static constexpr SlotNeighbours EquipmentNav[] = {
    {HandHeldRight, None, Hands, None, Head, 0},
    {Head, None, None, HandHeldRight, HandHeldLeft, 0},
    {HandHeldLeft, None, Body, Head, None, 0},
    {Hands, HandHeldRight, Feet, None, Body, 1},
    {Body, HandHeldLeft, Legs, Hands, None, 1},
    {Feet, Hands, Finger1, None, Legs, 2},
    {Legs, Body, Finger2, Feet, None, 2},
    {Finger1, Feet, Finger3, None, Talisman, 3},
    {Talisman, Feet, Finger3, Finger1, Finger2, 3},
    {Finger2, Legs, Finger4, Talisman, None, 3},
    {Finger3, Finger1, None, None, Finger4, 3},
    {Finger4, Finger2, None, Finger3, None, 3},
};

const SlotNeighbours* SlotNeighbours::Of(ItemSlotType slot) {
    const auto* const found = std::ranges::find(EquipmentNav, slot, &SlotNeighbours::Slot);
    // Null for a slot outside the table; otherwise a pointer into static storage, which the caller
    // doesn't own.
    return found == std::end(EquipmentNav) ? nullptr : found;
}

// Vertical wins on a diagonal, so {1, -1} goes Up. A step of {0, 0} comes out as Right, so callers
// have to rule it out first.
ItemSlotType SlotNeighbours::Towards(BagStep step) const { return step.Y < 0 ? Up : step.Y > 0 ? Down : step.X < 0 ? Left : Right; }

}
