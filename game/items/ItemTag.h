#pragma once

// Where an item may come from. Flags.
enum class ItemTag {
    None = 0,
    Shop,
    Drop,
    QuestReward = 4,
    Premium = 8,
    Exclusive = 16,
    Relic = 32,
    Transmog = 64,
};
