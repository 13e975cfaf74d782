#pragma once

// What an owned item remembers. Flags.
enum class PersistentItemFlags {
    None = 0,
    BroughtIntoDungeon,
};
