/*
 * Runs the clock of the shine effect, whose elapsed time below 0 means that it rests.
 */
#include "engine/ui/UiEffect.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Engine::UiEffect, Engine::UiComponent)
    FIELD(_factor)
END
REFLECT(Engine::GreyscaleEffect, Engine::UiEffect)
END
REFLECT(Engine::ShineEffect, Engine::UiEffect)
    FIELD(_duration)
    FIELD(_pause)
    FIELD(_isEndless)
    OPERATION(Play)
    OPERATION(Stop)
END

namespace Engine {

void ShineEffect::OnEnabled() {
    if (_isEndless) Play();
}

void ShineEffect::Play() {
    _elapsed = 0;
    SetFactor(0);
}

void ShineEffect::Stop() {
    _elapsed = -1;
    SetFactor(0);
}

void ShineEffect::OnFrame() {
    if (!IsPlaying()) return;
    _elapsed += Time::UnscaledDelta();
    // SetFactor clamps, so the factor stays at 1 during the pause. With a duration of 0.8 and a
    // pause of 2, an endless run starts again at 2.8 seconds.
    SetFactor(_elapsed / _duration);
    if (_elapsed < _duration) return;
    if (!_isEndless) Stop();
    else if (_elapsed >= _duration + _pause) Play();
}

}
