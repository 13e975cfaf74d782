#pragma once
#include "engine/routine/Task.h"
#include "game/character/Player.h"

namespace Character {

// Another player, as his record tells. He stands in duels, where both fighters are such, and he never moves by himself, enters no area and
// is never saved.
class OnlinePlayer : public Player {
public:
    ::Character::CharacterArchetype CharacterArchetype() const override { return _characterArchetype; }
    void EnterArea(Engine::Ref<::World::Area>) override {}
    void ExitArea(Engine::Ref<::World::Area>) override {}

    // Done when his figure is ready. What he can't have is left out of him: unknown skills and items, a second thing for one place, more
    // choices than his level gives.
    Engine::Task<> LoadFromOnlineCharacterDTO(::Backend::OnlineCharacterDTO character);
    // He is free for the next record.
    Engine::Task<> ResetOnlinePlayer();

protected:
    void SetupStates() override { Character::SetupStates(); }
    void LoadSaveData(Engine::Shared<SaveDataDTO>) override {}
    void SaveData(Engine::Shared<SaveDataDTO>) override {}

private:
    void ForgetWhatIsUnearned();
    void TakeBelongings(const ::Backend::OnlineCharacterDTO& character);

    ::Character::CharacterArchetype _characterArchetype{};

    REFLECTED
};

}
