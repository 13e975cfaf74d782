/*
 * Holds rules for chances, levels, titles and ranges, which keep no state, and a few services that
 * reach the engine or the stored settings. The one shared variable is a flag for unused assets:
 * queueing sets it, and consuming clears it and releases them. Several requests before that moment
 * therefore cost one release.
 */
#include "game/core/HelperMethods.h"

#include "engine/object/Application.h"
#include "engine/object/Format.h"
#include "engine/object/Guid.h"
#include "engine/object/Random.h"
#include "engine/object/Startup.h"
#include "engine/object/Type.h"
#include "engine/scene/AssetStore.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/util/FloatExtensions.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

namespace Util {

using namespace ::Util::ExtensionMethods::FloatExtensions;

static bool isUnloadQueued = false;

void HelperMethods::Init() { isUnloadQueued = false; }
static const Engine::Startup reset(Engine::StartupWave::Resets, &HelperMethods::Init);

bool HelperMethods::RollChance(float chance, const std::string& log) {
    const float roll = Engine::Random::Value();
    // A chance of about 0 or less loses even against a roll of 0. Otherwise an equal roll wins:
    // with chance 0.25 a roll of 0.25 wins and 0.3 loses.
    const bool result = !ApproximatelyLessThanOrEqualTo(chance, 0) && ApproximatelyLessThanOrEqualTo(roll, chance);
    if (!log.empty())
        Analytics::LogToCrashlytics(Engine::Format("Rolled chance: {0}, Roll: {1}, Result: {2}, Source: {3}", chance, roll, result, log));
    return result;
}

float HelperMethods::GetCumulativeProbability(const std::vector<float>& probabilities) {
    float none = 1;
    // Treats the events as independent: 0.5 and 0.5 leave 0.25 for none, so the result is 0.75. An
    // empty list gives 0.
    for (const float probability : probabilities) none *= 1 - probability;
    return 1 - none;
}

int HelperMethods::GetHpPerLevel(int level) { return level <= 10 ? 30 : level <= 20 ? 60 : 120; }
float HelperMethods::CalculateTotalLevelHpGain(int level) {
    if (level <= 0) return 0;
    // The bands must match GetHpPerLevel. Level 23 gives 30 * 10 + 60 * 10 + 120 * 3 = 1260.
    return static_cast<float>(30 * std::min(level, 10) + 60 * std::clamp(level - 10, 0, 10)) +
        120.0f * static_cast<float>(std::max(level - 20, 0));
}

std::string HelperMethods::FormatTitleForDisplay(const std::string& title) {
    if (title == "DEV") return "<#FF5500>[<b>DEV</b>]</color> ";
    if (title == "MOD") return "<#00AAFF>[<b>MOD</b>]</color> ";
    // Titles come from other players' records.
    return "[" + (title.find('<') == std::string::npos ? title : ExtensionMethods::StringExtensions::NoParse(title)) + "] ";
}

// Nearly equal ends give 0 instead of a division by almost nothing. From 10 to 20, the value 25
// gives 1.5.
float HelperMethods::InverseLerpUnclamped(float a, float b, float value) { return ApproximatelyEqual(a, b) ? 0 : (value - a) / (b - a); }
std::string HelperMethods::GetRangeString(std::pair<int, int> range) {
    return range.first == range.second ? std::to_string(range.first) : std::to_string(range.first) + " - " + std::to_string(range.second);
}

std::string HelperMethods::GetDeviceId() {
    if (!CustomPrefs::HasKey("Device ID")) {
        CustomPrefs::SetString("Device ID", Engine::Guid::New().ToText());
        // Saved at once, so that the next start finds the same id.
        CustomPrefs::Save();
    }
    return CustomPrefs::GetString("Device ID");
}

std::vector<const Engine::Type*> HelperMethods::GetTypesEndingWith(const std::string& name) { return Engine::Type::FindByEnding(name); }

void HelperMethods::QueueUnloadUnusedAssets() { isUnloadQueued = true; }
Engine::Task<> HelperMethods::ConsumeUnloadUnusedAssets() {
    // The flag falls before the wait, so a request made during the release is kept for the next
    // call.
    if (std::exchange(isUnloadQueued, false)) co_await UnloadUnusedAssets();
}
Engine::Task<> HelperMethods::UnloadUnusedAssets() {
    Engine::AssetStore::ReleaseUnused();
    co_return;
}

void HelperMethods::ExitGame() { Engine::Application::EndAtOnce(); }

}
