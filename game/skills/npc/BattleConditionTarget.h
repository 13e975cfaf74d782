#pragma once

namespace Skills::Npc::Conditions {

// Whom a designer's condition or value looks at.
enum class BattleConditionTarget { Self = 0, Opponent };

}
