/*
 * Keeps the tap-to-move choice in CustomPrefs under one key; until one is stored, it reads as on.
 */
#include "game/character/PlayerMovementState.h"

#include "game/core/CustomPrefs.h"

namespace Character::StateMachine {

static constexpr const char* Preference = "TapToMove";

bool PlayerMovementState::TapToMove() { return ::Util::CustomPrefs::GetBool(Preference, true); }
void PlayerMovementState::SetTapToMove(bool isOn) { ::Util::CustomPrefs::SetBool(Preference, isOn); }

}
