#pragma once

namespace Battles {

// Where a fight stands.
enum class BattlePhase { None = 0, Setup, TurnStart, Decision, Performing, TurnEnd };

// Against the game's creatures, or against another player.
enum class BattleType { None = 0, PVE, PVP };

// The sides of a fight, by who opens it.
enum class Contestant { None = 0, First, Second };

}
