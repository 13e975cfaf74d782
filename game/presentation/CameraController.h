#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

namespace Engine { class Camera; }

namespace CameraStuff {

enum class CameraPresetID { Main = 0, Battle, Dialogue };

// How much of the world is seen in a certain situation.
class CameraPreset {
public:
    float OrthographicSize() const { return _orthographicSize; }
    float _orthographicSize = 0;
};

// Leads the world's camera.
class CameraController : public Engine::Component {
public:
    static Engine::Ref<CameraController> Instance;

    // What the player looks through: for places on the screen and in the world.
    Engine::Ref<Engine::Camera> RealCamera() const;
    // A menu that covers the whole screen spares the phone the world behind it.
    void SetWorldCameraEnabled(bool isEnabled);
    bool IsWorldCameraEnabled() const { return _isWorldCameraEnabled; }

    virtual CameraPreset GetCameraPreset(CameraPresetID /*id*/) const { return {}; }
    virtual Engine::Tween DOOrthographicSize(float /*size*/, float /*duration*/) { return {}; }
    virtual void UpdateBrightness() {}
    static void Init();

protected:
    void OnCreated() override;

private:
    bool _isWorldCameraEnabled = true;

    REFLECTED
};

}
