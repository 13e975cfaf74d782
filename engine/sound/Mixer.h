#pragma once
#include "engine/object/Asset.h"
#include "engine/object/OrderedMap.h"
#include "engine/sound/SoundEvent.h"

#include <optional>

namespace Engine {

// How loud music and effects are in a certain situation, in decibels.
class MixerSnapshot : public AssetObject {
public:
    // The mixer glides there.
    void TransitionTo(float seconds) const;

private:
    friend class AudioMixer;

    float _music = 0, _effects = 0;

    REFLECTED
};

// The levels between the sounds and the ear, in decibels: a whole, two groups, and what the situation adds. Exposed parameters
// are "Master_Volume", "MUS_Volume_Setting" and "SFX_Volume_Setting"; the file gives their first values.
class AudioMixer : public AssetObject {
public:
    // False and none when there is no such parameter.
    bool SetFloat(const std::string& parameter, float decibels) const;
    std::optional<float> GetFloat(const std::string& parameter) const;

    // The engine's part.
    static float Gain(SoundGroup group);
    static void Update();
    static void Reset();

private:
    friend class MixerSnapshot;

    OrderedMap<std::string, float> _parameters;

    REFLECTED
};

}
