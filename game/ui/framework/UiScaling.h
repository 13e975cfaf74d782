#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/ui/framework/RectPosition.h"

namespace Engine {
class CanvasScaler;
class RectTransform;
}

namespace UI::Util {

// The player's wish for a larger interface. It is stored, but all screens are drawn at the usual size.
struct UiScaling {
    static constexpr float UiScalingMin = 1, UiScalingMax = 1.6f, UiScalingDefault = 1;

    static float UiScale() { return UiScalingDefault; }
    static void SetUiScale(float scale);
    static float UiScaleInverseLerp() { return 0; }  // 0 for the smallest scale, 1 for the largest
};

// Marks the scaler of a canvas that follows the scale.
class CanvasUiScaler : public Engine::Component {
private:
    Engine::Ref<Engine::CanvasScaler> _canvasScaler;

    REFLECTED
};

enum class ScaleUpdateType { MaintainOriginal = 0, MaintainCurrent, Zero };

// Shrinks the room of a rectangle as the interface grows.
class AnchorUiScaler : public Engine::Component {
public:
    void Scale();
    void RestoreOriginal();

protected:
    void OnCreated() override;

private:
    void SetAnchor();
    void SetOffset();

    Engine::Ref<Engine::RectTransform> _rectTransform;
    bool _scaleX = true, _scaleY = true;
    ScaleUpdateType _offsetX = ScaleUpdateType::Zero, _offsetY = ScaleUpdateType::Zero;
    int _delayAnchorFrames = 0, _delayOffsetFrames = 0;
    Engine::Vector2 _originalAnchorMin, _originalAnchorMax, _originalOffsetMin, _originalOffsetMax;

    REFLECTED
};

// Blends between two placements that designers captured for the smallest and the largest scale.
class RectPositionUiScaler : public Engine::Component {
public:
    void Scale();
    void SetMinRectPosition();
    void SetMaxRectPosition();
    void RestoreMinRectPosition();
    void RestoreMaxRectPosition();
    void LerpRectPosition(float t);

protected:
    void OnCreated() override;

private:
    Engine::Ref<Engine::RectTransform> _rectTransform;
    RectPosition _minRectPosition, _maxRectPosition;

    REFLECTED
};

}
