#pragma once
#include "engine/object/Vector.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/routine/Tween.h"
#include "game/character/MovementSpeed.h"
#include "game/character/statemachine/State.h"

#include <optional>
#include <utility>

namespace Engine {
class CapsuleCollider;
class Joystick;
}

namespace Character {
class Player;
}

namespace Character::StateMachine {

class PlayerMovementStateData : public StateData {
public:
    Engine::Ref<Engine::Joystick> joystick;
    MovementSpeed walkSpeed = MovementSpeed::BriskWalk;
    MovementSpeed runSpeed = MovementSpeed::Sprint;

    bool IsValid() const override { return static_cast<bool>(joystick); }
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<PlayerMovementStateData> SetData(Engine::Ref<Engine::Joystick> stick, MovementSpeed walk, MovementSpeed run);

    REFLECTED
};

// The player walks: by joystick, keys or gamepad, sliding along what is in his way; or to where he tapped, around all of it. A tap
// on something that can be used uses it.
class PlayerMovementState : public DataState<PlayerMovementStateData> {
public:
    // Outside of safe areas he hurries.
    static constexpr float UnsafeAreaSpeedMultiplier = 1.3f;

    // Without a choice of the player the makers' one holds.
    static bool TapToMove();
    static void SetTapToMove(bool isOn);

    void Enter() override;
    void Exit() override;

    // Goes there by himself. False when no way leads there, or only to a place further from it than allowed.
    bool MoveWithPathing(Engine::Vector2 position, bool isWorldPosition, bool ignoreInputBlocking, float maxDeviation);
    void StopMoveWithPathing();
    void OnTapToMove(Engine::Vector2 position);

private:
    Engine::Routine FixedUpdate();
    Engine::Routine LateUpdate();
    void Move(Engine::Vector2 input);
    Engine::Vector2 AvoidObjects(Engine::Vector2 direction);
    // Whether something is right ahead, and the way along it.
    std::pair<bool, Engine::Vector2> GetMovementDirectionFromRaycast(Engine::Vector2 position, Engine::Vector2 inputDirection) const;
    void OnPlayerAreaChanged();
    void OnWaypointChanged(int index);
    void OnPathingStopped();
    void TurnToWhatWasTapped();
    void UpdatePlayerAnimatorForPathing();
    Player* OwnerPlayer() const;  // none for other characters
    float SpeedMultiplier() const;

    Engine::NavigationPath _navMeshPath;
    Engine::Tween _pathingTween;
    std::optional<Engine::Vector2> _tappedPlace;  // while he walks there
    float _pathingSpeed = 0;
    bool _pathingInSafeArea = false;
    int _cachedWaypointIndex = 0;
    Engine::Ref<Engine::CapsuleCollider> _capsuleCollider;
    bool _wasLastDirectionAdjusted = false;
    Engine::Vector2 _lastCorrectedDirection;

    REFLECTED
};

}
