/*
 * Moves the size and offset of two virtual cameras, the world's and the duels', and the target
 * that the first one follows, at once or by a tween. The world's sizes come from presets, which
 * depend on the picture's shape, on where the player stands and on the chosen zoom. When the chat
 * or the screen changes that shape, the signal handlers let KeepPreset replace the size by the
 * same preset's new one and then fit the collider. _lastAspect links these calls: it holds the
 * shape that the present size was chosen for.
 */
#include "game/presentation/CameraController.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/draw/Volume.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/sound/AudioListener.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/LowMemoryDeviceChecker.h"
#include "game/core/Settings.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/SettingsView.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ScreenChecker.h"
#include "game/util/TweenExtensions.h"

REFLECT_ENUM(CameraStuff::CameraPresetID, Main, Battle, Dialogue)
REFLECT(CameraStuff::CameraPreset)
    FIELD(cameraPresetId)
    FIELD(orthographicSize)
    FIELD(safeAreaOrthographicSize)
    FIELD(verticalOffset)
END
REFLECT(CameraStuff::CameraController, Engine::Component)
    FIELD(_cameraCollider)
    FIELD(_virtualCamera)
    FIELD(_pvpVirtualCamera)
    FIELD(_cameraPresets)
    FIELD(_lessParticlesLayerMask)
END

namespace CameraStuff {

using ::Core::Signals::Signals;
using ::Util::MinMaxFloatByAspectRatio;
using ::Util::ExtensionMethods::TweenExtensions;

// Set in OnCreated. The presets hold no camera of their own and reach the picture's shape through
// it.
Engine::Ref<CameraController> CameraController::Instance;

// --- presets ---

// Beside the chat the picture has another shape than the screen.
static std::optional<float> PictureAspect() {
    // No controller yet, or no camera beside it, gives an empty result; the presets then fall back
    // to values that need no shape.
    const auto camera = CameraController::Instance ? CameraController::Instance->RealCamera() : nullptr;
    return camera ? std::optional(camera->Aspect()) : std::nullopt;
}
// A height of zero in the aspect ratio marks a range that nobody filled in.
static bool IsSet(const MinMaxFloatByAspectRatio& value) { return value.MinAspectRatio.Y > 0; }

float CameraPreset::OrthographicSize() const { return OrthographicSizeFor(PictureAspect()); }
float CameraPreset::OrthographicSizeFor(std::optional<float> aspect) const {
    const auto player = ::Character::Player::Current();
    // The safe area's range counts only if it is filled in, so a preset without one keeps its
    // usual size there.
    const auto& size = player && player->IsInSafeArea && IsSet(safeAreaOrthographicSize) ? safeAreaOrthographicSize : orthographicSize;
    // Without a shape or a filled range the smallest usual size is taken. The zoom is added last,
    // in the same units: a range that gives 5 and a zoom offset of 1 make 6.
    return (aspect && IsSet(size) ? size.GetValueUnclamped(aspect) : orthographicSize.MinValue) + ::UI::SettingsView::CameraZoomOffset();
}
Engine::Vector3 CameraPreset::Offset() const {
    const auto aspect = PictureAspect();
    return {0, aspect && IsSet(verticalOffset) ? verticalOffset.GetValueUnclamped(aspect) : 0};
}

CameraPreset CameraController::GetCameraPreset(CameraPresetID id) const {
    // The first preset with this id wins; later ones with the same id are not reached.
    const auto found =
        std::find_if(_cameraPresets.begin(), _cameraPresets.end(), [&](const CameraPreset& preset) { return preset.cameraPresetId == id; });
    return found != _cameraPresets.end() ? *found : CameraPreset();
}

// A picture of another shape shows people as large as before.
void CameraController::KeepPreset() {
    using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual;
    // The new shape is stored even if nothing else happens below. On the first call there is no
    // shape from before, so the call only records one.
    const auto before = std::exchange(_lastAspect, PictureAspect());
    if (!before || !_virtualCamera) return;
    // Both sizes use the present zoom and safe area, so only the shape differs. If Main gives 5
    // for the old shape and 6 for the new, a camera at 5 goes to 6. A size that belongs to no
    // preset, as in the middle of a tween, stays as it is.
    for (const CameraPreset& preset : _cameraPresets)
        if (ApproximatelyEqual(GetOrthographicSize(), preset.OrthographicSizeFor(before)))
            return SetOrthographicSize(preset.OrthographicSize());
}

// --- its life ---

void CameraController::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void CameraController::OnStarted() {
    Component::OnStarted();
    // Must come before RefreshCullingMask below, which would otherwise give the camera an empty
    // mask.
    if (RealCamera()) _realCameraCullingMask = RealCamera()->Layers();
    // The size is chosen for the present shape, which KeepPreset then records as the starting
    // point for later changes.
    if (_virtualCamera && !_cameraPresets.empty()) SetOrthographicSize(GetCameraPreset(CameraPresetID::Main).OrthographicSize());
    KeepPreset();
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().AddListener(
        Engine::Bind<&CameraController::OnChatViewportSpaceChanged>(this));
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&CameraController::OnScreenChanged>(this));
    Signals::Get<::Core::Signals::OnLessParticlesChanged>().AddListener(Engine::Bind<&CameraController::RefreshCullingMask>(this));
    // SetOrthographicSize has fitted the collider only if there were presets; this covers the
    // other case.
    UpdateCameraCollider();
    RefreshCullingMask();
    UpdateBrightness();
}

