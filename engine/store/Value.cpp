/*
 * Implements a variant whose maps are vectors searched from the front, so order is kept and a
 * lookup takes longer the larger the map. Reading is lenient, giving null or empty for what is
 * absent or of another type, while operator[] creates the missing key.
 */
#include "engine/store/Value.h"

#include <algorithm>
#include <charconv>

namespace Engine {

// Order counts: the same entries in another order are unequal.
bool Value::Entries::operator==(const Entries& other) const { return Items == other.Items; }

Value::Value(float value) {
    // Goes through decimal text: 0.3f becomes 0.3, where a cast gives about 0.300000012.
    char text[40];
    const char* end = std::to_chars(text, text + sizeof text, value).ptr;
    double exact = static_cast<double>(value);
    std::from_chars(text, end, exact);
    _data = exact;
}

Value Value::MapOf(std::vector<Entry> entries) {
    Value value;
    value._data = Entries{std::move(entries)};
    return value;
}

double Value::Number(double otherwise) const {
    if (const auto* integer = Integer()) return static_cast<double>(*integer);
    const auto* number = Double();
    return number ? *number : otherwise;
}

const std::vector<Value::Entry>& Value::EntriesOfMap() const& {
    static const std::vector<Entry> none;
    const auto* entries = std::get_if<Entries>(&_data);
    return entries ? entries->Items : none;
}

const Value* Value::Find(std::string_view key) const {
    for (const auto& [name, value] : EntriesOfMap())
        if (name == key) return &value;
    return nullptr;
}

const Value* Value::FindPath(std::string_view dottedPath) const {
    const Value* value = this;
    while (value && !dottedPath.empty()) {
        // "a.b" finds a, then b within it. An empty path gives this value itself; a key that
        // contains a point can't be reached.
        const auto dot = dottedPath.find('.');
        value = value->Find(dottedPath.substr(0, dot));
        dottedPath = dot == std::string_view::npos ? std::string_view() : dottedPath.substr(dot + 1);
    }
    return value;
}

std::string TextOf(const Value& map, std::string_view dottedPath) {
    const Value* value = map.FindPath(dottedPath);
    return value && value->Text() ? *value->Text() : "";
}

Value& Value::operator[](std::string_view key) {
    if (IsNull()) _data = Entries{};
    // Throws std::bad_variant_access when this is neither null nor a map.
    auto& items = std::get<Entries>(_data).Items;
    for (auto& [name, value] : items)
        if (name == key) return value;
    // Adding another key may move the entries and leave this reference dangling.
    return items.emplace_back(std::string(key), Value()).second;
}

bool Value::Remove(std::string_view key) {
    auto* entries = std::get_if<Entries>(&_data);
    return entries && std::erase_if(entries->Items, [key](const Entry& entry) { return entry.first == key; }) > 0;
}

}
