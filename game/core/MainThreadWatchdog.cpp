/*
 * Measures how long the main thread has gone without a heartbeat, and logs one exception when a
 * hang is noticed and another when it is over. The component's callbacks write the heartbeat and
 * the flags into shared; the detached thread that Create starts reads them through Check after
 * each sleep. While the game is paused, unfocused or loading a scene, a long gap is not reported
 * as a hang. Create has to reset the state and beat before the thread starts, or the first look
 * would measure from zero.
 */
#include "game/core/MainThreadWatchdog.h"

#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/scene/SceneLoader.h"
#include "game/core/Analytics.h"

#include <atomic>
#include <mutex>
#include <thread>

REFLECT(Util::MainThreadWatchdog, Engine::Component)
END

namespace Util {

// The thread looks at this until the process has ended, so nothing here has a destructor that runs.
static struct {
    std::atomic<std::int64_t> LastHeartbeat = 0;
    std::atomic<bool> Paused = false, Unfocused = false, LoadingScene = false;
    std::atomic<int> SceneLoadedFrame = -1;
    // Guards the text behind Breadcrumb alone; the other fields are atomics and are read without a
    // lock.
    std::mutex Mutex;
    std::string* Breadcrumb = new std::string();
} shared;

void MainThreadWatchdog::Beat() { shared.LastHeartbeat = Engine::Clock::Current().Nanoseconds(); }

void MainThreadWatchdog::IgnoreHangsUntilSceneLoaded() {
    // A frame number left from an earlier load would let OnFrame end the new exemption at once.
    shared.SceneLoadedFrame = -1;
    shared.LoadingScene = true;
}

void MainThreadWatchdog::SetBreadcrumb(const std::string& breadcrumb) {
    const std::lock_guard lock(shared.Mutex);
    *shared.Breadcrumb = breadcrumb;
}
std::string MainThreadWatchdog::Breadcrumb() {
    const std::lock_guard lock(shared.Mutex);
    return *shared.Breadcrumb;
}

void MainThreadWatchdog::Check(long long& hangMilliseconds) {
    const std::int64_t now = Engine::Clock::Current().Nanoseconds();
    const long long gap = (now - shared.LastHeartbeat) / 1'000'000;
    if (!shared.Paused && !shared.Unfocused && !shared.LoadingScene && gap >= HangThresholdMs) {
        // Zero means that no hang is known yet, so only the first look past the threshold logs.
        // With looks at 10,400, 11,400 and 12,400 ms the first logs 10s, the others only raise the
        // length, and the recovery then says at least 12s.
        if (hangMilliseconds == 0) {
            const std::string breadcrumb = Breadcrumb();
            Analytics::LogExceptionToCrashlytics("MainThreadWatchdog: main thread unresponsive for " + std::to_string(gap / 1000) +
                "s. Blocked in: " + (breadcrumb.empty() ? "unknown" : breadcrumb));
        }
        hangMilliseconds = gap;
    } else if (hangMilliseconds != 0) {
        Analytics::LogExceptionToCrashlytics(
            "MainThreadWatchdog: main thread recovered after at least " + std::to_string(hangMilliseconds / 1000) + "s.");
        hangMilliseconds = 0;
    }
}

void MainThreadWatchdog::Create() {
    SetBreadcrumb("");
    shared.LastHeartbeat = 0;
    shared.Paused = shared.Unfocused = shared.LoadingScene = false;
    shared.SceneLoadedFrame = -1;
    if (!Engine::Application::IsMobile()) return;
    const auto object = Engine::Object::Create("MainThreadWatchdog");
    object->SurviveSceneLoads();
    object->Add<MainThreadWatchdog>();
    Beat();
    std::thread([] {
        long long hangMilliseconds = 0;
        while (true) {
            std::this_thread::sleep_for(std::chrono::milliseconds(CheckIntervalMs));
            Check(hangMilliseconds);
        }
    }).detach();
}
static const Engine::Startup start(Engine::StartupWave::BeforeFirstScene, &MainThreadWatchdog::Create);

void MainThreadWatchdog::OnCreated() {
    Component::OnCreated();
    Engine::SceneLoader::SceneOpened.Add(Engine::Bind<&MainThreadWatchdog::OnSceneLoaded>(this));
}
void MainThreadWatchdog::OnSceneLoaded(std::string) {
    if (shared.LoadingScene) shared.SceneLoadedFrame = Engine::Time::FrameNumber();
}
void MainThreadWatchdog::OnFrame() {
    Component::OnFrame();
    Beat();
    // A scene that opened in frame 200 keeps the exemption for the rest of that frame; frame 201
    // ends it.
    if (shared.SceneLoadedFrame < 0 || Engine::Time::FrameNumber() <= shared.SceneLoadedFrame) return;
    shared.SceneLoadedFrame = -1;
    shared.LoadingScene = false;
}
void MainThreadWatchdog::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    // Beats before the flag falls, or the time spent paused would stand as a gap.
    Beat();
    shared.Paused = paused;
}
void MainThreadWatchdog::OnApplicationFocused(bool focused) {
    Component::OnApplicationFocused(focused);
    Beat();
    shared.Unfocused = !focused;
}

}
