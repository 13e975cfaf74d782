#pragma once
#include "engine/object/Event.h"
#include "engine/object/Scene.h"
#include "engine/routine/Routine.h"

#include <memory>
#include <string>

namespace Engine {

enum class SceneMode {
    Single,  // takes the place of all open scenes
    Additional,
};

struct SceneLoad;

// A scene that is being loaded, or was. Nobody has to keep it.
class SceneHandle {
public:
    SceneHandle() = default;
    explicit SceneHandle(std::shared_ptr<SceneLoad> load) : _load(std::move(load)) {}

    bool IsValid() const { return _load != nullptr; }
    bool IsDone() const;
    bool HasSucceeded() const;
    std::string Error() const;
    float Progress() const;  // 0 to 1
    std::shared_ptr<Scene> GetScene() const;
    auto GetWait() const {
        return Until([handle = *this] { return !handle.IsValid() || handle.IsDone(); });
    }

private:
    friend class SceneLoader;
    std::shared_ptr<SceneLoad> _load;
};

// A scene that is being closed.
class SceneClosing {
public:
    SceneClosing() = default;
    explicit SceneClosing(std::weak_ptr<Scene> scene) : _scene(std::move(scene)) {}
    bool IsDone() const;
    auto GetWait() const {
        return Until([closing = *this] { return closing.IsDone(); });
    }

private:
    std::weak_ptr<Scene> _scene;
};

// Opens and closes scenes. Files and pictures are read on other threads, then objects are built a little each frame, unseen by
// anybody; the scene opens at once, at the start of the loading phase. A single load closes all others completely before the
// first callback of the new scene runs, and ends additional loads that began before it; later ones wait for it.
class SceneLoader {
public:
    // By name ("BootScene") or by path below content/scenes. Higher priorities are built first.
    static SceneHandle Load(const std::string& name, SceneMode mode = SceneMode::Single, int priority = 100);
    // Takes effect in the next loading phase; also ends a load that is still under way.
    static SceneClosing Unload(const SceneHandle& scene);
    static SceneClosing Unload(const std::string& name);
    static bool IsOpen(const std::string& name) { return Scene::Find(name) != nullptr; }
    static bool IsLoading();
    static bool Exists(const std::string& name);

    // Name of the scene; the last one: of the new active scene.
    static Event<std::string> SceneOpened, SceneClosed, ActiveSceneChanged;

    static void Install();
    static void Uninstall();
    // Builds everything that is under way, without regard for the frame. For tests and tools.
    static void FinishAll();
};

}
