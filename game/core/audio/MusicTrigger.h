#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/sound/SoundEvent.h"

namespace Audio {

// An area with its own music, heard while the player stands in it. Never changes the music under a fight.
class MusicTrigger : public Engine::Component {
public:
    void SyncMusic();

protected:
    void OnTriggerEnter(Engine::Ref<Engine::Collider> other) override;
    void OnTriggerExit(Engine::Ref<Engine::Collider> other) override;
    bool WaitsFor(const Engine::Collider& other) const override;
    void OnDisabled() override;

private:
    Engine::Routine DelayedSync();

    Engine::Asset<Engine::SoundEvent> _soundEvent;
    int _priority = 0;
    bool _hasBeenTriggered = false, _playerInside = false;
    Engine::RoutineHandle _delayedSyncRoutine;

    REFLECTED
};

}
