#pragma once
#include "engine/routine/Routine.h"
#include "game/character/Player.h"

namespace Character {

// To be built: another player, as his record tells. He stands in duels, and where the player looks at others; he never moves by
// himself and is never saved.
class OnlinePlayer : public Player {
public:
    ::Character::CharacterArchetype CharacterArchetype() const override { return _characterArchetype; }
    void EnterArea(Engine::Ref<::World::Area>) override {}
    void ExitArea(Engine::Ref<::World::Area>) override {}

    // Both are over when his figure is ready.
    Engine::Routine LoadFromOnlineCharacterDTO(::Backend::OnlineCharacterDTO character);
    Engine::Routine ResetOnlinePlayer();

protected:
    void LoadSaveData(Engine::Shared<SaveDataDTO>) override {}
    void SaveData(Engine::Shared<SaveDataDTO>) override {}

private:
    ::Character::CharacterArchetype _characterArchetype{};

    REFLECTED
};

}
