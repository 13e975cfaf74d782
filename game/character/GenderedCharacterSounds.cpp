#include "game/character/GenderedCharacterSounds.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/Gender.h"

REFLECT(Character::CharacterSound)
    FIELD(CharacterSoundType)
    FIELD(SoundEvent)
END
REFLECT(Character::GenderedCharacterSounds, Engine::AssetObject)
    FIELD(_maleSounds)
    FIELD(_femaleSounds)
END

namespace Character {

void GenderedCharacterSounds::GetSoundEventsInList(const std::vector<CharacterSound>& sounds, CharacterSoundType soundType, std::vector<std::string>& soundEvents) {
    for (const CharacterSound& sound : sounds)
        if (sound.CharacterSoundType == soundType) soundEvents.push_back(sound.SoundEvent);
}

void GenderedCharacterSounds::GetSoundEvent(Gender gender, CharacterSoundType soundType, std::vector<std::string>& soundEvents) const {
    const std::size_t before = soundEvents.size();
    if (gender == Gender::Female) GetSoundEventsInList(_femaleSounds, soundType, soundEvents);
    if (soundEvents.size() == before) GetSoundEventsInList(_maleSounds, soundType, soundEvents);
}

}
