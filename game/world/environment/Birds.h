#pragma once
#include "engine/object/Asset.h"
#include "engine/routine/Routine.h"
#include "game/util/PooledObject.h"

#include <vector>

class CharacterTrigger;
namespace Character {
class Character;
}
namespace Engine {
class Template;
}

namespace World {

// A bird that crosses the screen.
class Bird : public Util::Pooling::PooledObject {
public:
    Engine::Vector3 Direction;
    float Speed = 0;
    // Another way, and as fast as it likes.
    void GenerateNewSettings();

private:
    std::vector<Engine::Vector3> _validDirections{{1, -1, 0}, {-1, -1, 0}};
    Engine::Vector2 _maxDeviation{0.1f, 0.1f};
    float _minSpeed = 1, _maxSpeed = 2;

    REFLECTED
};

// Lets birds fly over the player now and then, while he is in its area.
class BirdSpawner : public Engine::Component {
protected:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void OnCharacterEnter(Engine::Ref<::Character::Character> character);
    void OnCharacterExit(Engine::Ref<::Character::Character>) { StopRoutine(_spawnRoutine); }
    Engine::Routine SpawnBirds();
    void SpawnBird();

    Engine::Ref<CharacterTrigger> _characterTrigger;
    std::vector<Engine::Asset<Engine::Template>> _birds;
    float _spawnCheckIntervalInSeconds = 1, _spawnChance = 0.1f;
    std::vector<Engine::Ref<Bird>> _activeBirds;
    Engine::RoutineHandle _spawnRoutine;

    REFLECTED
};

}
