/*
 * Keeps a local copy of the settings that the server can change, and answers the game's questions
 * from it. At the start it waits for Firebase, takes the service's activated values or else those
 * saved by an earlier run, and then fetches new ones. New values fill the cache, are saved for the
 * next start and set the player's unchosen preferences. The getters read only the cache and the
 * built-in defaults, so they answer at any time, even before the start is finished.
 */
#include "game/backend/RemoteConfigManager.h"

#include "engine/cloud/Cloud.h"
#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/store/Json.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/NpcID.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Settings.h"
#include "game/util/FloatExtensions.h"

REFLECT(Backend::RemoteConfigManager::EnemyOverrideData)
    FIELD(maxHealth)
    FIELD(damage)
END

REFLECT(Backend::RemoteConfigManager, Engine::Component)
END

namespace Backend {

using Engine::Value;
using ::Character::NpcID;
using ::Util::CustomPrefs;

Engine::Ref<RemoteConfigManager> RemoteConfigManager::Instance;

namespace {

// One minute and ten minutes.
constexpr std::int64_t FetchTimeout = 60'000, FetchInterval = 600'000;  // milliseconds
constexpr const char* CacheKey = "CachedRemoteConfig";
constexpr const char* ShownInfoKey = "StartSceneInfoHash";

// What holds until the server has said otherwise. A value's type is that of its key.
const Value& Defaults() {
    // This table also decides what is cached: CacheAll asks the service for just these keys and
    // picks the getter by the type found here. Hence 1.0 and 500.0 are written as doubles.
    static const Value defaults =
        Value::MapOf({{"pvp_enabled", true}, {"chat_enabled", true}, {"gold_drop_multiplier", 1.0}, {"shard_drop_multiplier", 1.0},
            {"bloodstone_drop_multiplier", 1.0}, {"default_tap_to_move", true}, {"default_auto_battle_enabled", false},
            {"start_scene_info_text", ""}, {"enemy_stat_overrides", "{}"}, {"test", "local"}, {"low_memory_threshold", 500.0}});
    return defaults;
}

// Gives null both for a missing key and for a value of another type, so the caller can fall back
// in either case.
template <class T>
const T* Find(const Value& values, const char* key) {
    const Value* value = values.Find(key);
    if (!value) return nullptr;
    if constexpr (std::is_same_v<T, bool>) return value->Bool();
    else if constexpr (std::is_same_v<T, double>) return value->Double();
    else return value->Text();
}

// Must give the same number in every run, as it is compared with one saved earlier.
std::string HashOf(const std::string& text) { return std::to_string(Engine::StableHash(text)); }

}

// --- what others ask ---

template <class T>
T RemoteConfigManager::Get(const char* key) const {
    // Tries the cache, then the defaults, then an empty value. If the cache holds a text under
    // gold_drop_multiplier, the first search yields null and the default 1.0 is used.
    const T* value = Find<T>(_cache, key);
    if (!value) value = Find<T>(Defaults(), key);
    return value ? *value : T();
}

bool RemoteConfigManager::IsPvpEnabled() const { return Get<bool>("pvp_enabled"); }
bool RemoteConfigManager::IsChatEnabled() const { return Get<bool>("chat_enabled"); }
// A factor of -2 becomes 0. With 0.0 as the first argument, not-a-number becomes 0 as well, since
// the comparison fails.
float RemoteConfigManager::GetGoldMultiplier() const { return static_cast<float>(std::max(0.0, Get<double>("gold_drop_multiplier"))); }
float RemoteConfigManager::GetShardMultiplier() const { return static_cast<float>(std::max(0.0, Get<double>("shard_drop_multiplier"))); }
float RemoteConfigManager::GetBloodstoneMultiplier() const {
    return static_cast<float>(std::max(0.0, Get<double>("bloodstone_drop_multiplier")));
}
bool RemoteConfigManager::GetDefaultTapToMove() const { return Get<bool>("default_tap_to_move"); }
bool RemoteConfigManager::GetDefaultAutoBattleEnabled() const { return Get<bool>("default_auto_battle_enabled"); }
std::string RemoteConfigManager::GetTestValue() const { return Get<std::string>("test"); }
int RemoteConfigManager::GetLowMemoryThreshold() const {
    // Clamped before rounding, so that the result fits an int, which ends at 2,147,483,647.
    return ::Util::ExtensionMethods::FloatExtensions::RoundToInt(
        static_cast<float>(std::clamp(Get<double>("low_memory_threshold"), 0.0, 1e9)));
}

bool RemoteConfigManager::HasEnemyOverrides(NpcID npc) const { return _enemyOverrides.Find(npc) != nullptr; }
RemoteConfigManager::EnemyOverrideData RemoteConfigManager::GetEnemyOverrides(NpcID npc) const { return _enemyOverrides.Get(npc); }

std::string RemoteConfigManager::GetStartScenePopupInfo() const { return Get<std::string>("start_scene_info_text"); }
bool RemoteConfigManager::ShouldShowStartSceneInfo() const {
    const std::string text = GetStartScenePopupInfo();
    // A changed text has another hash and is shown again, while an empty one is never shown.
    return !text.empty() && CustomPrefs::GetString(ShownInfoKey) != HashOf(text);
}
void RemoteConfigManager::MarkStartSceneInfoAsShown() {
    CustomPrefs::SetString(ShownInfoKey, HashOf(GetStartScenePopupInfo()));
    CustomPrefs::Save();
}

void RemoteConfigManager::ApplyPrefsDefaults() {
    // Leaves alone what the player has chosen himself.
    if (!::Settings::TapToMove.IsChosen()) ::Settings::TapToMove.Set(GetDefaultTapToMove());
    if (!::Settings::AutoBattle.IsChosen()) ::Settings::AutoBattle.Set(GetDefaultAutoBattleEnabled());
    CustomPrefs::Save();
}

// Order of the comparisons: not-a-number becomes the smallest.
void RemoteConfigManager::EnemyOverrideData::Validate() {
    // 50 becomes 10 and 0 becomes 0.1. Not-a-number passes through min unchanged, then fails the
    // comparison in max, which returns 0.1.
    for (float* multiplier : {&maxHealth, &damage}) *multiplier = std::max(0.1f, std::min(*multiplier, 10.f));
}
std::string RemoteConfigManager::EnemyOverrideData::ToString() const {
    return Engine::Format("EnemyOverrideData(maxHealth: {0}, damage: {1})", maxHealth, damage);
}

// --- asking the server ---

void RemoteConfigManager::OnCreated() {
    Component::OnCreated();
    if (!ClaimInstance(Instance)) return;
}

void RemoteConfigManager::OnStarted() {
    Component::OnStarted();
    // A second copy of the component didn't become the instance and must not start a routine of
    // its own.
    if (Instance.Get() == this) StartRoutine(StartUp());
}

Engine::Routine RemoteConfigManager::StartUp() {
    // Has to finish first, because it sets the service that the fetch uses.
    co_await InitAsync();
    co_await FetchAndActivateAsync();
}

Engine::Routine RemoteConfigManager::InitAsync() {
    co_await Engine::Until([] { return FirebaseWrapper::Instance && FirebaseWrapper::Instance->Initialized(); });
    co_await Engine::RealSeconds(0.2);
    _service = Engine::Cloud::Configuration();
    std::map<std::string, Value> defaults;
    for (const auto& [key, value] : Defaults().EntriesOfMap()) defaults[key] = value;
    _service->SetDefaults(std::move(defaults));
    _service->SetSettings(FetchTimeout, FetchInterval);
    const auto activation = _service->Activate();
    co_await activation;
    // If nothing was activated, the copy saved by an earlier run is taken instead.
    if (activation.Result()) {
        CacheAll();
        SaveConfigToPlayerPrefs();
    } else LoadConfigFromPlayerPrefs();
    // Set even when no saved copy could be read; the getters then fall back to the defaults.
    _isInitialized = true;
}

Engine::Routine RemoteConfigManager::FetchAndActivateAsync() {
    // The flag stays set across the wait below, so a second call in the meantime ends at once
    // instead of fetching in parallel.
    if (_isBusy) co_return;
    _isBusy = true;
    const auto fetch = _service->FetchAndActivate();
    co_await fetch;
    // Without an answer the last values hold. Nobody has to know.
    const bool hasNewValues = !fetch.Error() && fetch.IsDone() && fetch.Result();
    if (hasNewValues) {
        CacheAll();
        SaveConfigToPlayerPrefs();
        // After CacheAll, since the preferences take their defaults from the refreshed cache.
        ApplyPrefsDefaults();
    }
    _isBusy = false;
}

void RemoteConfigManager::CacheAll() {
    _cache = Value::EmptyMap();
    for (const auto& [key, value] : Defaults().EntriesOfMap()) {
        // Bool() and Double() return pointers, so these tests ask for the type and not the value:
        // a default of false still takes the first branch.
        if (value.Bool()) _cache[key] = _service->GetBool(key);
        else if (value.Double()) _cache[key] = _service->GetDouble(key);
        else _cache[key] = _service->GetText(key);
    }
    // Reads its text from the cache, so the cache must be filled by now.
    CacheEnemyOverrides();
}

void RemoteConfigManager::CacheEnemyOverrides() {
    // Cleared first, so an empty or unreadable text from the server also removes the earlier
    // overrides.
    _enemyOverrides.Clear();
    const std::string text = Get<std::string>("enemy_stat_overrides");
    if (text.empty()) return;
    try {
        Engine::OrderedMap<std::string, EnemyOverrideData> overrides;
        // Parsed into a local map, so a broken text raises its error before any enemy has been
        // changed.
        Engine::ReadJson(text, overrides);
        for (auto& [name, data] : overrides) {
            const auto npc = Engine::ParseEnum<NpcID>(name);
            // A name this build doesn't know is skipped, and the other enemies keep their
            // overrides.
            if (!npc) continue;
            // Before storing, so whoever asks gets factors between 0.1 and 10.
            data.Validate();
            _enemyOverrides[*npc] = data;
        }
    } catch (const Engine::Error&) {
        // The enemies stay as they were designed.
    }
}

void RemoteConfigManager::SaveConfigToPlayerPrefs() {
    CustomPrefs::SetString(CacheKey, _cache.ToJson());
    CustomPrefs::Save();
}

bool RemoteConfigManager::LoadConfigFromPlayerPrefs() {
    try {
        Value cache = Value::FromJson(CustomPrefs::GetString(CacheKey, "{}"));
        // With nothing saved, the fallback text gives an empty map, and the present cache is left
        // as it is.
        if (cache.EntriesOfMap().empty()) return false;
        // Replaced only once the saved text has been parsed and found to have entries.
        _cache = std::move(cache);
        CacheEnemyOverrides();
        return true;
    } catch (const Engine::Error&) {
        return false;
    }
}

}
