#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/routine/Tween.h"

#include <optional>
#include <string>
#include <vector>

namespace World::Cutscenes {

// A staged scene. While one runs the rest of the world holds its breath: no input, no fights, no saving. It begins by the name of an
// event (see YarnEventTriggerManager), when the player walks into the trigger beside it, or when somebody calls it.
class Cutscene : public Engine::Component {
public:
    static bool AnyCutsceneRunning();
    static Engine::Event<> OnCutsceneStarted, OnCutsceneStopped;

    // What scripts can call: the event that begins it, and those that it waits for while it runs.
    virtual std::vector<std::string> EventNames() const { return {_yarnEventTriggerName}; }
    bool IsRunning() const;
    // From the beginning, also when it runs.
    void StartCutscene();
    void StopCutscene();
    static void Init();

protected:
    // The whole scene as a sequence; or none, after PlayRoutine. Its end stops the scene, also an error.
    virtual std::optional<Engine::Sequence> StartCinematicSequence() = 0;
    void PlayRoutine(Engine::Routine scene);
    virtual void OnStopped() {}
    // Back to the player.
    static void RestoreCameraToDefaults();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnTriggerEnter(Engine::Ref<Engine::Collider> other) override;
    bool WaitsFor(const Engine::Collider& other) const override;

    std::string _yarnEventTriggerName;
    bool _restoreCameraToDefaultsOnCutsceneStopped = true;

private:
    Engine::Routine PlayToTheEnd(Engine::Routine scene);

    Engine::RoutineHandle _routine;

    REFLECTED
};

// Adds to a sequence what a camera without a place to go may not have.
void Join(Engine::Sequence& sequence, Engine::Tween tween, Engine::Ease ease);

}
