#pragma once
#include "engine/object/Ref.h"
#include "engine/scene/PersistentGuid.h"
#include "game/world/scripting/CustomAction.h"

#include <vector>

namespace Character {
class Enemy;
enum class NpcID;
}

namespace World::Actions {

// As if the player had never met them, also those that aren't loaded. Who is there stays.
class ResetEnemiesAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    std::vector<Engine::GuidReference> enemyGuids;
    std::vector<::Character::NpcID> defeatedNpcIdsToReset;

    REFLECTED
};

// He comes back, if he can.
class RespawnEnemyAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Ref<::Character::Enemy> _enemy;
    bool _allowCutscene = true;
    float _fadeInDuration = 1;
    bool _setDurationToZeroIfNotVisible = true;

    REFLECTED
};

}
