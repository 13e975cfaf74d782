/*
 * Moves scroll views, measures rectangles, rebuilds layouts and works controls on behalf of other
 * code. The two scrolls to a target first bring all layouts up to date, then measure target and
 * content in the window's own space, so that a difference found there can be added to the
 * content's anchored position. Both timed scrolls run their tween under the view's identity and
 * kill what runs under it before they start, so the newest request wins. Clicks and slider changes
 * go through IsReady, which refuses a control that can't be used.
 */
#include "game/util/UiExtensions.h"

#include "engine/routine/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiTweens.h"
#include "game/core/CoroutineManager.h"
#include "game/ui/framework/ButtonSound.h"

namespace Util::ExtensionMethods {

// A view without a viewport is its own window.
static const Engine::RectTransform& WindowOf(const Engine::ScrollView& view) {
    return view.Viewport() ? *view.Viewport() : view.Rectangle();
}

// How far to move the content along one axis, so that the target is in the middle of the window but no end of the content
// comes inside it.
static float Shift(float windowStart, float windowSize, float targetStart, float targetEnd, float contentStart, float contentEnd) {
    // Content that fits the window has nowhere to go and stays put.
    if (contentEnd - contentStart <= windowSize) return 0;
    // With a window of 0 to 100 and content of 0 to 300, a target at 150 to 170 gives 50 - 160 =
    // -110, and the content still covers the window. A target at 280 to 300 gives -240, which
    // would pull the content's end in to 60, so the shift is cut to 100 - 300 = -200.
    const float shift = windowStart + windowSize / 2 - (targetStart + targetEnd) / 2;
    if (contentStart + shift > windowStart) return windowStart - contentStart;
    if (contentEnd + shift < windowStart + windowSize) return windowStart + windowSize - contentEnd;
    return shift;
}

// Corners 0 and 2 lie opposite each other, the low one and the high one, so these two are enough
// for the rectangle.
static Engine::Rect InWindow(const Engine::RectTransform& window, const Engine::RectTransform& rectangle) {
    Engine::Vector3 corners[4];
    rectangle.GetWorldCorners(corners);
    const Engine::Vector2 low = window.Owner().PointToLocal(corners[0]), high = window.Owner().PointToLocal(corners[2]);
    return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

void ScrollRectExtensions::ScrollToElement(Engine::Ref<Engine::ScrollView> view, Engine::Ref<Engine::RectTransform> target) {
    Engine::Layout::UpdateAll();
    const auto content = view->Content();
    if (!content || !target) return;
    const Engine::RectTransform& window = WindowOf(*view);
    const Engine::Rect shown = window.LocalRect(), element = InWindow(window, *target), all = InWindow(window, *content);
    Engine::Vector2 shift;
    // An axis that the view doesn't scroll along keeps its shift of 0.
    if (view->IsHorizontal()) shift.X = Shift(shown.X, shown.Width, element.X, element.Right(), all.X, all.Right());
    if (view->IsVertical()) shift.Y = Shift(shown.Y, shown.Height, element.Y, element.Top(), all.Y, all.Top());
    // A target already in place leaves the position unwritten; the bound is a squared length, so
    // it stands for 0.00001 units.
    if (shift.SquaredLength() >= 1e-10f) content->SetAnchoredPosition(content->AnchoredPosition() + shift);
}

void ScrollRectExtensions::ScrollIntoView(Engine::Ref<Engine::ScrollView> view, Engine::Ref<Engine::RectTransform> target) {
    static constexpr float Margin = 50;
    Engine::Layout::UpdateAll();
    const Engine::RectTransform& window = WindowOf(*view);
    const auto content = view->Content();
    const Engine::Rect shown = window.LocalRect(), element = InWindow(window, *target), all = InWindow(window, *content);
    // The second value in each pair keeps the content's end from coming inside the window. With a
    // window of 0 to 400 and content of 0 to 1000, a target at 380 to 480 needs 350 - 480 = -130.
    // For one at 920 to 1000 the margin asks for -650, but the content ends at -600. When a target
    // crosses both margins, its left side decides.
    const float shift = element.X < shown.X + Margin ? std::min(shown.X + Margin - element.X, shown.X - all.X)
        : element.Right() > shown.Right() - Margin   ? std::max(shown.Right() - Margin - element.Right(), shown.Right() - all.Right())
                                                     : 0;
    // This comes before the kill, so a slide that is already under way may finish.
    if (std::abs(shift) < 1) return;
    Engine::Tween::KillAll(view.Get());
    Engine::AnchoredMoveTo(*content, content->AnchoredPosition() + Engine::Vector2{shift, 0}, 0.2f)
        .SetEase(Engine::Ease::OutQuad)
        .SetIdentity(view.Get());
}

void ScrollRectExtensions::ScrollToHorizontalPosition(Engine::Ref<Engine::ScrollView> view, float position) {
    const float from = view->HorizontalPosition();
    // Otherwise an earlier tween would go on writing the position against this one.
    Engine::Tween::KillAll(view.Get());
    Engine::Tween::Progress(
        view, [view, from, position](float progress) { view->SetHorizontalPosition(std::lerp(from, position, progress)); }, 0.2f)
        .SetIdentity(view.Get());
}

void ScrollRectExtensions::Scroll(Engine::Ref<Engine::ScrollView> view, Engine::Vector2 direction) {
    // The part of the content that doesn't fit the window. Positions from 0 to 1 span it, so with
    // content of 1000 and a window of 400 a distance of 150 is 150 / 600 = 0.25. An axis with
    // nothing hidden is skipped, which also avoids a division by zero.
    const Engine::Vector2 range = view->Content()->Size() - WindowOf(*view).Size();
    const auto moved = [](float position, float by) { return std::clamp(position + by, 0.0f, 1.0f); };
    if (range.X > 0 && view->IsHorizontal() && direction.X != 0)
        view->SetHorizontalPosition(moved(view->HorizontalPosition(), direction.X / range.X));
    if (range.Y > 0 && view->IsVertical() && direction.Y != 0)
        view->SetVerticalPosition(moved(view->VerticalPosition(), direction.Y / range.Y));
}

float RectExtensions::OverlapArea(const Engine::Rect& a, const Engine::Rect& b) {
    const float width = std::min(a.Right(), b.Right()) - std::max(a.X, b.X);
    const float height = std::min(a.Top(), b.Top()) - std::max(a.Y, b.Y);
    // Each side is tested by itself, as two negative ones would multiply to a positive area: -2 by
    // -3 would be 6. Rectangles that only touch give 0.
    return width < 0 || height < 0 ? 0 : width * height;
}

Engine::Rect RectTransformExtensions::GetWorldRect(Engine::Ref<Engine::RectTransform> rectangle) {
    Engine::Vector3 corners[4];
    rectangle->GetWorldCorners(corners);
    return {corners[0].X, corners[0].Y, corners[2].X - corners[0].X, corners[2].Y - corners[0].Y};
}

Engine::RoutineHandle RectTransformExtensions::RebuildInFrames(Engine::Ref<Engine::RectTransform> rectangle, int frames) {
    // The wait runs on the CoroutineManager, not on the rectangle that is to be rebuilt.
    return CoroutineManager::CoroutineManager::StartRoutine(RebuildInFramesRoutine(rectangle, frames));
}

Engine::Routine RectTransformExtensions::RebuildInFramesRoutine(Engine::Ref<Engine::RectTransform> rectangle, int frames) {
    for (int i = 0; i < frames; ++i) co_await Engine::NextFrame();
    // The rectangle may have gone during the wait. With no frames to wait for, the rebuild comes
    // without a delay.
    if (rectangle) Engine::Layout::RebuildNow(*rectangle);
}

bool EventSystemExtensions::IsPointerOrAnyFingerOverGameObject() { return Engine::UiEvents::IsAnyPointerOver(); }

// Other code may have taken the sound's listener away while it bound the control anew.
static bool IsReady(const Engine::Selectable* control) {
    // None counts as unusable too, so the callers needn't test their reference first.
    if (!control || !control->IsActiveAndEnabled() || !control->IsInteractable()) return false;
    if (const auto sound = control->Owner().Get<::UI::ButtonSound>()) sound->SetupListeners();
    return true;
}

void InteractableExtensionMethods::Click(Engine::Ref<Engine::Button> button) {
    if (IsReady(button.Get())) button->Press();
}

void InteractableExtensionMethods::Click(Engine::Ref<Engine::Toggle> toggle) {
    // The listeners have to be in place before the value changes, or the change would make no
    // sound; IsReady sees to that.
    if (IsReady(toggle.Get())) toggle->SetIsOn(!toggle->IsOn());
}

void InteractableExtensionMethods::SetValue(Engine::Ref<Engine::Slider> slider, float value) {
    if (IsReady(slider.Get())) slider->SetValue(value);
}

float ImageExtensions::GetAlpha(Engine::Ref<Engine::Graphic> image) { return image->Alpha(); }
void ImageExtensions::SetAlpha(Engine::Ref<Engine::Graphic> image, float alpha) { image->SetAlpha(alpha); }

}
