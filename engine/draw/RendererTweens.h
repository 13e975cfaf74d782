#pragma once
#include "engine/routine/Tween.h"

namespace Engine {

class Camera;
class Material;
class Renderer;

// Ready-made tweens of the world's look. The component is owner and target, its object the link.
Tween FadeTo(Renderer& renderer, float alpha, float duration);
Tween ColorTo(Renderer& renderer, const Color& color, float duration);
// The alpha of the material's own colour.
Tween FadeTo(Material& material, float alpha, float duration);
Tween ZoomTo(Camera& camera, float orthographicSize, float duration);
// All renderers on the object and below it, inactive ones included, each from the alpha that it has. The object is target and link.
Tween FadeBelow(Object& object, float alpha, float duration);

}
