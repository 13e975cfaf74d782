#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace Engine {

// A typed value as the cloud sends it: nothing, bool, 64-bit integer, double, text, list or map. An integer and a double of
// the same size are two different values. Maps keep their order.
class Value {
public:
    using List = std::vector<Value>;
    using Entry = std::pair<std::string, Value>;

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : _data(value) {}
    template <class T>
        requires(std::is_integral_v<T> && !std::is_same_v<T, bool>)
    Value(T value) : _data(static_cast<std::int64_t>(value)) {}
    Value(double value) : _data(value) {}
    Value(float value);  // the shortest double that prints like the float
    Value(std::string value) : _data(std::move(value)) {}
    Value(std::string_view value) : _data(std::string(value)) {}
    Value(const char* value) : _data(std::string(value)) {}
    Value(List value) : _data(std::move(value)) {}
    // Value::MapOf({{"guid", id}, {"success", true}})
    static Value MapOf(std::initializer_list<Entry> entries) { return MapOf(std::vector<Entry>(entries)); }
    static Value MapOf(std::vector<Entry> entries);  // each key once
    static Value EmptyMap() { return MapOf({}); }

    bool IsNull() const { return std::holds_alternative<std::monostate>(_data); }
    // The value as this very type, or none.
    const bool* Bool() const { return std::get_if<bool>(&_data); }
    const std::int64_t* Integer() const { return std::get_if<std::int64_t>(&_data); }
    const double* Double() const { return std::get_if<double>(&_data); }
    const std::string* Text() const { return std::get_if<std::string>(&_data); }
    const List* AsList() const { return std::get_if<List>(&_data); }
    List* AsList() { return std::get_if<List>(&_data); }
    bool IsMap() const { return std::holds_alternative<Entries>(_data); }
    // Integers and doubles alike.
    double Number(double otherwise = 0) const;

    // Maps. Anything else has no entries.
    const std::vector<Entry>& EntriesOfMap() const&;
    const std::vector<Entry>& EntriesOfMap() const&& = delete;  // a loop would walk what is gone
    const Value* Find(std::string_view key) const;
    // "playerA.uid" goes into maps within maps.
    const Value* FindPath(std::string_view dottedPath) const;
    // Adds or replaces; makes a map of a null first.
    Value& operator[](std::string_view key);
    bool Remove(std::string_view key);

    bool operator==(const Value&) const = default;

    std::string ToJson() const;
    // Raises FormatError; nesting is limited, since this is outside input. Many small values take far more memory than their text.
    static Value FromJson(std::string_view text, std::size_t mostValues = SIZE_MAX);

private:
    struct Entries {
        std::vector<Entry> Items;
        bool operator==(const Entries& other) const;
    };
    std::variant<std::monostate, bool, std::int64_t, double, std::string, List, Entries> _data;
};

// The text there, or an empty one when there is none.
std::string TextOf(const Value& map, std::string_view dottedPath);

}
