/*
 * While its routine runs, puts the owner at the collider's closest point to the listener at each
 * end of frame.
 */
#include "game/core/audio/MoveToClosestPositionInColliderToAudioListener.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/sound/AudioListener.h"

REFLECT(Audio::MoveToClosestPositionInColliderToAudioListener, Engine::Component)
    FIELD(_collider)
    OPERATION(StartMoving)
    OPERATION(StopMoving)
END

namespace Audio {

void MoveToClosestPositionInColliderToAudioListener::StartMoving() {
    // A second start replaces the running routine, so that two never move the owner.
    _moveRoutine.Stop();
    _moveRoutine = StartRoutine(MoveRoutine());
}

void MoveToClosestPositionInColliderToAudioListener::StopMoving() { _moveRoutine.Stop(); }

Engine::Routine MoveToClosestPositionInColliderToAudioListener::MoveRoutine() {
    while (true) {
        co_await Engine::EndOfFrame();
        const auto listener = Engine::AudioListener::Position();
        // Without a listener the owner stays where it was.
        if (listener) Owner().SetPosition(Engine::Vector3(_collider->ClosestPoint(*listener), 0));
    }
}

}