// Who walks through a room sees its walls; a talk or a fight beside one of them still has its people in the middle.
void CameraController::OnLate() {
    Component::OnLate();
    if (!_virtualCamera) return;
    const float near = GetCameraPreset(CameraPresetID::Dialogue).OrthographicSize();
    const float far = GetCameraPreset(CameraPresetID::Main).OrthographicSize();
    // 1 at the size of Main or beyond, 0 at that of Dialogue or closer: with 4 and 6, a size of 5
    // gives 0.5. Where Main is not the larger one the result is 0, which also avoids a division by
    // zero.
    const float hold = far > near ? std::clamp((GetOrthographicSize() - near) / (far - near), 0.0f, 1.0f) : 0;
    // From further away the signs in the corners cover more of the room: it moves out from under them.
    constexpr float LessPerZoom = 0.12f;
    // With a hold of 0.5 and a zoom offset of 1 this sets 0.5 * 0.88 = 0.44.
    _virtualCamera->SetHoldInRooms(hold * (1 - LessPerZoom * ::UI::SettingsView::CameraZoomOffset()));
}

// --- the picture ---

// The world is drawn where the chat leaves room for it, below it or beside it.
void CameraController::OnChatViewportSpaceChanged(float share) {
    if (!RealCamera()) return;
    const float rest = 1 - share;
    if (::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait)
        RealCamera()->SetViewport({0, 0, 1, rest});
    else {
        // The height is chosen to make the picture square, as far as the screen allows. On a
        // screen of aspect 2 with a share of 0.6, rest is 0.4 and band 0.8, centred from 0.1 to
        // 0.9. With a share of 0 the band is cut to 1 and the picture fills the screen.
        const float band = std::clamp(rest * Engine::Screen::Aspect(), 0.0f, 1.0f);
        RealCamera()->SetViewport({0, (1 - band) / 2, rest, band});
    }
    // Only after the viewport is set, since KeepPreset reads the new shape from the camera.
    KeepPreset();
    UpdateCameraCollider();
}

void CameraController::OnScreenChanged(::Util::ScreenChangeType) {
    KeepPreset();
    // Needed even when KeepPreset changed nothing: the width depends on the aspect, not on the
    // size alone.
    UpdateCameraCollider();
}

