#include "game/dialogue/GameDialogueRunner.h"

#include "engine/object/Reflect.h"
#include "game/input/GameInput.h"

REFLECT(GameDialogueRunner, Engine::Component)
    FIELD(_inputPriority)
END

using ControllerSupport::GameInput;

void GameDialogueRunner::SetRunning(bool isRunning) {
    _isRunning = isRunning;
    if (isRunning) GameInput::RegisterPriorityController(this);
    else GameInput::UnregisterPriorityController(this);
}

void GameDialogueRunner::OnDestroyed() {
    GameInput::UnregisterPriorityController(this);
    Component::OnDestroyed();
}
