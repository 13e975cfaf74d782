#pragma once
#include "game/world/scripting/Cutscene.h"

namespace World::Cutscenes {

// Shows an enemy that appears before the player.
class GenericEnemySpawnCutscene : public World::Cutscenes::Cutscene {
public:
    static Engine::Ref<GenericEnemySpawnCutscene> Instance;
    // An enemy waits for its entrance.
    bool IsAboutToPerform = false;

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override { return Engine::Sequence(); }

    REFLECTED
};

}
