#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Util::Culling {

// One sphere in the world whose owner wants to know whether the player sees it. In a scene without a manager everything is seen.
class CullingComponent : public Engine::SharedObject {
public:
    ~CullingComponent() override;

    // Tells the owner at once that it is registered, still invisible, and at the end of the frame what is really seen.
    void Setup(Engine::Vector3 position, float radius, Engine::Callback<void(bool)> onCullingStateChanged,
        Engine::Callback<void()> onCullingSetup = {});
    void UpdatePositionAndRadius(Engine::Vector3 position, float radius);
    void CleanUp();
    bool IsVisible() const { return _isVisible; }
    int Index() const { return _index; }  // -1: not registered

    // For the manager.
    void OnCullingStateChanged(bool isVisible);
    void OnCullingIndexChanged(int index);

private:
    void ForceUpdateVisibilityAtEndOfFrame();
    void ForceUpdateVisibility();

    Engine::Callback<void(bool)> _onCullingStateChanged;
    int _index = -1;
    bool _isVisible = false;
    Engine::RoutineHandle _forcedUpdateOnEndOfFrameRoutine;
};

}
