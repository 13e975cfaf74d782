#pragma once
#include "game/character/Player.h"

namespace Character {

// Stands in for the player during a dungeon run.
class DungeonPlayer : public Player {
protected:
    // The run has a record of its own.
    void LoadSaveData(Engine::Shared<SaveDataDTO>) override {}
    void SaveData(Engine::Shared<SaveDataDTO>) override {}

private:
    void AnnounceLevel(int) override {}  // the run's levels are its own affair

    REFLECTED
};

}
