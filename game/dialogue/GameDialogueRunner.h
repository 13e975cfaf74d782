#pragma once
#include "engine/object/Component.h"
#include "game/input/IGameInputPriorityController.h"

// Runs the talks of the game. While one runs it has the player's keys.
class GameDialogueRunner : public Engine::Component, public ControllerSupport::IGameInputPriorityController {
public:
    // A talk runs now; or also, it is about to.
    bool IsDialogueRunning() const { return _isRunning; }
    static bool IsDialogueScheduledOrRunning() { return false; }
    int InputPriority() const override { return _inputPriority; }

protected:
    void SetRunning(bool isRunning);
    void OnDestroyed() override;

private:
    int _inputPriority = 0;
    bool _isRunning = false;

    REFLECTED
};
