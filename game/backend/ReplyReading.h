#pragma once
// For this folder's .cpp files: how records come out of what the backend sent.
#include "engine/cloud/CloudQuery.h"
#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/store/Json.h"

#include <string>
#include <vector>

namespace Backend {

// A section becomes a record, as JSON would. Raises an error when they don't fit.
template <class T>
T Read(const Engine::Value& section) {
    T record{};
    Engine::ReadJson(section.ToJson(), record);
    return record;
}
// The same for each entry; those that are null are left out.
template <class T>
std::vector<T> ReadList(const Engine::Value& section) {
    const auto* entries = section.AsList();
    if (!entries) throw Engine::FormatError("a list is needed");
    std::vector<T> records;
    for (const auto& entry : *entries)
        if (!entry.IsNull()) records.push_back(Read<T>(entry));
    return records;
}

// A text as it stands, anything else as JSON has it.
std::string TextFormOf(const Engine::Value& value);
// {"_seconds": ..., "_nanoseconds": ...}, in UTC. None for anything else, and for times beyond the calendar.
std::optional<Engine::DateTime> TimeOf(const Engine::Value& value);

// The fields of a live document. Null counts as missing. Each raises an error when the field isn't what it must be; the last
// two only look for what they can use.
class DocumentFields {
public:
    explicit DocumentFields(const Engine::DocumentChange& document) : _document(document) {}

    const Engine::Value& Needed(std::string_view key) const;
    const std::string& Text(std::string_view key) const;
    std::int64_t Integer(std::string_view key) const;
    Engine::DateTime Time(std::string_view key) const;
    std::string OptionalText(std::string_view key) const;
    std::int64_t OptionalInteger(std::string_view key) const;
    int OptionalInt32(std::string_view key) const;
    std::string TextIfAny(std::string_view key) const;
    float NumberIfAny(std::string_view key) const;

private:
    const Engine::Value* Find(std::string_view key) const;
    [[noreturn]] void Refuse(std::string_view key, const char* problem) const;

    const Engine::DocumentChange& _document;
};

}
