/*
 * Decides afresh at each call, from the layer's current state, whether a waiting routine may go
 * on.
 */
#include "game/core/YieldInstructions.h"

#include "engine/animate/Animator.h"

namespace Util::YieldInstructions {

bool WaitForAnimatorStateNormalizedTime::IsOver() {
    if (!_animator) return true;
    const auto state = _animator->CurrentState(_layerIndex);
    return state.Hash != _stateHash || state.NormalizedTime >= _normalizedTime;
}

}
