#pragma once
#include "engine/object/Enum.h"
#include "engine/object/Random.h"
#include "engine/object/Scene.h"
#include "engine/text/Culture.h"

#include <cstddef>
#include <utility>
#include <vector>

namespace Util::ExtensionMethods {

// An element that knows where it stands to a search target: below 0 before it, 0 at it, above 0 behind it.
template <class T>
class IBinarySearchable {
public:
    virtual ~IBinarySearchable() = default;
    virtual int BinarySearchCompareAscending(const T& target) const = 0;
    virtual int BinarySearchCompareDescending(const T& target) const = 0;
};

namespace DictionaryExtensions {
// Entries of the same key take the new value.
template <class Map>
void AddRange(Map& to, const Map& from) {
    for (const auto& [key, value] : from) to[key] = value;
}
}

namespace ListExtensions {

// The index of a matching element, or -1. The list is sorted by the same comparison; its elements are pointers or handles.
template <class List, class Target>
int BinarySearch(const List& list, const Target& target, bool ascending) {
    int low = 0, high = static_cast<int>(list.size()) - 1;
    while (low <= high) {
        const int middle = (low + high) / 2;
        const auto& element = list[static_cast<std::size_t>(middle)];
        const int difference = ascending ? element->BinarySearchCompareAscending(target) : element->BinarySearchCompareDescending(target);
        if (difference == 0) return middle;
        if (difference < 0) low = middle + 1;
        else high = middle - 1;
    }
    return -1;
}

// One draw fewer than there are elements, each over the whole list: seeded rolls depend on it.
template <class T>
void Shuffle(std::vector<T>& list) {
    const int count = static_cast<int>(list.size());
    for (int i = 1; i < count; ++i) {
        const int other = Engine::Random::Range(0, count);
        std::swap(list[static_cast<std::size_t>(i - 1)], list[static_cast<std::size_t>(other)]);
    }
}

}

namespace SceneExtensionMethods {

template <class T>
Engine::Ref<T> GetComponentInScene(const Engine::Scene& scene, bool includeInactive) {
    for (const auto& root : scene.Roots())
        if (auto found = root->template FindBelow<T>(includeInactive)) return found;
    return {};
}

template <class T>
void GetComponentsInScene(const Engine::Scene& scene, bool includeInactive, std::vector<Engine::Ref<T>>& results) {
    results.clear();
    for (const auto& root : scene.Roots())
        for (auto& found : root->template FindAllBelow<T>(includeInactive)) results.push_back(found);
}

}

}

namespace GameExtensions {

// What designers write for a value of an enumeration: its name in any case, or a number, member or not. Anything else is zero.
template <class T>
T ParseEnumFromString(const std::string& enumString) {
    if (const auto number = Engine::ParseInt(enumString)) return static_cast<T>(*number);
    return Engine::ParseEnum<T>(enumString, true).value_or(T{});
}

// At most 200 of them; they go at the end of the frame.
void DestroyAllChildren(Engine::Object& transform);

}
