#pragma once

// The quality of an item.
enum class Rarity {
    Common = 0,
    Rare,
    Unique,
    Legendary,
    Set,
    Mythic,
    Abyssal,
    None = 10,
};
