#pragma once
#include "engine/animate/AnimationTrack.h"

#include <array>

namespace Engine {

class Component;

// One value of one object that an animator has in hand, with what it was before.
class AnimatedChannel {
public:
    using Numbers = std::array<float, 4>;

    AnimatedChannel(Object& root, const std::string& path, const AnimatedProperty& property);

    bool IsFor(const AnimationTrack& track) const { return track.Path() == _path && track.Property() == _property; }
    // The value of a moment of the track, else that of the template, mixed with the one before the change of movements.
    void Show(const AnimationTrack* track, float time, float weight);
    void Restore();
    // From here the next movement takes over.
    void BeginBlend() { _from = _shown; }

private:
    Numbers Read() const;
    void Write();
    void WriteThing(const void* thing);

    std::string _path;
    AnimatedProperty _property;
    Ref<Object> _object;
    Ref<Component> _component;
    Numbers _original{}, _from{}, _shown{};
    std::shared_ptr<void> _originalThing;  // for what can't be mixed
    std::shared_ptr<void> _buffer;
};

}
