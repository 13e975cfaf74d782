/*
 * Plays a sound at its owner when an animation event asks, unless the component is disabled.
 */
#include "game/core/audio/AnimatorSoundEventsHandler.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"

REFLECT(Animation::AnimatorSoundEventsHandler, Engine::Component)
    OPERATION(PlaySoundEvent)
END

namespace Animation {

void AnimatorSoundEventsHandler::PlaySoundEvent(Engine::Asset<Engine::AssetObject> soundEvent) {
    if (!IsEnabled()) return;
    // The cast gives null for an asset that is no SoundEvent.
    Engine::Sound::PlayAt(
        Engine::Asset<Engine::SoundEvent>(std::dynamic_pointer_cast<const Engine::SoundEvent>(soundEvent.Pointer())), &Owner());
}

}
