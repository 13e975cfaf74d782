#pragma once
#include "engine/object/Vector.h"
#include "game/input/PriorityComponent.h"

namespace Engine {
class Camera;
}

namespace Map {

// Moves the open map under the player's fingers: one finger drags it, two or the wheel zoom, a short tap is the manager's business.
// The camera glides to where it is told, and its middle stays on the map.
class MapNavigation : public ControllerSupport::PriorityComponent {
public:
    // --- for keys and pads ---
    virtual void PanCamera(float dx, float dy);
    virtual void AdjustZoomController(float factor);
    virtual void SmoothPanTo(Engine::Vector3 mapPosition);

    // --- at once ---
    void SetPosition(Engine::Vector3 mapPosition);
    float GetZoomPercent() const;  // 0: as near as possible
    void SetZoomPercent(float percent);
    void ResetTargetZoom();  // stays as it is
    float MinOrthographicSize() const { return _minOrthographicSize; }

protected:
    void OnFrame() override;
    void OnLate() override;

private:
    bool IsOnMap(Engine::Vector2 screen) const;
    void Pinch();
    void Drag();
    void TurnWheel();
    void BeginTap();
    void SetDragDelta(Engine::Vector2 pixels);
    void AdjustZoomFactor(float factor);
    void DetectTap();
    bool IsTap(Engine::Vector2 screen) const;
    void Move();
    Engine::Vector3 ClampCameraWithinBounds(Engine::Vector3 position) const;
    float MaxOrthographicSize() const;
    void SetOrthographicSize(float size);

    Engine::Ref<Engine::Camera> _mapCamera;
    float _minOrthographicSize = 18, _maxOrthographicSize = 30;
    float _farthestWidth = 0;  // that one sees at least when it is zoomed out, whatever the screen's shape
    float _panSpeed = 10, _zoomSpeed = 10, _mouseScrollSpeed = 10;
    float _panModifierReference = 540, _panModifierReferenceHeight = 1080;  // a drag over the whole height moves the map as far

    Engine::Vector3 _zoomCenter;  // on the screen: what lies there stays there
    float _targetZoom = 0;
    Engine::Vector3 _targetPosition;
    Engine::Vector2 _tapStartViewport;
    double _tapDownTime = 0;
    float _lastPinchDistance = 0;
    Engine::Vector2 _lastMousePosition;

    REFLECTED
};

}
