/*
 * Finds the sounds of one type in an asset that keeps separate lists for men and women. Results
 * are appended to a list that the caller owns and nothing is cleared first, so several calls can
 * gather into the same list. The choice between men's and women's sounds is made in GetSoundEvent,
 * the matching in the static helper.
 */
#include "game/character/GenderedCharacterSounds.h"

#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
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

using SoundEvents = std::vector<Engine::Asset<Engine::SoundEvent>>;

// Takes each match in the order of the list, so a type with three entries yields three events, and
// duplicates are kept.
void GenderedCharacterSounds::GetSoundEventsInList(
    const std::vector<CharacterSound>& sounds, CharacterSoundType soundType, SoundEvents& soundEvents) {
    for (const CharacterSound& sound : sounds)
        if (sound.CharacterSoundType == soundType) soundEvents.push_back(sound.SoundEvent);
}

void GenderedCharacterSounds::GetSoundEvent(Gender gender, CharacterSoundType soundType, SoundEvents& soundEvents) const {
    // The size is remembered because the caller's list may already hold something. If it came with
    // 2 events and the women's list adds none, it still has 2, and the men's sounds are added.
    const std::size_t before = soundEvents.size();
    // Only Female looks here first; Male and Both go straight to the men's list.
    if (gender == Gender::Female) GetSoundEventsInList(_femaleSounds, soundType, soundEvents);
    if (soundEvents.size() == before) GetSoundEventsInList(_maleSounds, soundType, soundEvents);
}

}
