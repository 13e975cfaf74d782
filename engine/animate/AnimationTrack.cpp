/*
 * Resolves the name of an animated property, reads its keys, and gives the value for a moment.
 * Keys become either rows of numbers in one flat list, _width to a key, or whole things that can't
 * be mixed. All checks happen in the constructor, which throws FormatError, so Segment and the
 * methods on top of it can count on at least one key and on rising times. Slopes exist only for
 * smooth tracks.
 */
#include "engine/animate/AnimationTrack.h"

#include "engine/object/Component.h"
#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "engine/scene/ContentReader.h"

#include <algorithm>
#include <charconv>

REFLECT_ENUM(Engine::Interpolation, Smooth, Linear, Steps)

namespace Engine {

AnimatedProperty AnimatedProperty::Named(std::string_view name) {
    if (name == "position") return {.What = Kind::Position, .Width = 3};
    if (name == "rotation") return {.What = Kind::Rotation, .Width = 1};
    if (name == "scale") return {.What = Kind::Scale, .Width = 3};
    if (name == "active") return {.What = Kind::Active, .Value = &ValueTypeOf<bool>()};
    // Short names are rewritten to the long form and then looked up like any other.
    if (name == "sprite") name = "SpriteRenderer.Picture";
    else if (name == "color") name = "Renderer.Color";

    // The last dot parts type from member, so the type's own name may contain dots.
    const auto dot = name.rfind('.');
    const Type* type = dot == std::string_view::npos ? nullptr : Type::FindNamed(name.substr(0, dot), Type::Of<Component>());
    if (!type)
        throw FormatError(
            "nothing to animate is called \"" + std::string(name) + "\": write position, sprite, SpriteRenderer.Color or the like");
    const std::string_view member = name.substr(dot + 1);
    AnimatedProperty property{.What = Kind::Component, .ComponentType = type, .Property = type->FindProperty(member)};
    // A property that can't be set is of no use here, so a field of the same name gets its chance.
    if (property.Property && !property.Property->Set) property.Property = nullptr;
    property.Field = property.Property ? nullptr : type->FindField(member);
    if (!property.Property && !property.Field)
        throw FormatError(type->FullName() + " has no value \"" + std::string(member) + "\" that can be animated");
    property.Value = property.Property ? property.Property->Value : property.Field->Value;
    // The width says how many numbers can be mixed. Kinds not listed get none and switch from key
    // to key.
    switch (property.Value->Kind()) {
        case ValueKind::Float:
        case ValueKind::Double: property.Width = 1; break;
        case ValueKind::Formatted: property.Width = static_cast<int>(property.Value->Components().size()); break;
        default: break;
    }
    return property;
}

// Splits at spaces: "0 1.1" gives 0 and 1.1. The spaces must be removed first, as from_chars
// doesn't skip them, and any other separator ends in the error.
static std::vector<float> Numbers(std::string_view text) {
    std::vector<float> numbers;
    while (true) {
        while (text.starts_with(' ')) text.remove_prefix(1);
        if (text.empty()) return numbers;
        float number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error != std::errc()) throw FormatError("\"" + std::string(text) + "\" is no number");
        numbers.push_back(number);
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    }
}

AnimationTrack::AnimationTrack(
    std::string path, std::string_view property, const std::vector<Key>& keys, Interpolation interpolation, bool isLoop)
    : _path(std::move(path)), _property(AnimatedProperty::Named(property)), _interpolation(interpolation) {
    if (keys.empty()) throw FormatError("the track " + _path + " " + std::string(property) + " has no keys");
    for (const Key& key : keys) {
        // Times must strictly rise; two keys at one time would also make FindSlopes and Evaluate
        // divide by zero.
        if (!_times.empty() && key.Time <= _times.back())
            throw FormatError("the keys of " + _path + " " + std::string(property) + " are not in order");
        _times.push_back(key.Time);
        std::vector<float> numbers;
        if (_property.Value) {
            const std::shared_ptr<void> thing = _property.Value->New();
            ContentReader reader("");
            reader.ReadValue(*_property.Value, thing.get(), ContentNode(key.Value, 0));
            if (!reader.Mistakes().empty()) throw FormatError("\"" + key.Value + "\" is no " + _property.Value->Name());
            if (_property.Width == 0) _things.push_back(thing);
            else if (_property.Value->Kind() == ValueKind::Formatted) {
                const auto* first = static_cast<const float*>(thing.get());
                numbers.assign(first, first + _property.Width);
            } else {
                numbers = {static_cast<float>(_property.Value->Number(thing.get()))};
            }
        } else {
            numbers = Numbers(key.Value);
            // One number scales alike in all directions.
            if (_property.What == AnimatedProperty::Kind::Scale && numbers.size() == 1) numbers.push_back(numbers[0]);
        }
        // The first key sets the count for all others. It may be smaller than the property's
        // width: after "0 1" for a position, "0 1.1" fits and "0 1.1 5" throws.
        if (_numbers.empty()) _width = static_cast<int>(numbers.size());
        if (static_cast<int>(numbers.size()) != _width || _width > _property.Width)
            throw FormatError("\"" + key.Value + "\" has another count of numbers than wanted");
        _numbers.insert(_numbers.end(), numbers.begin(), numbers.end());
    }
    if (interpolation == Interpolation::Smooth) FindSlopes(isLoop);
}

