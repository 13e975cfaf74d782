/*
 * Wraps the engine's preferences and sends a signal after each set. The signal carries the key
 * alone and has a type for each kind of value, so listeners read the value back themselves.
 * Reading, deleting and saving send none.
 */
#include "game/core/CustomPrefs.h"

#include "engine/object/Guard.h"
#include "engine/store/Preferences.h"
#include "game/core/signals/ScreenSignals.h"

namespace Util {

using Engine::Preferences;
using namespace ::Core::Signals;

// The value is stored before the signal goes out, here and in the other setters, so a listener
// that reads the key already gets the new one.
void CustomPrefs::SetInt(const std::string& key, int value) {
    Preferences::SetInt(key, value);
    Signals::Get<OnCustomPrefsIntChanged>().Dispatch(key);
}
int CustomPrefs::GetInt(const std::string& key, int defaultValue) { return Preferences::GetInt(key, defaultValue); }
void CustomPrefs::SetFloat(const std::string& key, float value) {
    Preferences::SetFloat(key, value);
    Signals::Get<OnCustomPrefsFloatChanged>().Dispatch(key);
}
float CustomPrefs::GetFloat(const std::string& key, float defaultValue) { return Preferences::GetFloat(key, defaultValue); }
void CustomPrefs::SetString(const std::string& key, const std::string& value) {
    Preferences::SetText(key, value);
    Signals::Get<OnCustomPrefsStringChanged>().Dispatch(key);
}
std::string CustomPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    return Preferences::GetText(key, defaultValue);
}
// Stored as the whole number 1 or 0, but announced as a bool: listeners for int changes don't hear
// of it, though GetInt can read the same key.
void CustomPrefs::SetBool(const std::string& key, bool value) {
    Preferences::SetInt(key, value ? 1 : 0);
    Signals::Get<OnCustomPrefsBoolChanged>().Dispatch(key);
}
// Only a stored 1 is true; a 2 written with SetInt reads as false. The default takes the same way
// through 1 or 0.
bool CustomPrefs::GetBool(const std::string& key, bool defaultValue) { return Preferences::GetInt(key, defaultValue ? 1 : 0) == 1; }
bool CustomPrefs::HasKey(const std::string& key) { return Preferences::Has(key); }
void CustomPrefs::DeleteKey(const std::string& key) { Preferences::Delete(key); }
void CustomPrefs::DeleteAll() { Preferences::DeleteAll(); }
void CustomPrefs::Save() {
    Engine::Guard(&Preferences::Flush, [] { return "writing the preferences"; });
}

}
