#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "engine/sound/SoundClip.h"

#include <vector>

namespace Engine {

enum class SoundGroup { Effects, Music };

// One layer of a sound event: each time one of its recordings is played, picked by chance.
struct SoundContainer {
    std::vector<Asset<SoundClip>> Clips;
    float Volume = 1;
    float LowestPitch = 1, HighestPitch = 1;  // each playing gets one between them
    bool IsLoop = false;
    // The layer's volume follows the intensity: so loud at intensity 0, and so loud at 1.
    bool HasVolumeIntensity = false;
    float VolumeAtRest = 0, VolumeAtFull = 1;
};

// Something to be heard, as designers compose it: all its containers sound at once.
class SoundEvent : public AssetObject {
public:
    const std::vector<SoundContainer>& Containers() const { return _containers; }
    SoundGroup Group() const { return _group; }
    float Volume() const { return _volume; }
    float FadeInTime() const { return _fadeInTime; }
    float FadeOutTime() const { return _fadeOutTime; }
    // In the world: full volume up to the first distance, silence from the second on.
    float NearDistance() const { return _nearDistance; }
    float FarDistance() const { return _farDistance; }
    // Of all events that have one, only the most important is heard at a time: a greeting doesn't play into a triumph. 0: plays with all.
    int Importance() const { return _importance; }
    // Of its longest recording, in seconds.
    float Length() const;
    // Until it is stopped: music, or a river.
    bool GoesOn() const;

private:
    std::vector<SoundContainer> _containers;
    SoundGroup _group = SoundGroup::Effects;
    float _volume = 1;
    float _fadeInTime = 0, _fadeOutTime = 0;
    float _nearDistance = 6, _farDistance = 22;
    int _importance = 0;

    REFLECTED
};

// Speaks to a sound while it plays. Whoever keeps the parameter can change it.
struct SoundParameter {
    enum class Kind {
        Intensity,      // 0 to 1: see SoundContainer
        StartPosition,  // the part of the recording to skip, 0 to 1; read when the sound starts
    };
    Kind What;
    float Value;
};
using SoundParameters = std::vector<Shared<SoundParameter>>;

}
