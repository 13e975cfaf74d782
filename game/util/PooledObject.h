#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Util::Pooling {

// The base of everything that is used again and again: numbers over a fight, footsteps, marks. It goes back to its pool when it
// is switched off, or after its time. Its owner lets go of it then.
class PooledObject : public Engine::Component {
public:
    // The template it was made from; none when no pool made it.
    Engine::Ref<PooledObject> Prototype;
    // Grows each time somebody takes it, so that a former owner can tell that it is no longer his.
    int TakenCount = 0;

    void Return();
    // Replaces a timed return that runs already.
    void ReturnInSeconds(float seconds);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    virtual Engine::Routine ReturnInSecondsRoutine(float seconds);
    void StartReturnRoutine(Engine::Routine routine);

    bool _returnToPoolOnDisable = true;
    float _returnToPoolInSeconds = 0;

private:
    Engine::RoutineHandle _returnCoroutine;

    REFLECTED
};

}
