#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "game/core/InputBlocking.h"
#include "game/ui/framework/HiddenHud.h"

namespace Engine {
class Animator;
class ParticleSystem;
class SpriteRenderer;
}

namespace World {

enum class BelltowerBuff;

// A bell that the player rings for a blessing. He has one at a time; in a dungeon chance decides which one it is. Its movement "RingBell"
// calls AdvanceRingBellRoutine four times, by a BelltowerAnimatorEventsHandler; the last time the camera is back with the player.
class Belltower : public Engine::Component {
public:
    Belltower();

    void RingBell();
    bool IsRinging() const { return _isRinging; }
    // Whoever waits for the bell hears of it.
    void SetIsRinging(bool isRinging);
    // The bell has swung once more.
    void AdvanceRingBellRoutine() { _advanceRingBellRoutine = true; }

protected:
    void OnDisabled() override;

private:
    void DrawBuff();
    Engine::Routine RingToTheEnd();
    Engine::Routine Ring();
    Engine::Routine WaitForSwing();
    void TakeScreen();
    void GiveCameraBack();
    void EndScene();
    void ShowLight(bool isOn);

    Engine::Ref<Engine::Animator> _animator, _afterImageAnimator;
    float _afterImageDelay = 0.1f;
    Engine::Ref<Engine::Object> _lookAtTransform;
    Engine::Ref<Engine::SpriteRenderer> _lightRay;
    Engine::Ref<Engine::ParticleSystem> _lightParticles;
    BelltowerBuff _buff;

    bool _isRinging = false, _advanceRingBellRoutine = false;
    bool _hasCamera = false;
    Engine::Ref<Engine::Object> _cameraTarget;  // before it came here
    ::Util::InputBlocking::Scope _input;
    ::UI::HiddenHud _hud;

    REFLECTED
};

// Stands on what moves, below the tower.
class BelltowerAnimatorEventsHandler : public Engine::Component {
public:
    void Advance();

    REFLECTED
};

}
