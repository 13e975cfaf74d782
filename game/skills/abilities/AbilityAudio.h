#pragma once
#include "engine/object/Asset.h"

namespace Character {
enum class CharacterSoundType;
enum class PuppetTransform;
}
namespace Engine {
class SoundEvent;
}

namespace Skills::Abilities {

// What is heard when an ability begins: a sound, or a character's voice.
struct AbilityAudio {
    AbilityAudio();

    float Time = 0;  // after so many seconds; voices come at once
    bool IsCharacterAudio = false;
    Engine::Asset<Engine::SoundEvent> SoundEvent;
    bool UseTargetPosition = false;
    ::Character::CharacterSoundType CharacterSoundType{};
    bool PlayOnTarget = false;  // his voice
    ::Character::PuppetTransform PuppetPosition;
};

}
