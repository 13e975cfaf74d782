#pragma once
#include "engine/object/Component.h"

#include <string>

namespace Util {

// Reports when the game hangs for ten seconds or more, and again when it goes on. A thread of its own looks every second; it is
// the game's only one, and runs on phones only.
class MainThreadWatchdog : public Engine::Component {
public:
    static constexpr int HangThresholdMs = 10000, CheckIntervalMs = 1000;

    // Before the first scene.
    static void Create();
    static void Beat();
    // A long load is no hang. Reports go on one frame after the next scene has loaded.
    static void IgnoreHangsUntilSceneLoaded();

    // What the main thread is busy with. Set it for as long as something blocks, then put the old text back.
    static void SetBreadcrumb(const std::string& breadcrumb);
    static std::string Breadcrumb();

    // One look of the thread; it remembers the length of the hang in between.
    static void Check(long long& hangMilliseconds);

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationFocused(bool focused) override;

private:
    void OnSceneLoaded(std::string scene);

    REFLECTED
};

}
