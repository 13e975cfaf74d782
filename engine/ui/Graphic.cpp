/*
 * Fades a graphic's second colour over real time and answers, from its rectangle, whether a point
 * hits it and how it is to look.
 */
#include "engine/ui/Graphic.h"

#include "engine/draw/DrawList.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::Graphic, Engine::UiComponent)
    FIELD(_color)
    FIELD(_isHitTarget)
END

namespace Engine {

void Graphic::FadeTint(const Engine::Color& tint, float seconds) {
    // The fade runs under the address of _tint as its identity, so an earlier one ends here
    // instead of writing over the new tint.
    Tween::KillAll(&_tint);
    if (seconds <= 0 || !IsActiveAndEnabled()) {
        _tint = tint;
        return;
    }
    if (tint == _tint) return;
    Tween::To(
        this, [this] { return _tint; }, [this](Engine::Color value) { _tint = value; }, tint, seconds)
        .SetClock(TweenClock::Real)
        .SetIdentity(&_tint);
}

PictureLook Graphic::Look() const {
    PictureLook look;
    Rectangle().ChangeLook(look);
    return look;
}

bool Graphic::IsHit(Vector2 screenPoint) const { return Rectangle().ContainsScreenPoint(screenPoint); }

}
