/*
 * Keeps a shadow sprite under its target and fades and scales it by their vertical distance.
 * OnStarted forces the first update, OnLate asks for one again and again, and a change of alpha
 * forces another. UpdatePosition does all the work and leaves the shadow's own height and depth
 * alone.
 */
#include "game/presentation/CharacterShadow.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"

REFLECT(Character::CharacterShadow, Engine::Component)
    FIELD(_followTarget)
    FIELD(_maxRange)
    FIELD(_minDistanceColor)
    FIELD(_maxDistanceColor)
    FIELD(_minDistanceScale)
    FIELD(_maxDistanceScale)
END

namespace Character {

void CharacterShadow::OnStarted() {
    Component::OnStarted();
    UpdatePosition(true);
}
void CharacterShadow::OnLate() { UpdatePosition(false); }

Engine::Ref<Engine::SpriteRenderer> CharacterShadow::Shadow() {
    if (!_shadow) _shadow = Get<Engine::SpriteRenderer>();
    return _shadow;
}

void CharacterShadow::SetCharacterAlpha(float alpha) {
    _characterAlpha = alpha;
    // Forced, because a new alpha has to show even when the target stands still.
    UpdatePosition(true);
}

void CharacterShadow::UpdatePosition(bool forceUpdate) {
    if (!_followTarget || !Shadow()) return;
    const Engine::Vector3 target = _followTarget->Position(), own = Owner().Position();
    if (!forceUpdate && ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(target.X, own.X)) return;
    Owner().SetPosition({target.X, own.Y, own.Z});
    // With the default range of 3, a gap of 1.5 gives t = 0.5 and an alpha of about 0.216, before
    // the character's own alpha is multiplied in.
    const float t = std::clamp(std::abs(own.Y - target.Y) / _maxRange, 0.0f, 1.0f);
    const Engine::Color color = Engine::Color::Lerp(_minDistanceColor, _maxDistanceColor, t);
    Shadow()->SetColor(color.WithAlpha(color.A * _characterAlpha));
    Owner().SetLocalScale(Engine::Vector3::Lerp(_minDistanceScale, _maxDistanceScale, t));
}

void CharacterShadow::SetMinScale() { _minDistanceScale = Owner().LocalScale(); }
void CharacterShadow::SetMaxScale() { _maxDistanceScale = Owner().LocalScale(); }

}
