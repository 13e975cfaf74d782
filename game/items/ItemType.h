#pragma once

// The broad kind of an item.
enum class ItemType {
    None = 0,
    Equipment,
    Key = 4,
    Misc,
    Relic,
    Consumable = 11,
};
