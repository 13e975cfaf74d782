#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "engine/object/Shared.h"

class CharacterTrigger;
class SaveDataDTO;
namespace Character {
class Character;
}
namespace Engine {
class PersistentGuid;
struct Guid;
}

namespace World {

// A shrine: a place to rest, and to return to. It is found by walking up to it, and stays found.
class MaridMonument : public Engine::Component {
public:
    // Where the player rested last; none before his first rest, or when it isn't there any more.
    static Engine::Ref<MaridMonument> GetLastVisitedMaridMonument();
    // Of those that the player found.
    static Engine::Ref<MaridMonument> GetClosestUnlockedMaridMonument(Engine::Vector2 position);

    const Engine::Guid& ID() const;
    // Where travellers arrive.
    Engine::Vector3 SpawnPosition() const { return _spawnPoint->Position(); }
    bool IsUnlocked() const { return _isUnlocked; }
    void Unlock();

protected:
    void OnStarted() override;

private:
    void OnCharacterEnter(Engine::Ref<::Character::Character> character);
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);
    void UpdateLook();

    mutable Engine::Ref<Engine::PersistentGuid> _id;
    Engine::Ref<Engine::Object> _lockedRoot, _unlockedRoot;
    Engine::Ref<CharacterTrigger> _unlockTrigger;
    Engine::Ref<Engine::Object> _spawnPoint;
    bool _isUnlocked = false;

    REFLECTED
};

}
