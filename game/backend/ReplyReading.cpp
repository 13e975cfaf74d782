/*
 * Turns the backend's loosely typed values into the types the game works with, and decides what
 * becomes of a field that is absent or of the wrong kind. DocumentFields looks each field up
 * through one Find, so null and missing are the same to all its readers, and the strict ones end
 * in one Refuse, whose error names document and field. It holds only a reference to the document,
 * which must outlive it and the texts handed out by reference.
 */
#include "game/backend/ReplyReading.h"

#include "engine/object/Format.h"
#include "game/util/TimeExtensions.h"

#include <charconv>

namespace Backend {

using Engine::Value;

std::string TextFormOf(const Value& value) { return value.Text() ? *value.Text() : value.ToJson(); }

// The text must be a number to its last character: "12" gives 12, while "12.5", "12 " and an empty
// text give none, and so does a number too big for T. Going through the text lets 12 and "12" both
// pass.
template <class T>
static std::optional<T> WholeNumber(const Value* value) {
    if (!value) return std::nullopt;
    const std::string text = TextFormOf(*value);
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::optional<Engine::DateTime> TimeOf(const Value& value) {
    const auto seconds = WholeNumber<std::int64_t>(value.Find("_seconds"));
    const auto nanoseconds = WholeNumber<std::int32_t>(value.Find("_nanoseconds"));
    if (!seconds || !nanoseconds) return std::nullopt;
    try {
        return ::Util::ExtensionMethods::DateTimeExtensions::FromFirebaseTime(*seconds, *nanoseconds);
    } catch (const Engine::OutOfRangeError&) {
        return std::nullopt;
    }
}

const Value* DocumentFields::Find(std::string_view key) const {
    const Value* value = _document.Document.Find(key);
    return value && !value->IsNull() ? value : nullptr;
}
void DocumentFields::Refuse(std::string_view key, const char* problem) const {
    throw Engine::FormatError(Engine::Format("document {0}: \"{1}\" {2}", _document.Id, key, problem));
}

const Value& DocumentFields::Needed(std::string_view key) const {
    const Value* value = Find(key);
    if (!value) Refuse(key, "is missing");
    return *value;
}
const std::string& DocumentFields::Text(std::string_view key) const {
    const std::string* text = Needed(key).Text();
    if (!text) Refuse(key, "is no text");
    return *text;
}
std::int64_t DocumentFields::Integer(std::string_view key) const {
    const std::int64_t* number = Needed(key).Integer();
    if (!number) Refuse(key, "is no whole number");
    return *number;
}
Engine::DateTime DocumentFields::Time(std::string_view key) const {
    const auto time = TimeOf(Needed(key));
    if (!time) Refuse(key, "is no time");
    return *time;
}

// Only absence is forgiven: a field that is there but of another kind still raises.
std::string DocumentFields::OptionalText(std::string_view key) const { return Find(key) ? Text(key) : ""; }
std::int64_t DocumentFields::OptionalInteger(std::string_view key) const { return Find(key) ? Integer(key) : 0; }
int DocumentFields::OptionalInt32(std::string_view key) const {
    const std::int64_t number = OptionalInteger(key);
    // Checked before the cast, which would turn 2147483648 into -2147483648.
    if (!std::in_range<int>(number)) Refuse(key, "is too large");
    return static_cast<int>(number);
}

std::string DocumentFields::TextIfAny(std::string_view key) const {
    const Value* value = Find(key);
    return value && value->Text() ? *value->Text() : "";
}
float DocumentFields::NumberIfAny(std::string_view key) const {
    const Value* value = Find(key);
    // A list or map gives 0 without an error, but a text still has to pass Read, which raises when
    // it doesn't fit.
    return value && (value->Integer() || value->Double() || value->Text()) ? Read<float>(*value) : 0;
}

}
