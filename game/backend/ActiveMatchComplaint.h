#pragma once

namespace Backend {

// What a player reports about a running duel.
enum class ActiveMatchComplaint {
    None = 0,
    HealthDesync,
    OpponentDidNotTakeTurn,
    OpponentCanNotAffordAbilities,
    OpponentDoesNotHaveAbility,
};

}
