/*
 * Fills a table of sounds by name at creation, which the static PlaySound reads through Instance.
 */
#include "game/core/audio/SoundEventReferences.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"

REFLECT(Audio::SoundEventPair)
    FIELD(Key)
    FIELD(SoundEvent)
END
REFLECT(Audio::SoundEventReferences, Engine::Component)
    FIELD(_sounds)
    FIELD(_soundEvents)
END

namespace Audio {

Engine::Ref<SoundEventReferences> SoundEventReferences::Instance;

void SoundEventReferences::OnCreated() {
    Component::OnCreated();
    // The name is what follows the last slash: "a/b/LevelUp" becomes "LevelUp". Without a slash,
    // npos + 1 is 0 and the whole key stays.
    for (const auto& sound : std::exchange(_sounds, {})) _table[sound->Key().substr(sound->Key().rfind('/') + 1)] = sound;
    // Comes second, so a pair replaces a sound of the same name.
    for (const SoundEventPair& pair : std::exchange(_soundEvents, {})) _table[pair.Key] = pair.SoundEvent;
    Instance = this;
}

void SoundEventReferences::PlaySound(const std::string& key, Engine::Ref<Engine::Object> target) {
    if (Instance) Engine::Sound::PlayAt(Instance->_table.Get(key), target);
}

}
