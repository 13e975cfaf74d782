#pragma once

// How a consumable is consumed.
enum class ConsumableAnimationType {
    None = 0,
    Drink,
    Eat,
    Use,
};
