#pragma once

namespace Engine {

// What happens in one frame, in this order. Modules add their steps once, when the engine starts.
enum class Phase {
    Input,  // devices, then action notifications
    UiEvents,
    FixedTweens,  // each physics step: fixed callbacks, then these four
    Simulation,
    TriggerReports,
    FixedRoutines,
    AfterPhysics,  // once a frame, also when it had no physics step
    Loading,       // finished scene loads take effect: no callback, routine or dispatch is on the stack
    Replies,       // task continuations and backend replies
    Routines,      // routines whose wait is over
    Tweens,
    Animators,
    Cameras,  // after late callbacks and destruction: virtual cameras place the real ones
    Culling,
    Layout,  // layout and text meshes
    Draw,
    EndOfFrame,  // routines that wait for the end of the frame
    Count,
};

// The game's frame, the same with and without a window.
class Loop {
public:
    static void AddStep(Phase phase, void (*step)());
    static void RunFrame();
    // One phase's steps once more, between frames: to see at once what the next frame would show.
    static void Repeat(Phase phase);
    // In a frame at the moment; the phase that runs.
    static bool IsRunning();
    static Phase Current();
    static void ClearSteps();  // tests and the end of the process
};

}
