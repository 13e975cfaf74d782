#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Object;
class Type;
class ValueType;
struct Field;
struct Property;

enum class Interpolation { Smooth, Linear, Steps };

// What an animation changes: the placement or activity of an object, or any value of a component that files know by name.
struct AnimatedProperty {
    enum class Kind { Position, Rotation, Scale, Active, Component };
    // "position", "sprite", "SpriteRenderer.Color". Raises FormatError for a name that means nothing.
    static AnimatedProperty Named(std::string_view name);

    Kind What = Kind::Position;
    const Type* ComponentType = nullptr;
    const Engine::Property* Property = nullptr;
    const Engine::Field* Field = nullptr;
    const ValueType* Value = nullptr;  // none for placements
    int Width = 0;                     // how many numbers it is made of; 0 for what can't be mixed

    bool operator==(const AnimatedProperty&) const = default;
};

// The way of one value through a clip.
class AnimationTrack {
public:
    struct Key {
        float Time;
        std::string Value;
    };
    AnimationTrack(std::string path, std::string_view property, const std::vector<Key>& keys, Interpolation interpolation, bool isLoop);

    const std::string& Path() const { return _path; }  // names of objects below the animated one; "." for itself
    const AnimatedProperty& Property() const { return _property; }
    float End() const { return _times.back(); }

    // Numbers that the keys leave out stay as they are in `values`.
    void Evaluate(float time, float* values) const;
    // For what can't be mixed: the value of the last key before.
    const void* Thing(float time) const;

private:
    std::size_t Segment(float time) const;
    float Number(std::size_t key, int component) const {
        return _numbers[key * static_cast<std::size_t>(_width) + static_cast<std::size_t>(component)];
    }
    void FindSlopes(bool isLoop);

    std::string _path;
    AnimatedProperty _property;
    Interpolation _interpolation;
    std::vector<float> _times;
    int _width = 0;
    std::vector<float> _numbers, _slopes;
    std::vector<std::shared_ptr<void>> _things;
};

}
