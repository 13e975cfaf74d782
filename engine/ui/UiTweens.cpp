/*
 * Builds tweens for interface components from a getter, a setter, an end value and a duration. All
 * but the shake go through TweenOf, which takes the component itself; the shake names its target
 * and its link by hand. Values change through the setters held by the returned tween.
 */
#include "engine/ui/UiTweens.h"

#include "engine/routine/ComponentTween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"

namespace Engine {

// Takes the wanted value on the chosen axis and the current one on the other: from {10, 20} to
// {50, 80}, Axes::X gives {50, 20}, Axes::Y gives {10, 80} and Axes::All gives {50, 80}.
static Vector2 Along(Vector2 current, Vector2 wanted, Axes axes) {
    return {axes == Axes::Y ? current.X : wanted.X, axes == Axes::X ? current.Y : wanted.Y};
}

Tween FadeTo(CanvasGroup& group, float alpha, float duration) {
    return TweenOf(group, [](auto& g) { return g.Alpha(); }, [](auto& g, float a) { g.SetAlpha(a); }, alpha, duration);
}
Tween FadeTo(Graphic& graphic, float alpha, float duration) {
    return TweenOf(graphic, [](auto& g) { return g.Alpha(); }, [](auto& g, float a) { g.SetAlpha(a); }, alpha, duration);
}
Tween ColorTo(Graphic& graphic, const Color& color, float duration) {
    return TweenOf(graphic, [](auto& g) { return g.Color(); }, [](auto& g, Color c) { g.SetColor(c); }, color, duration);
}
Tween OutlineColorTo(UiText& text, const Color& color, float duration) {
    return TweenOf(text, [](auto& t) { return t.OutlineColor(); }, [](auto& t, Color c) { t.SetOutlineColor(c); }, color, duration);
}
Tween FillTo(Image& image, float amount, float duration) {
    return TweenOf(image, [](auto& i) { return i.FillAmount(); }, [](auto& i, float a) { i.SetFillAmount(a); }, amount, duration);
}
Tween ValueTo(Slider& slider, float value, float duration) {
    return TweenOf(slider, [](auto& s) { return s.Value(); }, [](auto& s, float v) { s.SetValue(v); }, value, duration);
}
Tween ScrollTo(ScrollView& view, Vector2 normalizedPosition, float duration) {
    return TweenOf(
        view, [](auto& v) { return v.NormalizedPosition(); }, [](auto& v, Vector2 p) { v.SetNormalizedPosition(p); }, normalizedPosition,
        duration);
}
Tween EffectTo(UiEffect& effect, float factor, float duration) {
    return TweenOf(effect, [](auto& e) { return e.Factor(); }, [](auto& e, float f) { e.SetFactor(f); }, factor, duration);
}
// The setter reads the position anew each time it runs, so with one axis chosen, the other can be
// moved meanwhile by something else without being pulled back.
Tween AnchoredMoveTo(RectTransform& rectangle, Vector2 position, float duration, Axes axes) {
    return TweenOf(
        rectangle, [](auto& r) { return r.AnchoredPosition(); },
        [axes](auto& r, Vector2 p) { r.SetAnchoredPosition(Along(r.AnchoredPosition(), p, axes)); }, position, duration);
}
Tween SizeTo(RectTransform& rectangle, Vector2 sizeDelta, float duration) {
    return TweenOf(rectangle, [](auto& r) { return r.SizeDelta(); }, [](auto& r, Vector2 s) { r.SetSizeDelta(s); }, sizeDelta, duration);
}
// ShakeValue is given Vector3 values, so the position is widened in the getter and cut back in the
// setter. The lambdas hold a plain pointer; the link ties the tween to the object which that
// pointer depends on.
Tween ShakeAnchoredPosition(RectTransform& rectangle, const Shake& shake) {
    RectTransform* const target = &rectangle;
    return ShakeValue(
        target, [target] { return Vector3(target->AnchoredPosition()); }, [target](Vector3 p) { target->SetAnchoredPosition(p); }, shake)
        .SetTarget(target)
        .SetLink(Ref<Object>(&rectangle.Owner()));
}

}
