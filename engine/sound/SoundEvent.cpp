/*
 * Registers the fields of sound events and their layers for reflection, and answers two questions
 * by walking through the layers: how long an event is and whether it goes on until it is stopped.
 */
#include "engine/sound/SoundEvent.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(Engine::SoundGroup, Effects, Music)
REFLECT(Engine::SoundContainer)
    FIELD(Clips)
    FIELD(Volume)
    FIELD(LowestPitch)
    FIELD(HighestPitch)
    FIELD(IsLoop)
    FIELD(HasVolumeIntensity)
    FIELD(VolumeAtRest)
    FIELD(VolumeAtFull)
END
REFLECT(Engine::SoundEvent, Engine::AssetObject)
    FIELD_AS(_containers, "Containers")
    FIELD_AS(_group, "Group")
    FIELD_AS(_volume, "Volume")
    FIELD_AS(_fadeInTime, "FadeInTime")
    FIELD_AS(_fadeOutTime, "FadeOutTime")
    FIELD_AS(_nearDistance, "NearDistance")
    FIELD_AS(_farDistance, "FarDistance")
    FIELD_AS(_importance, "Importance")
END

namespace Engine {

// Recordings count at normal pitch. Empty clip slots are skipped, and an event without clips has
// length 0.
float SoundEvent::Length() const {
    float length = 0;
    for (const SoundContainer& container : _containers)
        for (const auto& clip : container.Clips)
            if (clip) length = std::max(length, clip->Length());
    return length;
}

// One looping layer is enough; without layers the answer is false.
bool SoundEvent::GoesOn() const {
    return std::any_of(_containers.begin(), _containers.end(), [](const SoundContainer& container) { return container.IsLoop; });
}

}
