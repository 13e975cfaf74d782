#pragma once
#include "engine/object/Component.h"
#include "engine/object/OrderedMap.h"
#include "engine/routine/Routine.h"
#include "engine/store/Value.h"

#include <string>

namespace Character {
enum class NpcID;
}
namespace Engine {
class RemoteConfiguration;
}

namespace Backend {

// Switches and numbers that the makers can change without a new version. The last ones that came are kept for starts without
// network; until any came, the built-in ones hold.
class RemoteConfigManager : public Engine::Component {
public:
    // By how much an enemy is stronger or weaker than designed, from 0.1 to 10.
    class EnemyOverrideData {
    public:
        void Validate();
        std::string ToString() const;

        float maxHealth = 1, damage = 1;
    };

    static Engine::Ref<RemoteConfigManager> Instance;

    bool IsInitialized() const { return _isInitialized; }
    bool Busy() const { return _isBusy; }  // asking the server

    bool IsPvpEnabled() const;
    bool IsChatEnabled() const;
    // Of what won fights drop. Never below 0.
    float GetGoldMultiplier() const;
    float GetShardMultiplier() const;
    float GetBloodstoneMultiplier() const;
    // What new players begin with.
    bool GetDefaultTapToMove() const;
    bool GetDefaultAutoBattleEnabled() const;
    std::string GetTestValue() const;
    int GetLowMemoryThreshold() const;  // megabytes
    bool HasEnemyOverrides(::Character::NpcID npc) const;
    EnemyOverrideData GetEnemyOverrides(::Character::NpcID npc) const;

    // A text of the makers for the title screen. Each new one is shown once.
    std::string GetStartScenePopupInfo() const;
    bool ShouldShowStartSceneInfo() const;
    void MarkStartSceneInfoAsShown();

    // Gives the player's settings their first values; those he has set stay.
    void ApplyPrefsDefaults();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine StartUp();
    Engine::Routine InitAsync();
    Engine::Routine FetchAndActivateAsync();
    void CacheAll();
    void CacheEnemyOverrides();
    void SaveConfigToPlayerPrefs();
    bool LoadConfigFromPlayerPrefs();
    template <class T>
    T Get(const char* key) const;

    Engine::Shared<Engine::RemoteConfiguration> _service;
    Engine::Value _cache;  // a map
    Engine::OrderedMap<::Character::NpcID, EnemyOverrideData> _enemyOverrides;
    bool _isInitialized = false, _isBusy = false;

    REFLECTED
};

}
