/*
 * Plays a sound event at its owner once started; an event that goes on is also stopped on
 * disabling and played anew on enabling.
 */
#include "engine/sound/SoundTrigger.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"

REFLECT(Engine::SoundTrigger, Engine::Component)
    FIELD(_event)
END

namespace Engine {

void SoundTrigger::OnStarted() {
    Component::OnStarted();
    _isStarted = true;
    Sound::PlayAt(_event, &Owner());
}

void SoundTrigger::OnEnabled() {
    Component::OnEnabled();
    // Before the start, the playing is left to OnStarted.
    if (_isStarted && _event && _event->GoesOn()) Sound::PlayAt(_event, &Owner());
}

void SoundTrigger::OnDisabled() {
    if (_event && _event->GoesOn()) Sound::StopAt(_event, &Owner());
    Component::OnDisabled();
}

}
