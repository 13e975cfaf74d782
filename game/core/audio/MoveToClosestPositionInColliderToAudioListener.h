#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Audio {

// Keeps a sound at the point of an area that is nearest to the listener, so that a river is heard from its near bank.
class MoveToClosestPositionInColliderToAudioListener : public Engine::Component {
public:
    void StartMoving();
    void StopMoving();

private:
    Engine::Routine MoveRoutine();

    Engine::Ref<Engine::Collider> _collider;
    Engine::RoutineHandle _moveRoutine;

    REFLECTED
};

}
