/*
 * Keeps named flags in one map for the whole process; setting one also announces its key, while
 * Reset clears them silently.
 */
#include "game/core/TempBool.h"

#include "engine/object/Startup.h"
#include "game/core/signals/ScreenSignals.h"

namespace Util {

static std::unordered_map<std::string, bool> tempBooleans;

void TempBool::SetBool(const std::string& key, bool value) {
    tempBooleans[key] = value;
    ::Core::Signals::Signals::Get<::Core::Signals::OnTempBoolChanged>().Dispatch(key);
}
bool TempBool::GetBool(const std::string& key, bool defaultValue) {
    // Looks up without inserting, so asking for an unknown key leaves no entry.
    const auto found = tempBooleans.find(key);
    return found == tempBooleans.end() ? defaultValue : found->second;
}
void TempBool::Reset() { tempBooleans.clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &TempBool::Reset);

}
