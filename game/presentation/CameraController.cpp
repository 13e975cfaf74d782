#include "game/presentation/CameraController.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/draw/Volume.h"
#include "engine/object/Reflect.h"
#include "game/core/CustomPrefs.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/SettingsView.h"
#include "game/util/ScreenChecker.h"
#include "game/util/TweenExtensions.h"

REFLECT_ENUM(CameraStuff::CameraPresetID, Main, Battle, Dialogue)
REFLECT(CameraStuff::CameraPreset)
    FIELD(cameraPresetId)
    FIELD(orthographicSize)
    FIELD(verticalOffset)
END
REFLECT(CameraStuff::CameraController, Engine::Component)
    FIELD(_virtualCamera)
    FIELD(_cameraPresets)
END

namespace CameraStuff {

using ::Core::Signals::Signals;
using ::Util::ExtensionMethods::TweenExtensions;

Engine::Ref<CameraController> CameraController::Instance;

float CameraPreset::OrthographicSize() const { return orthographicSize.GetValueUnclamped() + ::UI::SettingsView::CameraZoomOffset(); }
Engine::Vector3 CameraPreset::Offset() const {
    const bool isSet = verticalOffset.MinAspectRatio.Y > 0;
    return {0, isSet ? verticalOffset.GetValueUnclamped() : 0};
}

void CameraController::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void CameraController::OnStarted() {
    Component::OnStarted();
    if (_virtualCamera && !_cameraPresets.empty()) SetOrthographicSize(GetCameraPreset(CameraPresetID::Main).OrthographicSize());
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().AddListener(
        Engine::Bind<&CameraController::OnChatViewportSpaceChanged>(this));
    UpdateBrightness();
}

// The world is drawn where the chat leaves room for it, below it or beside it.
void CameraController::OnChatViewportSpaceChanged(float share) {
    const float rest = 1 - share;
    if (::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait)
        return RealCamera()->SetViewport({0, 0, 1, rest});
    const float band = std::clamp(rest * Engine::Screen::Aspect(), 0.0f, 1.0f);
    RealCamera()->SetViewport({0, (1 - band) / 2, rest, band});
}

void CameraController::UpdateBrightness() {
    const auto volume = Get<Engine::Volume>();
    const auto adjustments = volume ? volume->Find<Engine::ColorAdjustments>() : nullptr;
    if (!adjustments) return;
    adjustments->PostExposure = ::Util::CustomPrefs::GetBool("Increase Brightness") ? 0.8f : 0;
    RealCamera()->RefreshVolumes();
}

Engine::Ref<Engine::Camera> CameraController::RealCamera() const { return Get<Engine::Camera>(); }
void CameraController::SetWorldCameraEnabled(bool isEnabled) { _isWorldCameraEnabled = isEnabled; }

CameraPreset CameraController::GetCameraPreset(CameraPresetID id) const {
    const auto found =
        std::find_if(_cameraPresets.begin(), _cameraPresets.end(), [&](const CameraPreset& preset) { return preset.cameraPresetId == id; });
    return found != _cameraPresets.end() ? *found : CameraPreset();
}

// --- zoom ---

float CameraController::GetOrthographicSize() const { return _virtualCamera->OrthographicSize(); }
void CameraController::SetOrthographicSize(float size) { _virtualCamera->SetOrthographicSize(size); }

Engine::Tween CameraController::DOOrthographicSize(float size, float duration) {
    // Without a preset there is no size to go to.
    if (!_virtualCamera || !(size > 0)) return {};
    Engine::Tween::KillAll(&_orthoSizeId);
    return TweenExtensions::DOOrthographicSize(_virtualCamera, size, duration).SetIdentity(&_orthoSizeId);
}

// --- offset ---

Engine::Vector3 CameraController::GetOffset() const {
    const auto offset = _virtualCamera->Get<Engine::CameraOffset>();
    return offset ? offset->Offset() : Engine::Vector3();
}
void CameraController::SetOffset(Engine::Vector3 offset) { _virtualCamera->Owner().GetOrAdd<Engine::CameraOffset>()->SetOffset(offset); }

Engine::Tween CameraController::DOOffset(Engine::Vector3 offset, float duration) {
    if (!_virtualCamera) return {};
    Engine::Tween::KillAll(&_offsetId);
    return Engine::Tween::To(
        _virtualCamera, [this] { return GetOffset(); }, [this](Engine::Vector3 value) { SetOffset(value); }, offset, duration)
        .SetIdentity(&_offsetId);
}

// --- whom it follows ---

Engine::Ref<Engine::Object> CameraController::Follow() const {
    const auto target = _virtualCamera->Target();
    return target ? target : TweenExtensions::GetFutureFollowTarget(_virtualCamera);
}
void CameraController::SetFollow(Engine::Ref<Engine::Object> follow) { _virtualCamera->SetTarget(follow); }

Engine::Tween CameraController::DOFollow(Engine::Ref<Engine::Object> follow, float durationToCatchUp) {
    if (!_virtualCamera) return {};
    Engine::Tween::KillAll(&_followId);
    return TweenExtensions::DOFollow(_virtualCamera, follow, durationToCatchUp).SetIdentity(&_followId);
}

}
