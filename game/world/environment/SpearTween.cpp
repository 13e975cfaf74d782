/*
 * Plays one thrust of a sprite each time it is enabled: it moves out while fading in, waits, then
 * moves back while fading out. Append sets a step after those before it, and Join runs one beside
 * the last appended.
 */
#include "game/world/environment/SpearTween.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Ease.h"

REFLECT(World::SpearTween, Engine::Component)
    FIELD(_spriteRenderer)
    FIELD(_fromLocalPosition)
    FIELD(_toLocalPosition)
    FIELD(_inDuration)
    FIELD(_stayDuration)
    FIELD(_outDuration)
END

namespace World {

void SpearTween::OnEnabled() {
    Component::OnEnabled();
    Engine::Object& spear = _spriteRenderer->Owner();
    // Disabling can kill the sequence halfway, so place and alpha are set back before each run.
    spear.SetLocalPosition(_fromLocalPosition);
    _spriteRenderer->SetAlpha(0);
    _sequence = Engine::Sequence();
    _sequence.Append(Engine::MoveLocalTo(spear, _toLocalPosition, _inDuration).SetEase(Engine::Ease::OutQuad));
    _sequence.Join(Engine::FadeTo(*_spriteRenderer, 1, _inDuration).SetEase(Engine::Ease::OutQuad));
    _sequence.AppendInterval(_stayDuration);
    _sequence.Append(Engine::MoveLocalTo(spear, _fromLocalPosition, _outDuration).SetEase(Engine::Ease::InQuad));
    _sequence.Join(Engine::FadeTo(*_spriteRenderer, 0, _outDuration).SetEase(Engine::Ease::InQuad));
    _sequence.SetLink(&Owner());
}

void SpearTween::OnDisabled() {
    _sequence.Kill();
    Component::OnDisabled();
}

}