// Curves run smoothly through their keys without ever leaving the range between two of them.
void AnimationTrack::FindSlopes(bool isLoop) {
    const std::size_t count = _times.size();
    // The first and last key keep slope 0 unless the loop closes below, so a movement starts and
    // ends gently.
    _slopes.assign(_numbers.size(), 0);
    const auto rise = [&](std::size_t key, int component) {
        return (Number(key + 1, component) - Number(key, component)) / (_times[key + 1] - _times[key]);
    };
    // The harmonic mean stays near the flatter side: rises of 1 and 3 give 1.5. At a peak, a dip
    // or a level stretch the product is not positive and the slope is 0, which prevents
    // overshooting and a division by zero.
    const auto between = [](float before, float after) { return before * after <= 0 ? 0 : 2 * before * after / (before + after); };
    for (int component = 0; component < _width; ++component) {
        const auto slope = [&](std::size_t key) -> float& {
            return _slopes[key * static_cast<std::size_t>(_width) + static_cast<std::size_t>(component)];
        };
        for (std::size_t key = 1; key + 1 < count; ++key) slope(key) = between(rise(key - 1, component), rise(key, component));
        // If a loop ends on the value it began with, both ends share a slope: values 0, 1, -1, 0
        // at seconds 0 to 3 rise by 1 on both sides of the seam and pass it at slope 1 without a
        // halt.
        if (isLoop && count > 2 && Number(0, component) == Number(count - 1, component))
            slope(0) = slope(count - 1) = between(rise(count - 2, component), rise(0, component));
    }
}

// Gives the last key at or before the time: with keys at 0, 0.4 and 0.8, a time of 0.3 gives key
// 0, 0.4 gives key 1, and 2 gives key 2. Times before the first key give key 0.
std::size_t AnimationTrack::Segment(float time) const {
    const auto next = std::upper_bound(_times.begin(), _times.end(), time);
    return next == _times.begin() ? 0 : static_cast<std::size_t>(next - _times.begin()) - 1;
}

// Writes _width numbers and leaves the rest of the caller's array as it was.
void AnimationTrack::Evaluate(float time, float* values) const {
    const std::size_t key = Segment(time);
    // After the last key there is no next one to read, and before the first nothing to mix, so the
    // key's own value holds.
    const bool isAtKey = key + 1 == _times.size() || time <= _times[key] || _interpolation == Interpolation::Steps;
    for (int i = 0; i < _width; ++i) {
        const float from = Number(key, i);
        if (isAtKey) {
            values[i] = from;
            continue;
        }
        const float span = _times[key + 1] - _times[key], t = (time - _times[key]) / span, to = Number(key + 1, i);
        if (_interpolation == Interpolation::Linear) {
            values[i] = from + (to - from) * t;
            continue;
        }
        const auto slope = [&](std::size_t at) {
            // Slopes are per second, but t runs from 0 to 1 within the segment, hence the factor.
            return _slopes[at * static_cast<std::size_t>(_width) + static_cast<std::size_t>(i)] * span;
        };
        const float t2 = t * t, t3 = t2 * t;
        // A cubic Hermite curve: t = 0 gives from and t = 1 gives to. Between 0 and 1 with level
        // slopes, t = 0.25 gives about 0.156 and t = 0.5 gives 0.5.
        values[i] = from * (2 * t3 - 3 * t2 + 1) + slope(key) * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3) + slope(key + 1) * (t3 - t2);
    }
}

// Only for tracks of width 0, since others leave _things empty. The track keeps ownership of what
// is returned.
const void* AnimationTrack::Thing(float time) const { return _things[Segment(time)].get(); }

}
