/*
 * Binds a track's property to one living object and writes values into it. The constructor finds
 * the object and component and remembers their value; Show then takes a track's value or that
 * remembered one, mixes it if it consists of numbers, and writes it. Values without a width, such
 * as pictures or the active flag, go through WriteThing whole.
 */
#include "engine/animate/AnimatedChannel.h"

#include "engine/object/Object.h"
#include "engine/object/Type.h"
#include "engine/object/ValueType.h"

namespace Engine {

using Kind = AnimatedProperty::Kind;

AnimatedChannel::AnimatedChannel(Object& root, const std::string& path, const AnimatedProperty& property)
    : _path(path), _property(property) {
    _object = path == "." ? Ref<Object>(&root) : root.ChildByName(path);
    // A path that leads nowhere leaves the channel without an object, and Show then does nothing.
    // A missing component is treated the same way below.
    if (!_object) return;
    if (_property.What == Kind::Component) {
        // With several components of the type, the first one is animated.
        for (Component* component : _object->Components())
            if (component->GetType().Is(*_property.ComponentType)) {
                _component = component;
                break;
            }
        if (!_component) {
            _object = nullptr;
            return;
        }
    }
    if (_property.Value) _buffer = _property.Value->New();
    if (_property.Width > 0) {
        _original = _from = _shown = Read();
        return;
    }
    _originalThing = _property.Value->New();
    // The cast to void* gives the start of the whole object, whichever base the reference points
    // to; property and field access count from there.
    if (_property.What == Kind::Active) _property.Value->SetInteger(_originalThing.get(), _object->IsActive());
    else if (_property.Property) _property.Property->Get(dynamic_cast<void*>(_component.Get()), _originalThing.get());
    else _property.Value->Assign(_originalThing.get(), _property.Field->AddressIn(dynamic_cast<void*>(_component.Get())));
}

AnimatedChannel::Numbers AnimatedChannel::Read() const {
    switch (_property.What) {
        case Kind::Position: return {_object->LocalPosition().X, _object->LocalPosition().Y, _object->LocalPosition().Z};
        case Kind::Scale: return {_object->LocalScale().X, _object->LocalScale().Y, _object->LocalScale().Z};
        case Kind::Rotation: {
            const float degrees = _object->LocalRotation().Euler().Z;
            // Angles past half a turn become negative, so 350 reads as -10 and a blend to 15
            // passes through 0 instead of going the long way round.
            return {degrees > 180 ? degrees - 360 : degrees};
        }
        default: break;
    }
    void* owner = dynamic_cast<void*>(_component.Get());
    if (_property.Property) _property.Property->Get(owner, _buffer.get());
    else _property.Value->Assign(_buffer.get(), _property.Field->AddressIn(owner));
    if (_property.Value->Kind() != ValueKind::Formatted) return {static_cast<float>(_property.Value->Number(_buffer.get()))};
    Numbers numbers{};
    std::copy_n(static_cast<const float*>(_buffer.get()), _property.Width, numbers.begin());
    return numbers;
}

void AnimatedChannel::Write() {
    const auto& [x, y, z, w] = _shown;
    switch (_property.What) {
        case Kind::Position: return _object->SetLocalPosition({x, y, z});
        case Kind::Scale: return _object->SetLocalScale({x, y, z});
        case Kind::Rotation: {
            // A turn about Z as a quaternion takes half the angle: 90 degrees give sine and cosine
            // of 45, both about 0.707. Turns about X and Y are lost.
            const float half = x * RadiansPerDegree / 2;
            return _object->SetLocalRotation({0, 0, std::sin(half), std::cos(half)});
        }
        default: break;
    }
    if (_property.Value->Kind() == ValueKind::Formatted) std::copy_n(_shown.begin(), _property.Width, static_cast<float*>(_buffer.get()));
    else _property.Value->SetNumber(_buffer.get(), x);
    WriteThing(_buffer.get());
}

void AnimatedChannel::WriteThing(const void* thing) {
    if (_property.What == Kind::Active) return _object->SetActive(_property.Value->Integer(thing) != 0);
    void* owner = dynamic_cast<void*>(_component.Get());
    // The component may be gone by now, and then there is nothing to write to.
    if (!owner) return;
    if (_property.Property) _property.Property->Set(owner, thing);
    else _property.Value->Assign(_property.Field->Address(owner), thing);
}

void AnimatedChannel::Show(const AnimationTrack* track, float time, float weight) {
    if (!_object) return;
    if (_property.Width == 0) return WriteThing(track ? track->Thing(time) : _originalThing.get());
    // Starting from the original keeps what the track doesn't give: a position track with two
    // numbers leaves Z alone.
    Numbers next = _original;
    if (track) track->Evaluate(time, next.data());
    if (weight < 1)
        for (std::size_t i = 0; i < next.size(); ++i) next[i] = _from[i] + (next[i] - _from[i]) * weight;
    _shown = next;
    Write();
}

// Without a track and at full weight, Show writes the remembered value unmixed.
void AnimatedChannel::Restore() { Show(nullptr, 0, 1); }

}