void CameraController::UpdateCameraCollider() {
    if (!_cameraCollider || !_virtualCamera || !RealCamera()) return;
    // The orthographic size is half the height: 5 with an aspect of 1.5 covers 15 by 10.
    const float height = 2 * GetOrthographicSize();
    _cameraCollider->SetSize({height * RealCamera()->Aspect(), height});
}

bool CameraController::HasLessParticles() {
    // Until the player has chosen, a device with little memory counts as wanting fewer particles.
    return ::Util::CustomPrefs::GetBool("Less Particles", ::Util::LowMemoryDeviceChecker::IsLowMemory);
}

// The mask as drawn, with the particle layers already taken out, not the full one that
// SetCullingMask keeps.
Engine::LayerMask CameraController::GetCullingMask() const { return RealCamera() ? RealCamera()->Layers() : Engine::LayerMask(); }
void CameraController::SetCullingMask(Engine::LayerMask layers) {
    if (!RealCamera()) return;
    // Kept before the particle layers are removed, so that RefreshCullingMask can bring them back.
    // From layers 1110 and particle layers 0100 the camera gets 1010, while 1110 stays here.
    _realCameraCullingMask = layers;
    if (HasLessParticles()) layers.Bits &= ~_lessParticlesLayerMask.Bits;
    RealCamera()->SetLayers(layers);
}

void CameraController::UpdateBrightness() {
    const auto volume = Get<Engine::Volume>();
    const auto adjustments = volume ? volume->Find<Engine::ColorAdjustments>() : nullptr;
    if (!adjustments) return;
    adjustments->PostExposure = ::Settings::Brightness.IsOn() ? 0.8f : 0;
    // The camera has to refresh its volumes for the new exposure to show.
    UpdateVolumes();
}
void CameraController::UpdateVolumes() {
    if (RealCamera()) RealCamera()->RefreshVolumes();
}

Engine::Ref<Engine::Camera> CameraController::RealCamera() const { return Get<Engine::Camera>(); }
void CameraController::SetWorldCameraEnabled(bool isEnabled) {
    if (RealCamera()) RealCamera()->SetEnabled(isEnabled);
}

Engine::Ref<Engine::AudioListener> CameraController::AudioListener() {
    // Roots are searched in order until one has a listener below it; once it is cached, later
    // calls search no more.
    for (const auto& root : Owner().GetScene().Roots())
        if (!_cachedAudioListener) _cachedAudioListener = root->FindBelow<Engine::AudioListener>();
    return _cachedAudioListener;
}

// --- zoom ---

static Engine::Tween Zoom(const Engine::Ref<Engine::VirtualCamera>& camera, float size, float duration, const void* identity) {
    // Without a preset there is no size to go to.
    if (!camera || !(size > 0)) return {};
    // Only after the checks above, so a refused move leaves a running one alone.
    Engine::Tween::KillAll(identity);
    return TweenExtensions::DOOrthographicSize(camera, size, duration).SetIdentity(identity);
}

float CameraController::GetOrthographicSize() const { return _virtualCamera->OrthographicSize(); }
void CameraController::SetOrthographicSize(float size) {
    _virtualCamera->SetOrthographicSize(size);
    // The collider follows the world camera's size, so every direct change of it goes through
    // here.
    UpdateCameraCollider();
}
Engine::Tween CameraController::DOOrthographicSize(float size, float duration) {
    // The address of _orthoSizeId is the identity, so this ends an earlier zoom but no offset or
    // follow move.
    auto tween = Zoom(_virtualCamera, size, duration, &_orthoSizeId);
    if (tween.Exists())
        tween.OnStep({this, [this, size, aspect = PictureAspect()] {
                          UpdateCameraCollider();
                          // Steps on the way only fit the collider. The rest waits for the step
                          // that lands exactly on the target.
                          if (GetOrthographicSize() != size) return;
                          // The phone may have been turned on the way.
                          _lastAspect = aspect;
                          // A turn during the move has already stored the new shape while the size
                          // matched no preset. With the starting shape put back, the target is
                          // recognised: Main at 5 when the move began becomes 6 if that is its
                          // size now.
                          KeepPreset();
                      }});
    return tween;
}

