#pragma once

namespace Character::StateMachine {

// The player walks: by stick, by keys, or to where he tapped.
class PlayerMovementState {
public:
    // Without a choice of the player the makers' one holds.
    static bool TapToMove();
    static void SetTapToMove(bool isOn);
};

}
