/*
 * Turns the written keys of a clip into tracks, sorts its events and finds its length, both after
 * reading from content and after construction in code.
 */
#include "engine/animate/AnimationClip.h"

#include "engine/object/Reflect.h"

#include <algorithm>

REFLECT(Engine::AnimationEvent)
    FIELD(At)
    FIELD(Call)
    FIELD(Argument)
    FIELD_AS(AssetArgument, "Asset")
END

REFLECT(Engine::AnimationClip, Engine::AssetObject)
    FIELD_AS(_length, "Length")
    FIELD_AS(_loops, "Loops")
    FIELD_AS(_interpolation, "Interpolation")
    FIELD_AS(_written, "Tracks")
    FIELD_AS(_events, "Events")
    AFTER_READING(Prepare)
END

namespace Engine {

AnimationClip::AnimationClip(float length, bool loops, std::vector<AnimationEvent> events)
    : _length(length), _loops(loops), _events(std::move(events)) {
    Prepare();
}

void AnimationClip::Prepare() {
    // Cleared first, so preparing again doesn't double the tracks.
    _tracks.clear();
    for (const auto& [path, properties] : _written)
        for (const auto& [property, values] : properties) {
            std::vector<AnimationTrack::Key> keys;
            for (const auto& [time, value] : values) keys.push_back({time, value});
            _tracks.emplace_back(path, property, keys, _interpolation, _loops);
        }
    // A stable sort keeps events of the same moment in their written order.
    std::stable_sort(_events.begin(), _events.end(), [](const AnimationEvent& a, const AnimationEvent& b) { return a.At < b.At; });
    if (_length > 0) return;
    // Without a given length, the last key or event decides: keys up to 0.8 and an event at 1 give
    // 1 second. If all lie at 0, one second keeps the length above zero.
    for (const AnimationTrack& track : _tracks) _length = std::max(_length, track.End());
    if (!_events.empty()) _length = std::max(_length, _events.back().At);
    if (_length <= 0) _length = 1;
}

}
