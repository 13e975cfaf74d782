#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <string>

namespace Engine {
class Texture;
}

namespace Core {

// Lives from the boot scene to the end of the run: sets frame rate and cursor, leaves a breadcrumb for every scene change, and
// brings up the title once its fonts and texts are there.
class Bootstrap : public Engine::Component {
public:
    static Engine::Ref<Bootstrap> Instance;
    static std::string SCENE_TO_LOAD;
    // As players know it; whoever makes the game may open another scene first.
    static bool OpensWithTitle();

    void LoadStartScene();
    Engine::Routine LoadStartSceneRoutine();
    static void Init();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnApplicationQuit() override;

private:
    void OnSceneLoaded(std::string name);
    void OnSceneUnloaded(std::string name);
    void OnActiveSceneChanged(std::string name);

    Engine::Asset<Engine::Texture> _cursorTexture;

    REFLECTED
};

// Opens the boot scene: the program starts with as little as possible.
class FirstScene : public Engine::Component {
protected:
    void OnStarted() override;

private:
    std::string _bootSceneReference;

    REFLECTED
};

}

namespace Util {

// Keeps its object across scene loads.
class DoNotDestroyOnLoad : public Engine::Component {
protected:
    void OnCreated() override;

    REFLECTED
};

}
