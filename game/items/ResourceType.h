#pragma once

// What can be earned besides items, and items themselves.
enum class ResourceType {
    Gold = 0,
    XP,
    Shards,
    Item,
    BloodStone,
    Essence,
};
