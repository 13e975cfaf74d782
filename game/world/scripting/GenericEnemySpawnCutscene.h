#pragma once
#include "game/world/scripting/Cutscene.h"

namespace Character {
class Enemy;
}

namespace World::Cutscenes {

// To be built: shows an enemy that appears before the player.
class GenericEnemySpawnCutscene : public World::Cutscenes::Cutscene {
public:
    static Engine::Ref<GenericEnemySpawnCutscene> Instance;
    // Who appears; he comes by Enemy::ForceRespawn.
    Engine::Ref<::Character::Enemy> Boss;
    // An enemy waits for its entrance.
    bool IsAboutToPerform = false;

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override { return Engine::Sequence(); }

    REFLECTED
};

}
