/*
 * Cuts a context's clip rectangle down to its overlap with this element's inset bounds.
 */
#include "engine/ui/Mask.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::Mask::Inset)
    FIELD(Left)
    FIELD(Bottom)
    FIELD(Right)
    FIELD(Top)
END
REFLECT(Engine::Mask, Engine::UiComponent)
    FIELD(_insets)
END

namespace Engine {

void Mask::Narrow(UiContext& context) const {
    const Rect bounds = Rectangle().WorldBounds();
    // The bounds are in world units, so insets are scaled first: at scale 2 an inset of 10 takes
    // off 20.
    const Vector3 scale = Owner().WorldScale();
    const float left = std::max(bounds.X + _insets.Left * scale.X, context.Clip.X);
    const float bottom = std::max(bounds.Y + _insets.Bottom * scale.Y, context.Clip.Y);
    const float right = std::min(bounds.Right() - _insets.Right * scale.X, context.Clip.Right());
    const float top = std::min(bounds.Top() - _insets.Top * scale.Y, context.Clip.Top());
    // Without an overlap the size stops at 0 instead of turning negative.
    context.Clip = {left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f)};
}

}
