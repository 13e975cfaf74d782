#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Util::CoroutineManager {

// Runs routines that belong to nobody: they go on across scene loads and test their targets after each wait. The host is a
// hidden object, made at first use.
class CoroutineManager : public Engine::Component {
public:
    static Engine::Ref<CoroutineManager> Instance();
    static Engine::RoutineHandle StartRoutine(Engine::Routine coroutine);
    static void StopRoutine(const Engine::RoutineHandle& coroutine);

    // Calls the action later; the handle takes it back. Zero frames or less call it at once.
    static Engine::RoutineHandle ExecuteInFrames(Engine::Callback<void()> action, int frames = 1);
    static Engine::RoutineHandle ExecuteInSeconds(Engine::Callback<void()> action, float seconds);
    static Engine::RoutineHandle ExecuteEndOfFrame(Engine::Callback<void()> action);

    REFLECTED
};

}
