#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <vector>

namespace Character {

enum class CharacterSoundType;
enum class Gender;

struct CharacterSound {
    ::Character::CharacterSoundType CharacterSoundType{};
    std::string SoundEvent;         // by name
};

// The voice of a kind of characters. Where women have no sound of their own, the men's is heard.
class GenderedCharacterSounds : public Engine::AssetObject {
public:
    void GetSoundEvent(Gender gender, CharacterSoundType soundType, std::vector<std::string>& soundEvents) const;
    static void GetSoundEventsInList(const std::vector<CharacterSound>& sounds, CharacterSoundType soundType, std::vector<std::string>& soundEvents);

private:
    std::vector<CharacterSound> _maleSounds, _femaleSounds;

    REFLECTED
};

}
