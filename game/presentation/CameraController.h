#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"
#include "engine/scene/LayerMask.h"
#include "game/util/MinMaxFloatByAspectRatio.h"

#include <optional>
#include <vector>

namespace Engine {
class AudioListener;
class BoxCollider;
class Camera;
class CameraOffset;
class VirtualCamera;
}
namespace Util {
enum class ScreenChangeType;
}

namespace CameraStuff {

enum class CameraPresetID { Main = 0, Battle, Dialogue };

// How much of the world is seen in a certain situation, on each kind of screen.
class CameraPreset {
public:
    CameraPresetID cameraPresetId{};
    // Left out for safe areas: as elsewhere.
    ::Util::MinMaxFloatByAspectRatio orthographicSize, safeAreaOrthographicSize, verticalOffset;

    // For the place where the player stands, with the zoom that he likes.
    float OrthographicSize() const;
    // On a picture of this shape; none: there is no picture.
    float OrthographicSizeFor(std::optional<float> aspectRatio) const;
    Engine::Vector3 Offset() const;
};

// What the camera looked at, to return there.
struct CameraTargetData {
    Engine::Ref<Engine::Object> Follow;
    float OrthographicSize = 0;
};

// Leads the world's camera, and the one of the duels' arena. Everybody else moves the view through it.
class CameraController : public Engine::Component {
public:
    static Engine::Ref<CameraController> Instance;

    // What the player looks through: for places on the screen and in the world.
    Engine::Ref<Engine::Camera> RealCamera() const;
    Engine::Ref<Engine::VirtualCamera> VirtualCamera() const { return _virtualCamera; }
    // Its place and priority are the duels' own.
    Engine::Ref<Engine::VirtualCamera> PvpVirtualCamera() const { return _pvpVirtualCamera; }
    // The first active one of the scene.
    Engine::Ref<Engine::AudioListener> AudioListener();
    // A menu that covers the whole screen spares the phone the world behind it.
    void SetWorldCameraEnabled(bool isEnabled);

    // Without a size when there is none.
    CameraPreset GetCameraPreset(CameraPresetID id) const;

    // Each takes the place of a move of its kind that still runs. Without a virtual camera nothing moves.
    float GetOrthographicSize() const;
    void SetOrthographicSize(float size);
    Engine::Tween DOOrthographicSize(float size, float duration);
    Engine::Vector3 GetOffset() const;
    void SetOffset(Engine::Vector3 offset);
    Engine::Tween DOOffset(Engine::Vector3 offset, float duration);
    // How much lower it looks than otherwise, as a part of the picture's height: something lies over the rest.
    float Lowered() const;
    void SetLowered(float part);
    // While the camera is on its way to somebody: that one.
    Engine::Ref<Engine::Object> Follow() const;
    void SetFollow(Engine::Ref<Engine::Object> follow);
    Engine::Tween DOFollow(Engine::Ref<Engine::Object> follow, float durationToCatchUp);
    // Seconds until it has caught up with whom it follows.
    void SetDamping(float damping);
    void ResetDamping() { SetDamping(0.5f); }

    // The same for the duels' camera.
    float GetPvpCameraOrthographicSize() const;
    void SetPvpOrthographicSize(float size);
    Engine::Tween DOPvpCameraOrthographicSize(float size, float duration);
    Engine::Vector3 GetPvpCameraOffset() const;
    void SetPvpCameraOffset(Engine::Vector3 offset);
    Engine::Tween DOPvpCameraOffset(Engine::Vector3 offset, float duration);

    // Covers what is seen of the world.
    void UpdateCameraCollider();
    // What the camera draws. The player may do without some particles: their layers are left out, and come back with his setting.
    Engine::LayerMask GetCullingMask() const;
    void SetCullingMask(Engine::LayerMask layers);
    void RefreshCullingMask() { SetCullingMask(_realCameraCullingMask); }
    Engine::LayerMask LessParticlesLayerMask() const { return _lessParticlesLayerMask; }
    static bool HasLessParticles();

    // The player may want a brighter picture.
    void UpdateBrightness();
    // Shows what changed in the camera's Volume.
    void UpdateVolumes();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnLate() override;

private:
    void OnChatViewportSpaceChanged(float share);
    void OnScreenChanged(::Util::ScreenChangeType change);
    void KeepPreset();

    Engine::Ref<Engine::VirtualCamera> _virtualCamera, _pvpVirtualCamera;
    std::vector<CameraPreset> _cameraPresets;
    Engine::Ref<Engine::BoxCollider> _cameraCollider;
    Engine::LayerMask _lessParticlesLayerMask, _realCameraCullingMask;
    Engine::Ref<Engine::AudioListener> _cachedAudioListener;
    char _orthoSizeId = 0, _followId = 0, _offsetId = 0, _pvpOrthoSizeId = 0, _pvpOffsetId = 0;  // their addresses tell the moves apart
    std::optional<float> _lastAspect;

    REFLECTED
};

}
