#pragma once
#include "engine/object/Asset.h"
#include "game/util/PooledObject.h"

namespace Engine {
class SoundEvent;
class SpriteRenderer;
}

namespace Character {

class Character;

// One step on one kind of ground: it is heard, and leaves a print that fades.
class Footstep : public Util::Pooling::PooledObject {
public:
    Footstep();
    // Before it is switched on: the player hears his own steps otherwise than those of others.
    void SetCharacter(const Engine::Ref<Character>& character);

protected:
    void OnEnabled() override;
    Engine::Routine ReturnInSecondsRoutine(float seconds) override;

private:
    Engine::Asset<Engine::SoundEvent> _npcSoundEvent, _playerSoundEvent, _currentSoundEvent;
    Engine::Ref<Engine::SpriteRenderer> _imprint;
    float _imprintDefaultAlpha = -1;  // as its template has it; read once
    float _fadeOutTime = 1;

    REFLECTED
};

}
