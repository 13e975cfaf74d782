#pragma once

namespace QuestSystem {

// What several quests have in common. Flags.
enum class QuestTag { None = 0, LeontariEnding = 1, Seeker = 2, Stalker = 4 };

namespace QuestTagExtensions {
constexpr int Shared(QuestTag a, QuestTag b) { return static_cast<int>(a) & static_cast<int>(b); }
constexpr bool HasAnyFlag(QuestTag a, QuestTag b) { return Shared(a, b) != 0; }
constexpr bool HasAllFlags(QuestTag a, QuestTag b) { return Shared(a, b) == static_cast<int>(b); }
// At least one of them, and nothing else.
constexpr bool HasOnlyFlags(QuestTag a, QuestTag b) { return HasAnyFlag(a, b) && Shared(a, b) == static_cast<int>(a); }
}

}
