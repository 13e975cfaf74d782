#pragma once

namespace Battles::UI {

// How the player has his abilities dealt.
enum class BattleAbilitySorting {
    Focus = 0,
    Alphabetical,
    Usage,
    Custom,
};

}