float CameraController::GetPvpCameraOrthographicSize() const { return _pvpVirtualCamera->OrthographicSize(); }
// No collider to fit here: it belongs to the world's view.
void CameraController::SetPvpOrthographicSize(float size) { _pvpVirtualCamera->SetOrthographicSize(size); }
Engine::Tween CameraController::DOPvpCameraOrthographicSize(float size, float duration) {
    return Zoom(_pvpVirtualCamera, size, duration, &_pvpOrthoSizeId);
}

// --- offset ---

static Engine::Vector3 OffsetOf(const Engine::VirtualCamera& camera) {
    // A camera without the component counts as not moved, and asking does not add one.
    const auto offset = camera.Get<Engine::CameraOffset>();
    return offset ? offset->Offset() : Engine::Vector3();
}
static Engine::Tween MoveOffset(
    const Engine::Ref<Engine::VirtualCamera>& camera, Engine::Vector3 offset, float duration, const void* identity) {
    if (!camera) return {};
    Engine::Tween::KillAll(identity);
    // Added if absent, so the tween has something to read its start from and write to.
    const auto moved = camera->Owner().GetOrAdd<Engine::CameraOffset>();
    return Engine::Tween::To(
        moved, [moved] { return moved->Offset(); }, [moved](Engine::Vector3 value) { moved->SetOffset(value); }, offset, duration)
        .SetLink(&camera->Owner())
        .SetIdentity(identity);
}

Engine::Vector3 CameraController::GetOffset() const { return OffsetOf(*_virtualCamera); }
void CameraController::SetOffset(Engine::Vector3 offset) { _virtualCamera->Owner().GetOrAdd<Engine::CameraOffset>()->SetOffset(offset); }
Engine::Tween CameraController::DOOffset(Engine::Vector3 offset, float duration) {
    return MoveOffset(_virtualCamera, offset, duration, &_offsetId);
}

Engine::Vector3 CameraController::GetPvpCameraOffset() const { return OffsetOf(*_pvpVirtualCamera); }
void CameraController::SetPvpCameraOffset(Engine::Vector3 offset) {
    _pvpVirtualCamera->Owner().GetOrAdd<Engine::CameraOffset>()->SetOffset(offset);
}
// Its own identity lets both cameras shift at the same time.
Engine::Tween CameraController::DOPvpCameraOffset(Engine::Vector3 offset, float duration) {
    return MoveOffset(_pvpVirtualCamera, offset, duration, &_pvpOffsetId);
}

float CameraController::Lowered() const { return _virtualCamera ? _virtualCamera->Lowered() : 0; }
void CameraController::SetLowered(float part) {
    if (_virtualCamera) _virtualCamera->SetLowered(part);
}

// --- whom it follows ---

Engine::Ref<Engine::Object> CameraController::Follow() const {
    const auto target = _virtualCamera->Target();
    // With no target set, the one that a running DOFollow is heading for is asked for instead.
    return target ? target : TweenExtensions::GetFutureFollowTarget(_virtualCamera);
}
void CameraController::SetFollow(Engine::Ref<Engine::Object> follow) {
    // A DOFollow still on its way could otherwise go on moving the camera after the new target is
    // set.
    Engine::Tween::KillAll(&_followId);
    _virtualCamera->SetTarget(follow);
}
Engine::Tween CameraController::DOFollow(Engine::Ref<Engine::Object> follow, float durationToCatchUp) {
    if (!_virtualCamera) return {};
    Engine::Tween::KillAll(&_followId);
    return TweenExtensions::DOFollow(_virtualCamera, follow, durationToCatchUp).SetLink(&_virtualCamera->Owner()).SetIdentity(&_followId);
}

void CameraController::SetDamping(float damping) {
    // The same value on all three axes.
    if (_virtualCamera) _virtualCamera->SetDamping({damping, damping, damping});
}

}
