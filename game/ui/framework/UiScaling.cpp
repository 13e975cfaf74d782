/*
 * Fits rectangles to the interface scale in two ways, each run on creation and again on the scale
 * signal. AnchorUiScaler remembers the first anchors and offsets and computes new anchors from
 * those, so repeated runs don't add up. RectPositionUiScaler puts its rectangle at one of two
 * stored placements or between them. Both ask UiScaling for the scale, which currently answers
 * with constants: the anchors are divided by 1, and the blend stands at 0.
 */
#include "game/ui/framework/UiScaling.h"

#include "engine/object/Reflect.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(UI::Util::ScaleUpdateType, MaintainOriginal, MaintainCurrent, Zero)
REFLECT(UI::Util::CanvasUiScaler, Engine::Component)
    FIELD(_canvasScaler)
END
REFLECT(UI::Util::AnchorUiScaler, Engine::Component)
    FIELD(_rectTransform)
    FIELD(_scaleX)
    FIELD(_scaleY)
    FIELD(_offsetX)
    FIELD(_offsetY)
    FIELD(_delayAnchorFrames)
    FIELD(_delayOffsetFrames)
    OPERATION(Scale)
    OPERATION(RestoreOriginal)
END
REFLECT(UI::Util::RectPositionUiScaler, Engine::Component)
    FIELD(_rectTransform)
    FIELD(_minRectPosition)
    FIELD(_maxRectPosition)
    OPERATION(Scale)
    OPERATION(SetMinRectPosition)
    OPERATION(SetMaxRectPosition)
    OPERATION(RestoreMinRectPosition)
    OPERATION(RestoreMaxRectPosition)
    OPERATION(LerpRectPosition)
END

namespace UI::Util {

using ::Core::Signals::OnUiScaleSettingChanged, ::Core::Signals::Signals;
using ::Util::CoroutineManager::CoroutineManager;

void UiScaling::SetUiScale(float scale) { ::Util::CustomPrefs::SetFloat("UI Scaling", scale); }

void AnchorUiScaler::OnCreated() {
    Component::OnCreated();
    if (!_rectTransform) _rectTransform = Engine::RectTransform::Of(Owner());
    // The originals have to be read before the first Scale, since every later calculation and
    // RestoreOriginal start from them.
    _originalAnchorMin = _rectTransform->AnchorMin();
    _originalAnchorMax = _rectTransform->AnchorMax();
    _originalOffsetMin = _rectTransform->OffsetMin();
    _originalOffsetMax = _rectTransform->OffsetMax();
    Scale();
    Signals::Get<OnUiScaleSettingChanged>().AddListener(Engine::Bind<&AnchorUiScaler::Scale>(this));
}

void AnchorUiScaler::Scale() {
    // Anchors and offsets have separate delays in frames, so which of them is written first
    // depends on the two fields.
    CoroutineManager::ExecuteInFrames({this, &AnchorUiScaler::SetAnchor}, _delayAnchorFrames);
    CoroutineManager::ExecuteInFrames({this, &AnchorUiScaler::SetOffset}, _delayOffsetFrames);
}

// Puts back anchors first and then offsets, as offsets are measured from the anchors. The
// originals stay stored, so a later Scale gives the same result as before.
void AnchorUiScaler::RestoreOriginal() {
    _rectTransform->SetAnchors(_originalAnchorMin, _originalAnchorMax);
    _rectTransform->SetOffsetMin(_originalOffsetMin);
    _rectTransform->SetOffsetMax(_originalOffsetMax);
}

void AnchorUiScaler::SetAnchor() {
    const Engine::Vector2 pivot = _rectTransform->Pivot();
    Engine::Vector2 low = _originalAnchorMin, high = _originalAnchorMax;
    // Divides the span by the scale while the pivot's point stays put. From 0.2 to 0.8 with pivot
    // 0.5 and scale 1.5, the center is 0.5 and the span 0.4, giving 0.3 to 0.7. With pivot 0 the
    // lower edge stays at 0.2 and the upper one moves to 0.6.
    const auto shrink = [](float& from, float& to, float around) {
        const float center = from + (to - from) * std::clamp(around, 0.0f, 1.0f);
        const float span = (to - from) / UiScaling::UiScale();
        from = center - around * span;
        to = center + span * (1 - around);
    };
    // An axis that is switched off gets its original anchors written back, not the current ones.
    if (_scaleX) shrink(low.X, high.X, pivot.X);
    if (_scaleY) shrink(low.Y, high.Y, pivot.Y);
    _rectTransform->SetAnchors(low, high);
}

void AnchorUiScaler::SetOffset() {
    // One choice per axis serves both corners. Zero lays the edges exactly on their anchors, so
    // the size along that axis then comes from the anchors alone.
    const auto pick = [](ScaleUpdateType type, float original, float current) {
        switch (type) {
            case ScaleUpdateType::MaintainOriginal: return original;
            case ScaleUpdateType::MaintainCurrent: return current;
            case ScaleUpdateType::Zero: return 0.0f;
        }
        // Reached only by a number outside the three named values.
        throw Engine::OutOfRangeError("ScaleUpdateType");
    };
    // Both corners are read before either is written, so MaintainCurrent keeps what held when this
    // ran, after the delay and not when Scale was called.
    const Engine::Vector2 low = _rectTransform->OffsetMin(), high = _rectTransform->OffsetMax();
    const Engine::Vector2 newLow{pick(_offsetX, _originalOffsetMin.X, low.X), pick(_offsetY, _originalOffsetMin.Y, low.Y)};
    const Engine::Vector2 newHigh{pick(_offsetX, _originalOffsetMax.X, high.X), pick(_offsetY, _originalOffsetMax.Y, high.Y)};
    _rectTransform->SetOffsetMin(newLow);
    _rectTransform->SetOffsetMax(newHigh);
}

void RectPositionUiScaler::OnCreated() {
    Component::OnCreated();
    if (!_rectTransform) _rectTransform = Engine::RectTransform::Of(Owner());
    Scale();
    Signals::Get<OnUiScaleSettingChanged>().AddListener(Engine::Bind<&RectPositionUiScaler::Scale>(this));
}

void RectPositionUiScaler::Scale() {
    namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;
    const float t = UiScaling::UiScaleInverseLerp();
    // At the ends the stored placement is applied as it is, without rounding from the blend. A
    // value such as 0.25 goes on to LerpRectPosition.
    if (FloatExtensions::ApproximatelyEqual(t, 0)) RestoreMinRectPosition();
    else if (FloatExtensions::ApproximatelyEqual(t, 1)) RestoreMaxRectPosition();
    else LerpRectPosition(t);
}

// Setting copies the rectangle into the field, restoring copies the field into the rectangle. The
// rectangle must therefore already stand where it should before its placement is captured.
void RectPositionUiScaler::SetMinRectPosition() { _minRectPosition = RectPositionExtensions::CopyPosition(*_rectTransform); }
void RectPositionUiScaler::SetMaxRectPosition() { _maxRectPosition = RectPositionExtensions::CopyPosition(*_rectTransform); }
void RectPositionUiScaler::RestoreMinRectPosition() { RectPositionExtensions::SetPosition(*_rectTransform, _minRectPosition); }
void RectPositionUiScaler::RestoreMaxRectPosition() { RectPositionExtensions::SetPosition(*_rectTransform, _maxRectPosition); }
void RectPositionUiScaler::LerpRectPosition(float t) {
    RectPositionExtensions::SetPosition(*_rectTransform, RectPosition::Lerp(_minRectPosition, _maxRectPosition, t));
}

}
