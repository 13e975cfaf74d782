/*
 * Offers one-call tweens for interface components, all but the shake toward an end value over a
 * duration, so that callers need no getters and setters of their own.
 */
#pragma once
#include "engine/routine/Tween.h"

namespace Engine {

// Names are enough for references. To pass a derived component, such as a UiText to the Graphic
// overloads, a caller must include its full header.
class CanvasGroup;
class Graphic;
class Image;
class RectTransform;
class ScrollView;
class Slider;
class UiEffect;
class UiText;

// Ready-made tweens of the interface. The component is owner and target, and the tween is killed with its object.
Tween FadeTo(CanvasGroup& group, float alpha, float duration);
Tween FadeTo(Graphic& graphic, float alpha, float duration);
Tween ColorTo(Graphic& graphic, const Color& color, float duration);
Tween OutlineColorTo(UiText& text, const Color& color, float duration);
Tween FillTo(Image& image, float amount, float duration);
Tween ValueTo(Slider& slider, float value, float duration);
Tween ScrollTo(ScrollView& view, Vector2 normalizedPosition, float duration);
Tween EffectTo(UiEffect& effect, float factor, float duration);
Tween AnchoredMoveTo(RectTransform& rectangle, Vector2 position, float duration, Axes axes = Axes::All);
Tween SizeTo(RectTransform& rectangle, Vector2 sizeDelta, float duration);
Tween ShakeAnchoredPosition(RectTransform& rectangle, const Shake& shake);

}
