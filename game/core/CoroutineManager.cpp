/*
 * Runs routines and delayed actions on one shared host object that survives scene loads. The
 * Execute functions wrap an action in a small routine that waits first and then calls it, and
 * StartRoutine hands that routine to the host, which Instance makes when there is none.
 */
#include "game/core/CoroutineManager.h"

#include "engine/object/Reflect.h"

REFLECT(Util::CoroutineManager::CoroutineManager, Engine::Component)
END

namespace Util::CoroutineManager {

static Engine::Ref<CoroutineManager> instance;

Engine::Ref<CoroutineManager> CoroutineManager::Instance() {
    if (instance) return instance;
    auto host = Engine::Object::Create("CoroutineManager");
    host->SetHidden(true);
    host->SurviveSceneLoads();
    return instance = host->Add<CoroutineManager>();
}

Engine::RoutineHandle CoroutineManager::StartRoutine(Engine::Routine coroutine) {
    // The cast picks the component's own StartRoutine. Without it the static function of the same
    // name would be found and call itself without end.
    return static_cast<Engine::Component&>(*Instance()).StartRoutine(std::move(coroutine));
}
// Works through the handle alone, so stopping a routine never creates the host.
void CoroutineManager::StopRoutine(const Engine::RoutineHandle& coroutine) { coroutine.Stop(); }

// The action is taken by value, here and in the two routines below, because the routine outlives
// the call that made it; a reference would point to something gone after the first wait.
static Engine::Routine AfterFrames(Engine::Callback<void()> action, int frames) {
    for (int i = 0; i < frames; ++i) co_await Engine::NextFrame();
    action();
}
static Engine::Routine AfterSeconds(Engine::Callback<void()> action, float seconds) {
    co_await Engine::Seconds(static_cast<double>(seconds));
    action();
}
static Engine::Routine AtEndOfFrame(Engine::Callback<void()> action) {
    co_await Engine::EndOfFrame();
    action();
}

Engine::RoutineHandle CoroutineManager::ExecuteInFrames(Engine::Callback<void()> action, int frames) {
    return StartRoutine(AfterFrames(std::move(action), frames));
}
Engine::RoutineHandle CoroutineManager::ExecuteInSeconds(Engine::Callback<void()> action, float seconds) {
    return StartRoutine(AfterSeconds(std::move(action), seconds));
}
Engine::RoutineHandle CoroutineManager::ExecuteEndOfFrame(Engine::Callback<void()> action) {
    return StartRoutine(AtEndOfFrame(std::move(action)));
}

}
