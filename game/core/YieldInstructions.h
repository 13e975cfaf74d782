#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"

namespace Engine {
class Animator;
}

namespace Util::YieldInstructions {

// Waits while the animator is in this state and hasn't got so far in it: `co_await WaitForAnimatorStateNormalizedTime(...)` holds
// until a blow lands. Over at once when the state was left or the animator is gone.
class WaitForAnimatorStateNormalizedTime final : public Engine::WaitCondition {
public:
    WaitForAnimatorStateNormalizedTime(Engine::Ref<Engine::Animator> animator, int stateHash, float normalizedTime, int layerIndex = 0)
        : _animator(std::move(animator)), _stateHash(stateHash), _normalizedTime(normalizedTime), _layerIndex(layerIndex) {}
    bool IsOver() override;

private:
    Engine::Ref<Engine::Animator> _animator;
    int _stateHash;
    float _normalizedTime;
    int _layerIndex;
};

}
