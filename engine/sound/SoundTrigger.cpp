#include "engine/sound/SoundTrigger.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"

REFLECT(Engine::SoundTrigger, Engine::Component)
    FIELD(_event)
END

namespace Engine {

void SoundTrigger::OnStarted() { Sound::PlayAt(_event, &Owner()); }

}
