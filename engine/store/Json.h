#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Type;
class ValueType;
template <class T>
const ValueType& ValueTypeOf();

// JSON of reflected types, as saves and the cloud have it. Writing: stored fields in the order of their listing, one line, floats
// always with a point or exponent, enumerations as numbers, but as names where they are the keys of a map.
std::string WriteJson(const Type& type, const void* object);
std::string WriteJson(const ValueType& type, const void* value);

// Reading fills an existing object: unknown members are ignored, missing ones stay, a null empties a container or text, lists
// are added to, maps merged, arrays replaced. Names match exactly first, then in any case. Raises FormatError, with the path
// of the member that is wrong.
struct JsonReport {
    // Entries of maps whose key names no member of its enumeration; a newer version may have written them.
    std::vector<std::string> SkippedKeys;
};
void ReadJson(std::string_view text, const Type& type, void* object, JsonReport* report = nullptr);
void ReadJson(std::string_view text, const ValueType& type, void* value, JsonReport* report = nullptr);

template <class T>
std::string WriteJson(const T& value) {
    return WriteJson(ValueTypeOf<T>(), &value);
}
template <class T>
void ReadJson(std::string_view text, T& value, JsonReport* report = nullptr) {
    ReadJson(text, ValueTypeOf<T>(), &value, report);
}

}
