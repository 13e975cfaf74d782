#pragma once
#include "engine/object/Component.h"
#include "engine/sound/SoundEvent.h"

namespace Animation {

// Lets an animation make its object heard: an animation event calls PlaySoundEvent with the sound.
class AnimatorSoundEventsHandler : public Engine::Component {
public:
    void PlaySoundEvent(Engine::Asset<Engine::AssetObject> soundEvent);

    REFLECTED
};

}
