#pragma once

// Which hand.
enum class HeldInHand {
    None = 0,
    Right,
    Left,
};
