/*
 * Turns the player's coming and going into one push and one pop on the MusicManager. The trigger
 * events only note where the player is; SyncMusic compares that with what was pushed, and during a
 * battle leaves it to a routine that waits for the end.
 */
#include "game/core/audio/MusicTrigger.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "game/battles/BattleController.h"
#include "game/core/audio/MusicManager.h"

REFLECT(Audio::MusicTrigger, Engine::Component)
    FIELD(_soundEvent)
    FIELD(_priority)
END

namespace Audio {

bool MusicTrigger::WaitsFor(const Engine::Collider& other) const { return other.Owner().Tag() == "Player"; }

void MusicTrigger::OnTriggerEnter(Engine::Ref<Engine::Collider>) {
    _playerInside = true;
    SyncMusic();
}

void MusicTrigger::OnTriggerExit(Engine::Ref<Engine::Collider>) {
    _playerInside = false;
    SyncMusic();
}

void MusicTrigger::SyncMusic() {
    if (::Battles::BattleController::IsAnyBattleActive()) {
        if (Owner().IsActiveInHierarchy() && !_delayedSyncRoutine) _delayedSyncRoutine = StartRoutine(DelayedSync());
        return;
    }
    const auto music = MusicManager::Instance;
    // Whoever enters and leaves during one battle causes no change afterwards. Without a manager
    // the flag stays, so a later call can still catch up.
    if (_playerInside == _hasBeenTriggered || !music) return;
    if (_playerInside) music->PlayMusic(_soundEvent, _priority);
    else music->StopMusic(_soundEvent, _priority);
    _hasBeenTriggered = _playerInside;
}

Engine::Routine MusicTrigger::DelayedSync() {
    co_await Engine::Until([] { return !::Battles::BattleController::IsAnyBattleActive(); });
    // Cleared first, so that SyncMusic can begin a new wait.
    _delayedSyncRoutine = {};
    SyncMusic();
}

void MusicTrigger::OnDisabled() {
    _delayedSyncRoutine = {};
    _playerInside = false;
    // Pops at once, even during a battle.
    if (std::exchange(_hasBeenTriggered, false) && MusicManager::Instance) MusicManager::Instance->StopMusic(_soundEvent, _priority);
    Component::OnDisabled();
}

}
