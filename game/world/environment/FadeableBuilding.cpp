/*
 * Fades the renderers below an object when the player enters a trigger, and back when he leaves
 * unless it is to stay faded. Two factors, _alpha from these fades and _share from Thin, meet in
 * SetAlpha, so their tweens can overlap without undoing each other.
 */
#include "game/world/environment/FadeableBuilding.h"

#include "engine/draw/Renderer.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Ease.h"
#include "game/character/Player.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(World::FadeableBuilding, Engine::Component)
    FIELD(_targetAlphaValue)
    FIELD(_fadeTime)
    FIELD(_smoothLerp)
    FIELD(_stayFadedOut)
    FIELD(_characterTrigger)
END

namespace World {

void FadeableBuilding::OnCreated() {
    Component::OnCreated();
    if (!_characterTrigger) _characterTrigger = Owner().GetOrAdd<CharacterTrigger>();
    _characterTrigger->AddListenerOnCharacterEnter(Engine::Bind<&FadeableBuilding::OnCharacterEnter>(this));
    if (!_stayFadedOut) _characterTrigger->AddListenerOnCharacterExit(Engine::Bind<&FadeableBuilding::OnCharacterExit>(this));
}

void FadeableBuilding::OnStarted() {
    Component::OnStarted();
    // The alpha each renderer starts with is kept as its full value: one at 0.5 goes to 0.3 under
    // a fade of 0.6, and returns to 0.5.
    for (const auto& renderer : Owner().FindAllBelow<Engine::Renderer>(true)) _renderers.push_back({renderer, renderer->Alpha()});
}

bool FadeableBuilding::IsAboutPlayer(const Engine::Ref<::Character::Character>& character) const {
    // An exit reported while either object is inactive starts no fade.
    return Engine::RefCast<::Character::Player>(character) && character->Owner().IsActiveInHierarchy() && Owner().IsActiveInHierarchy();
}

void FadeableBuilding::OnCharacterEnter(Engine::Ref<::Character::Character> character) {
    if (!IsAboutPlayer(character)) return;
    FadeTo(_targetAlphaValue);
    if (_stayFadedOut) _characterTrigger->RemoveListenerOnCharacterEnter(Engine::Bind<&FadeableBuilding::OnCharacterEnter>(this));
}

void FadeableBuilding::OnCharacterExit(Engine::Ref<::Character::Character> character) {
    if (IsAboutPlayer(character)) FadeTo(1);
}

void FadeableBuilding::FadeTo(float alpha) {
    _fade.Kill();
    // Starts from the present alpha, so a fade cut short doesn't jump. The smooth curve turns 0.25
    // into about 0.16; the linear ease leaves it unbent.
    const auto step = [this, before = _alpha, alpha](
                          float t) { SetAlpha(std::lerp(before, alpha, _smoothLerp ? t * t * (3 - 2 * t) : t)); };
    _fade = Engine::Tween::Progress(this, step, _fadeTime).SetEase(Engine::Ease::Linear);
}

void FadeableBuilding::Thin(float share, float duration) {
    const auto step = [this](float now) {
        _share = now;
        // The alpha stays the same, but setting it again brings the new share to the renderers.
        SetAlpha(_alpha);
    };
    _thinning.Kill();
    _thinning = Engine::Tween::To(this, [this] { return _share; }, step, share, duration);
}

void FadeableBuilding::SetAlpha(float alpha) {
    _alpha = alpha;
    for (const Part& part : _renderers)
        if (part.Renderer) part.Renderer->SetAlpha(part.Alpha * alpha * _share);
}

}
