#pragma once
#include "engine/animate/AnimationTrack.h"
#include "engine/object/Asset.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Reflected.h"

namespace Engine {

// Something that happens at a moment of a clip: an operation of the components beside the animator is called.
struct AnimationEvent {
    float At = 0;  // seconds
    std::string Call;
    std::string Argument;
    Asset<AssetObject> AssetArgument;
};

// A movement, kept as a content file:
//
//     type: AnimationClip
//     Loops: true
//     Tracks:
//       Body: {position: {0: 0 1, 0.4: 0 1.1, 0.8: 0 1}}           # seconds and values
//       Body/Arm: {rotation: {0: -10, 0.4: 15, 0.8: -10}}
//       Face: {sprite: {0: faces/calm, 0.5: faces/angry}, color: {0: "#FFFFFF", 0.8: "#FF8080"}}
//     Events:
//       - {At: 0.4, Call: PlayFootstepFXWalkingLeft}
class AnimationClip : public AssetObject {
public:
    AnimationClip() = default;
    // Without tracks: a length to wait for.
    AnimationClip(float length, bool loops, std::vector<AnimationEvent> events = {});

    float Length() const { return _length; }
    bool Loops() const { return _loops; }
    const std::vector<AnimationTrack>& Tracks() const { return _tracks; }
    const std::vector<AnimationEvent>& Events() const { return _events; }  // the earliest first

private:
    void Prepare();

    float _length = 0;  // left out: up to the last key
    bool _loops = false;
    Engine::Interpolation _interpolation = Interpolation::Smooth;
    OrderedMap<std::string, OrderedMap<std::string, OrderedMap<float, std::string>>> _written;
    std::vector<AnimationEvent> _events;
    std::vector<AnimationTrack> _tracks;

    REFLECTED
};

}
