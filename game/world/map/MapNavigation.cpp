/*
 * Turns fingers, mouse and wheel into a target position and a target zoom, and lets the camera
 * glide there. The frame update reads input and changes the targets, the zoom centre and the start
 * of a tap; the late update then resolves taps and moves the camera. Callers that want a jump
 * instead of a glide set the camera and its target together, since the next late update would
 * otherwise pull the camera back to the old target. In belltower mode the late half is skipped, so
 * no tap reaches the manager and the camera does not glide.
 */
#include "game/world/map/MapNavigation.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/input/GameInput.h"
#include "game/util/FloatExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/map/MapManager.h"

#include <algorithm>

REFLECT(Map::MapNavigation, ControllerSupport::PriorityComponent)
    FIELD(_mapCamera)
    FIELD(_minOrthographicSize)
    FIELD(_maxOrthographicSize)
    FIELD(_farthestWidth)
    FIELD(_panSpeed)
    FIELD(_zoomSpeed)
    FIELD(_mouseScrollSpeed)
    FIELD(_panModifierReference)
    FIELD(_panModifierReferenceHeight)
END

namespace Map {

using ControllerSupport::GameInput;
using Engine::Vector2, Engine::Vector3;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// Those on the screen now, and those that just left it.
static std::vector<const Engine::Touch*> Touches() {
    std::vector<const Engine::Touch*> touches;
    for (int i = 0; i < GameInput::TouchCount(); ++i)
        if (const auto* touch = GameInput::GetTouch(i); touch->Phase != Engine::TouchPhase::None) touches.push_back(touch);
    return touches;
}
// None unless there is exactly one.
static const Engine::Touch* OnlyTouch() {
    const auto touches = Touches();
    return touches.size() == 1 ? touches[0] : nullptr;
}

// --- what others ask for ---

void MapNavigation::PanCamera(float dx, float dy) { _targetPosition = _targetPosition + Vector3(dx, dy, 0); }

void MapNavigation::AdjustZoomController(float factor) {
    // The middle of the view is the point that stays put, so the camera does not drift sideways.
    _zoomCenter = _mapCamera->ViewportToScreen({0.5f, 0.5f, 0});
    AdjustZoomFactor(factor);
}

void MapNavigation::SmoothPanTo(Vector3 mapPosition) { _targetPosition = ClampCameraWithinBounds(mapPosition); }

void MapNavigation::SetPosition(Vector3 mapPosition) {
    // The target is left unclamped here; the next Move brings it inside the map's bounds.
    _targetPosition = {mapPosition.X, mapPosition.Y, -10};
    _mapCamera->Owner().SetPosition(_targetPosition);
    // The zoom centre moves to the new middle, so a zoom still under way does not shift the view
    // towards an old pointer position.
    _zoomCenter = _mapCamera->WorldToScreen(_targetPosition);
}

// The size is half the visible height, so a wanted width is halved and divided by the aspect. A
// width of 160 at aspect 2 needs size 40, which wins over a maximum of 30.
float MapNavigation::MaxOrthographicSize() const { return std::max(_maxOrthographicSize, _farthestWidth / 2 / _mapCamera->Aspect()); }

float MapNavigation::GetZoomPercent() const {
    const float range = MaxOrthographicSize() - _minOrthographicSize;
    // Equal limits give 0 instead of a division by zero. Between 18 and 30, a size of 21 is 0.25.
    return range == 0 ? 0 : std::clamp((_mapCamera->OrthographicSize() - _minOrthographicSize) / range, 0.0f, 1.0f);
}
void MapNavigation::SetZoomPercent(float percent) {
    _targetZoom = _minOrthographicSize + std::clamp(percent, 0.0f, 1.0f) * (MaxOrthographicSize() - _minOrthographicSize);
    _mapCamera->SetOrthographicSize(_targetZoom);
}
// Drops whatever is left of an unfinished zoom glide.
void MapNavigation::ResetTargetZoom() { _targetZoom = _mapCamera->OrthographicSize(); }

void MapNavigation::SetOrthographicSize(float size) {
    _mapCamera->SetOrthographicSize(std::clamp(size, _minOrthographicSize, MaxOrthographicSize()));
}

Vector3 MapNavigation::ClampCameraWithinBounds(Vector3 position) const {
    const Engine::Rect& map = MapManager::Instance->Bounds();
    return {std::clamp(position.X, map.X, map.X + map.Width), std::clamp(position.Y, map.Y, map.Y + map.Height), position.Z};
}

// --- fingers and mouse ---

void MapNavigation::OnFrame() {
    PriorityComponent::OnFrame();
    Pinch();
    Drag();
    TurnWheel();
    BeginTap();
}

// The chat stands to the right of a narrowed map.
bool MapNavigation::IsOnMap(Vector2 screen) const { return ApproximatelyLessThanOrEqualTo(_mapCamera->ScreenToViewport(screen).X, 1); }

// The step grows with the current size, so zooming feels alike near and far: at size 20 a factor
// of 1 lowers the target by 2, which zooms in. The limits are applied later, in Move.
void MapNavigation::AdjustZoomFactor(float factor) { _targetZoom += _mapCamera->OrthographicSize() * -0.1f * factor; }

void MapNavigation::SetDragDelta(Vector2 pixels) {
    // On a screen 1080 pixels high at size 30 this is 1080 / 1080 / 540 * 30, about 0.056 units a
    // pixel, so 1080 pixels make 60 units, the full visible height.
    const float unitsPerPixel =
        _panModifierReferenceHeight / static_cast<float>(Engine::Screen::Height()) / _panModifierReference * _mapCamera->OrthographicSize();
    // Subtracted, because the camera must go against the finger for the map to go with it.
    _targetPosition = _targetPosition - Vector3(pixels * unitsPerPixel, 0);
}

void MapNavigation::Pinch() {
    const auto touches = Touches();
    if (touches.size() != 2) {
        // Zero means that no pinch is under way. Without it, the next pinch would be measured
        // against the last one and the zoom would jump.
        _lastPinchDistance = 0;
        return;
    }
    const Vector2 first = touches[0]->Position, second = touches[1]->Position;
    const float distance = Vector2::Distance(first, second);
    // The first frame with two fingers only records their distance. Later, spreading them from 200
    // to 250 pixels gives a factor of 0.5.
    if (!ApproximatelyEqual(_lastPinchDistance, 0)) {
        constexpr float FactorPerPixel = 0.01f;
        _zoomCenter = (first + second) * 0.5f;
        AdjustZoomFactor((distance - _lastPinchDistance) * FactorPerPixel);
    }
    _lastPinchDistance = distance;
}

void MapNavigation::Drag() {
    if (const auto* touch = OnlyTouch(); touch && touch->Phase == Engine::TouchPhase::Moved && IsOnMap(touch->Position))
        SetDragDelta(touch->Delta);
    const auto* mouse = Engine::Input::CurrentMouse();
    if (!mouse || !GameInput::GetMouseButton(0)) return;
    // The frame of the press only records the position, or the map would jump by the way the mouse
    // went since the last drag. Positions off the map are recorded too, so coming back onto it
    // causes no jump either.
    if (!GameInput::GetMouseButtonDown(0) && IsOnMap(mouse->Position())) SetDragDelta(mouse->Position() - _lastMousePosition);
    _lastMousePosition = mouse->Position();
}

void MapNavigation::TurnWheel() {
    const auto* mouse = Engine::Input::CurrentMouse();
    if (!mouse || !IsOnMap(GameInput::MousePosition()) || ApproximatelyEqual(mouse->Wheel().Y, 0)) return;
    _zoomCenter = GameInput::MousePosition();
    AdjustZoomFactor(mouse->Wheel().Y * _mouseScrollSpeed);
}

void MapNavigation::BeginTap() {
    const auto* touch = OnlyTouch();
    const bool isClick = GameInput::GetMouseButtonDown(0) && IsOnMap(GameInput::MousePosition());
    if (!isClick && !(touch && touch->WasPressed() && IsOnMap(touch->Position))) return;
    // Kept in viewport units, so the distance allowed for a tap does not depend on the resolution.
    _tapStartViewport = _mapCamera->ScreenToViewport(isClick ? GameInput::MousePosition() : touch->Position);
    _tapDownTime = Engine::Time::UnscaledNow();
}

// --- the camera follows ---

void MapNavigation::OnLate() {
    PriorityComponent::OnLate();
    if (MapManager::Instance->MapMode == MapMode::Belltower) return;
    // Taps come before the move, so that the place is read from the camera as it stood before this
    // frame's glide.
    DetectTap();
    Move();
}

bool MapNavigation::IsTap(Vector2 screen) const {
    constexpr double LongestTap = 0.25;
    constexpr float FarthestTap = 0.01f;
    // Unscaled time keeps the quarter of a second the same when the game's time is slowed or
    // stopped.
    return Engine::Time::UnscaledNow() - _tapDownTime < LongestTap &&
        Vector2::Distance(_tapStartViewport, _mapCamera->ScreenToViewport(screen)) < FarthestTap;
}

void MapNavigation::DetectTap() {
    const auto tap = [this](Vector2 screen) {
        // A tap that ends over the interface belongs to the interface and not to the map.
        if (!IsTap(screen) || ::Util::ExtensionMethods::EventSystemExtensions::IsPointerOrAnyFingerOverGameObject()) return;
        const Vector3 place = _mapCamera->ScreenToWorld(screen);
        MapManager::Instance->OnMapClick(place.X, place.Y);
    };
    if (GameInput::GetMouseButtonUp(0)) tap(GameInput::MousePosition());
    if (const auto* touch = OnlyTouch(); touch && touch->WasReleased()) tap(touch->Position);
}

void MapNavigation::Move() {
    const float passed = Engine::Time::Delta();
    // The world point under the zoom centre must be read before the size changes; the difference
    // afterwards is what the target has to make up for.
    const Vector3 before = _mapCamera->ScreenToWorld(_zoomCenter);
    const float size = _mapCamera->OrthographicSize();
    // The share is capped at 1, so a long frame lands on the target instead of beyond it. A frame
    // of 0.016 seconds at speed 10 covers 0.16 of the rest.
    SetOrthographicSize(size + (_targetZoom - size) * std::clamp(passed * _zoomSpeed, 0.0f, 1.0f));
    _targetPosition = ClampCameraWithinBounds(_targetPosition + before - _mapCamera->ScreenToWorld(_zoomCenter));
    // Without this, zooming on at a limit would pile up, and the player would have to undo it
    // before the zoom turned round.
    _targetZoom = std::clamp(_targetZoom, _minOrthographicSize, MaxOrthographicSize());
    const Vector3 position = _mapCamera->Owner().Position();
    Vector3 next = position + (_targetPosition - position) * std::clamp(passed * _panSpeed, 0.0f, 1.0f);
    next.Z = position.Z;
    _mapCamera->Owner().SetPosition(next);
}

}
