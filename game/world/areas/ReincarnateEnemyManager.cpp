/*
 * Reports the kill count of one configured enemy to the backend after a finished battle that he
 * took part in. OnStarted subscribes to the battle signal, while Instance, set in OnCreated, lets
 * other code ask who he is.
 */
#include "game/world/areas/ReincarnateEnemyManager.h"

#include "engine/object/Reflect.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/core/signals/BattleSignals.h"
#include "game/world/characters/Enemy.h"

REFLECT(World::ReincarnateEnemyManager, Engine::Component)
    FIELD(_enemy)
END

namespace World {

using ::Core::Signals::Signals;
using Handler = ReincarnateEnemyManager;

Engine::Ref<ReincarnateEnemyManager> ReincarnateEnemyManager::Instance;

void ReincarnateEnemyManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void ReincarnateEnemyManager::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnBattleFinished>().AddListener(Engine::Bind<&Handler::OnBattleFinished>(this));
}

void ReincarnateEnemyManager::OnBattleFinished(Engine::Ref<::Battles::BattleController> battle, ::Backend::MatchType) {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    // Battles without him, or a missing backend, send nothing; the outcome of the fight isn't
    // looked at.
    if (_enemy && backend && battle->IsCharacterPartOfBattle(_enemy, true))
        backend->UpdateReincarnateEnemyRecord(_enemy->TimesKilled, {}, {});
}

}
