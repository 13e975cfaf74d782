/*
 * Keeps the settings in one map in memory, which Install loads and Flush writes back as JSON. The
 * getters read only that map, and changes raise hasChanged, without which Flush leaves the file
 * alone. Install throws away whatever was set before it, so it has to run first.
 */
#include "engine/store/Preferences.h"

#include "engine/object/Guard.h"
#include "engine/store/Files.h"
#include "engine/store/Value.h"

namespace Engine {

static constexpr const char* FileName = "preferences.json";
static Value values;
static bool hasChanged = false;

static void Set(const std::string& key, Value value) {
    values[key] = std::move(value);
    hasChanged = true;
}

std::int32_t Preferences::GetInt(const std::string& key, std::int32_t otherwise) {
    const Value* value = values.Find(key);
    if (!value) return otherwise;
    // The default is for absent keys alone: a stored text or double gives 0.
    return value->Integer() ? static_cast<std::int32_t>(*value->Integer()) : 0;
}
float Preferences::GetFloat(const std::string& key, float otherwise) {
    const Value* value = values.Find(key);
    if (!value) return otherwise;
    // Integers aren't converted: after SetInt with 3 this gives 0.
    return value->Double() ? static_cast<float>(*value->Double()) : 0.0f;
}
std::string Preferences::GetText(const std::string& key, const std::string& otherwise) {
    const Value* value = values.Find(key);
    if (!value) return otherwise;
    return value->Text() ? *value->Text() : "";
}
void Preferences::SetInt(const std::string& key, std::int32_t value) { Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Set(key, value); }
void Preferences::SetText(const std::string& key, const std::string& value) { Set(key, value); }
bool Preferences::Has(const std::string& key) { return values.Find(key) != nullptr; }
// With |= an absent key doesn't clear the mark of an earlier unsaved change.
void Preferences::Delete(const std::string& key) { hasChanged |= values.Remove(key); }
void Preferences::DeleteAll() {
    values = Value::EmptyMap();
    hasChanged = true;
}

void Preferences::Flush() {
    if (!hasChanged) return;
    Files::WriteSafely(FileName, values.ToJson());
    // Comes after the write, so that a write that throws leaves the change marked as unsaved.
    hasChanged = false;
}

void Preferences::Install() {
    values = Value::EmptyMap();
    hasChanged = false;
    if (!Files::Exists(FileName)) return;
    Guard(
        [] {
            // Read into a local and checked first: if anything here throws, values is still the
            // empty map.
            Value read = Value::FromJson(Files::ReadAll(FileName));
            if (!read.IsMap()) throw FormatError("the preferences are no list of settings");
            values = std::move(read);
        },
        [] { return "reading the preferences"; });
}

}
