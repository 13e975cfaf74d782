#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"
#include "game/util/MinMaxFloatByAspectRatio.h"

#include <vector>

namespace Engine {
class Camera;
class VirtualCamera;
}

namespace CameraStuff {

enum class CameraPresetID { Main = 0, Battle, Dialogue };

// How much of the world is seen in a certain situation, on each kind of screen.
class CameraPreset {
public:
    CameraPresetID cameraPresetId{};
    ::Util::MinMaxFloatByAspectRatio orthographicSize, verticalOffset;

    // With the zoom that the player likes.
    float OrthographicSize() const;
    Engine::Vector3 Offset() const;
};

// What the camera looked at, to return there.
struct CameraTargetData {
    Engine::Ref<Engine::Object> Follow;
    float OrthographicSize = 0;
};

// Leads the world's camera. Everybody else moves the view through it.
class CameraController : public Engine::Component {
public:
    static Engine::Ref<CameraController> Instance;

    // What the player looks through: for places on the screen and in the world.
    Engine::Ref<Engine::Camera> RealCamera() const;
    Engine::Ref<Engine::VirtualCamera> VirtualCamera() const { return _virtualCamera; }
    // A menu that covers the whole screen spares the phone the world behind it.
    void SetWorldCameraEnabled(bool isEnabled);
    bool IsWorldCameraEnabled() const { return _isWorldCameraEnabled; }

    // Without a size when there is none.
    CameraPreset GetCameraPreset(CameraPresetID id) const;

    // Each takes the place of a move of its kind that still runs. Without a virtual camera nothing moves.
    float GetOrthographicSize() const;
    void SetOrthographicSize(float size);
    Engine::Tween DOOrthographicSize(float size, float duration);
    Engine::Vector3 GetOffset() const;
    void SetOffset(Engine::Vector3 offset);
    Engine::Tween DOOffset(Engine::Vector3 offset, float duration);
    // While the camera is on its way to somebody: that one.
    Engine::Ref<Engine::Object> Follow() const;
    void SetFollow(Engine::Ref<Engine::Object> follow);
    Engine::Tween DOFollow(Engine::Ref<Engine::Object> follow, float durationToCatchUp);

    // The player may want a brighter picture.
    void UpdateBrightness();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnChatViewportSpaceChanged(float share);

    Engine::Ref<Engine::VirtualCamera> _virtualCamera;
    std::vector<CameraPreset> _cameraPresets;
    char _orthoSizeId = 0, _followId = 0, _offsetId = 0;  // their addresses tell the moves apart
    bool _isWorldCameraEnabled = true;

    REFLECTED
};

}
