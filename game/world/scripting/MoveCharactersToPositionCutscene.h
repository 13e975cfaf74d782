#pragma once
#include "game/character/MovementSpeed.h"
#include "game/presentation/CameraController.h"
#include "game/world/scripting/Cutscene.h"

#include <vector>

namespace Character {
class Character;
}
namespace Character::StateMachine {
class State;
}

namespace World::Cutscenes {

// Who walks where.
struct CharacterMovementTarget {
    bool UsePlayer = false;  // in place of the character
    Engine::Ref<::Character::Character> Character;
    Engine::Ref<Engine::Object> Target;
    ::Character::MovementSpeed MovementSpeed = ::Character::MovementSpeed::NormalWalk;
    bool UsePathing = true;
    bool SetIdleOnFinsh = true;  // else he goes on with what he usually does
    bool FinishedMovement = false;

    Engine::Ref<::Character::Character> GetCharacter() const;
};

// Several people walk to their places; over when the last one is there.
class MoveCharactersToPositionCutscene : public Cutscene {
public:
    MoveCharactersToPositionCutscene() : _ease(Engine::Ease::InOutQuad) {}

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    Engine::Routine Walk();
    void MoveCamera();
    void OnFinishedMoving(Engine::Shared<::Character::StateMachine::State> state);

    bool _moveCameraToFirstCharacter = true, _useTargetOrthoSize = true, _useCameraPresetForOrtho = true;
    ::CameraStuff::CameraPresetID _cameraPreset = ::CameraStuff::CameraPresetID::Dialogue;
    float _customOrtho = 0, _cameraMoveDuration = 2;
    Engine::Ease _ease;
    std::vector<CharacterMovementTarget> _characterMovementTargets;

    REFLECTED
};

}
