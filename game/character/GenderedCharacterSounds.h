#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <vector>

namespace Engine {
class SoundEvent;
}

namespace Character {

enum class CharacterSoundType;
enum class Gender;

struct CharacterSound {
    ::Character::CharacterSoundType CharacterSoundType{};
    Engine::Asset<Engine::SoundEvent> SoundEvent;
};

// The voice of a kind of characters. Where women have no sound of their own, the men's is heard.
class GenderedCharacterSounds : public Engine::AssetObject {
public:
    void GetSoundEvent(Gender gender, CharacterSoundType soundType, std::vector<Engine::Asset<Engine::SoundEvent>>& soundEvents) const;
    static void GetSoundEventsInList(const std::vector<CharacterSound>& sounds, CharacterSoundType soundType,
        std::vector<Engine::Asset<Engine::SoundEvent>>& soundEvents);

private:
    std::vector<CharacterSound> _maleSounds, _femaleSounds;

    REFLECTED
};

}
