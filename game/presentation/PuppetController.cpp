/*
 * Drives a puppet made of a front and a back rig, of which at most one is seen. The look direction
 * sets _frontEnabled, _backEnabled and the flip of both rigs; UpdateVisibility joins these flags
 * with the culling result and switches the rigs. A routine moves the culling sphere along with the
 * puppet and reports changes of visibility. Alpha goes to cached renderers and separately to the
 * shadows. ResetPuppet brings back the defaults that were remembered on creation.
 */
#include "game/presentation/PuppetController.h"

#include "engine/animate/Animator.h"
#include "engine/animate/AnimatorController.h"
#include "engine/animate/PuppetRig.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/core/CoroutineManager.h"
#include "game/presentation/CharacterShadow.h"
#include "game/presentation/CullingComponent.h"
#include "game/util/FloatExtensions.h"
#include "game/util/VectorExtensions.h"

REFLECT(Character::PuppetController, Util::Pooling::PooledObject)
    FIELD(_front)
    FIELD(_frontAnimator)
    FIELD(_frontBloodParticles)
    FIELD(_frontObjectsToEnableNotFlipped)
    FIELD(_frontObjectsToEnableFlipped)
    FIELD(_back)
    FIELD(_backAnimator)
    FIELD(_backBloodParticles)
    FIELD(_backObjectsToEnableNotFlipped)
    FIELD(_backObjectsToEnableFlipped)
    FIELD(_lockToVerticalLookDirection)
    FIELD(_aboveCharacter)
    FIELD(_centerOfCharacter)
    FIELD(_leftAttackPosition)
    FIELD(_rightAttackPosition)
    FIELD(_battleCollider)
    FIELD(_disableCulling)
    FIELD(_forceVisible)
    FIELD(_resetAnimatorsOnDisable)
END

namespace Character {

using namespace LookDirectionExtensionMethods;
using enum LookDirection;
using ::Util::CoroutineManager::CoroutineManager;

void PuppetController::OnCreated() {
    Component::OnCreated();
    for (const auto& [rig, shadows] : {std::pair(_front, &_frontShadows), std::pair(_back, &_backShadows)}) {
        if (!rig) continue;
        rig->Owner().SetActive(true);
        *shadows = rig->Owner().FindAllBelow<CharacterShadow>(true);
    }
    // Remembered before others are set, so that ResetPuppet can put the original ones back.
    if (_frontAnimator) _defaultFrontAnimatorController = _frontAnimator->Controller();
    if (_backAnimator) _defaultBackAnimatorController = _backAnimator->Controller();
    UpdateVisibility();
}

void PuppetController::OnStarted() {
    PooledObject::OnStarted();
    // Setting a controller repeats this setting, so it holds for the new one too.
    for (const auto& animator : {_frontAnimator, _backAnimator})
        if (animator) animator->SetKeepsStateOnDisable(!_resetAnimatorsOnDisable);
    SetupCulling();
    _cullingCoroutine = CoroutineManager::StartRoutine(UpdateCullingRoutine());
    UpdateCorrectFlipObjects();
}

void PuppetController::OnDestroyed() {
    // Cleaned up before the reference is dropped. From then on IsVisible answers true, as it does
    // without culling.
    if (_cullingComponent) _cullingComponent->CleanUp();
    _cullingComponent = nullptr;
    CoroutineManager::StopRoutine(_cullingCoroutine);
    PooledObject::OnDestroyed();
}

void PuppetController::OnEnabled() { Component::OnEnabled(); }
void PuppetController::OnDisabled() { Component::OnDisabled(); }

// --- movements ---

void PuppetController::SetFrontAnimatorController(Engine::Asset<Engine::AnimatorController> controller) {
    _frontAnimator->SetController(std::move(controller));
    _frontAnimator->SetKeepsStateOnDisable(!_resetAnimatorsOnDisable);
}
void PuppetController::SetBackAnimatorController(Engine::Asset<Engine::AnimatorController> controller) {
    _backAnimator->SetController(std::move(controller));
    _backAnimator->SetKeepsStateOnDisable(!_resetAnimatorsOnDisable);
}

void PuppetController::PlayAnimationState(Engine::AnimatorName state) {
    // The animator of a rig that is switched off is passed over, so the state isn't remembered for
    // it when the puppet turns round later.
    for (const auto& animator : {_backAnimator, _frontAnimator})
        if (animator->IsActiveAndEnabled()) animator->Play(state);
}

// --- where it looks ---

bool PuppetController::IsFlipped() const { return _front->Owner().IsActive() ? _front->Flip() : _back->Flip(); }

LookDirection PuppetController::GetLookDirection() const {
    // Goes by _frontEnabled and not by what is active, so the answer is also right while the
    // puppet is culled. The result is one of the four diagonals, never a straight direction.
    if (_frontEnabled) return _front->Flip() ? SouthWest : SouthEast;
    return _back->Flip() ? NorthWest : NorthEast;
}

void PuppetController::SetLookDirection(LookDirection direction) {
    if (_lockToVerticalLookDirection != None)
        direction = GetNorthSouthComponent(_lockToVerticalLookDirection) == North ? ForceNorth(direction) : ForceSouth(direction);
    const bool isWest = direction == NorthWest || direction == SouthWest || direction == West;
    const bool isEast = direction == NorthEast || direction == SouthEast || direction == East;
    // A direction without east or west keeps the flip there is: a flipped puppet told to look
    // North ends up at NorthWest.
    const bool isFlipped = isWest || (!isEast && _front->Flip());
    _front->SetFlip(isFlipped);
    _back->SetFlip(isFlipped);
    const LookDirection side = GetNorthSouthComponent(direction);
    // Likewise, a direction without north or south leaves the same rig in front.
    if (side != None) _frontEnabled = side == South;
    _backEnabled = !_frontEnabled;
    UpdateCorrectFlipObjects();
    // Comes last, as it acts on the flags set above.
    UpdateVisibility();
}

void PuppetController::SetLookDirection(Engine::Vector3 direction) {
    SetLookDirection(::Util::ExtensionMethods::VectorExtensions::GetLookDirection(direction));
}

static void Turn(PuppetController& puppet, std::initializer_list<LookDirection> circle) {
    // GetLookDirection returns one of the four diagonals, and both circles contain all four, so
    // the search finds its place. After the last entry it goes on with the first.
    const auto* now = std::find(circle.begin(), circle.end(), puppet.GetLookDirection());
    puppet.SetLookDirection(now + 1 == circle.end() ? *circle.begin() : now[1]);
}
void PuppetController::TurnClockwise() { Turn(*this, {NorthEast, SouthEast, SouthWest, NorthWest}); }
void PuppetController::TurnCounterClockwise() { Turn(*this, {NorthEast, NorthWest, SouthWest, SouthEast}); }

void PuppetController::UpdateCorrectFlipObjects() {
    const auto show = [](const std::vector<Engine::Ref<Engine::Object>>& objects, bool isShown) {
        for (const auto& object : objects)
            if (object) object->SetActive(isShown);
    };
    // A missing rig counts as not flipped.
    const bool isFrontFlipped = _front && _front->Flip(), isBackFlipped = _back && _back->Flip();
    show(_frontObjectsToEnableNotFlipped, !isFrontFlipped);
    show(_frontObjectsToEnableFlipped, isFrontFlipped);
    show(_backObjectsToEnableNotFlipped, !isBackFlipped);
    show(_backObjectsToEnableFlipped, isBackFlipped);
}

// --- whether it is seen ---

bool PuppetController::IsVisible() const { return !_cullingComponent || _cullingComponent->IsVisible(); }

// Overrules culling but not the look direction: the rig turned away stays off.
void PuppetController::SetForceVisible(bool isForced) {
    _forceVisible = isForced;
    UpdateVisibility();
}

void PuppetController::UpdateVisibility() {
    const bool isShown = _forceVisible || IsVisible();
    if (_front) _front->Owner().SetActive(isShown && _frontEnabled);
    if (_back) _back->Owner().SetActive(isShown && _backEnabled);
}

void PuppetController::SetupCulling() {
    // A second call keeps the component there is, so the sphere is set up once.
    if (_disableCulling || _cullingComponent) return;
    _cullingComponent = Engine::MakeShared<::Util::Culling::CullingComponent>();
    _cullingComponent->Setup(GetCullingPosition(), GetCullingRadius(), {this, &PuppetController::OnCullingStateChanged},
        {this, &PuppetController::OnCullingSetup});
}

void PuppetController::ShowCullingState(bool isVisible) {
    // Remembered first, so that the same state coming again, from the callback or the routine, is
    // dropped by OnCullingStateChanged. The rigs are switched before the listener hears of it.
    _wasVisible = isVisible;
    UpdateVisibility();
    OnVisibilityChanged(isVisible);
}
// The first result is passed on without comparing, as there is no earlier one to compare it with.
void PuppetController::OnCullingSetup() { ShowCullingState(_cullingComponent->IsVisible()); }
void PuppetController::OnCullingStateChanged(bool isVisible) {
    if (isVisible != _wasVisible) ShowCullingState(isVisible);
}

// The sphere walks along with it, also while nobody owns it.
Engine::Routine PuppetController::UpdateCullingRoutine() {
    while (Lives()) {
        // Waits here as well; without a wait on this path the loop would spin without giving the
        // frame back.
        if (_disableCulling || !_cullingComponent) {
            co_await Engine::NextFrame();
            continue;
        }
        UpdateBoundingSphere();
        OnCullingStateChanged(_cullingComponent->IsVisible());
        // The end of the frame comes after the movements in it, so the sphere is set to where the
        // puppet has arrived.
        co_await Engine::EndOfFrame();
    }
}

void PuppetController::UpdateBoundingSphere() {
    if (_cullingComponent) _cullingComponent->UpdatePositionAndRadius(GetCullingPosition(), GetCullingRadius());
}

Engine::Vector3 PuppetController::GetCullingPosition() {
    // The middle of the picture, taking its lower edge to be half a unit below the owner's
    // position: a height of 2 gives 0.5 above it.
    return Owner().Position() + Engine::Vector3{0, GetBounds(true).Height / 2 - 0.5f};
}
// Half the diagonal and a margin: bounds of 3 by 4 give 2.5 + 0.2 = 2.7.
float PuppetController::GetCullingRadius() { return (GetBounds(true).Size() / 2).Length() + 0.2f; }

Engine::Rect PuppetController::GetBounds(bool useCache) {
    // The cached rectangle stays where it was measured. The culling methods take just its size, so
    // they can use it while the puppet walks. Passing false measures again and renews the cache.
    if (useCache && CachedBounds) return *CachedBounds;
    Engine::Rect bounds;
    CacheRenderers();
    for (const auto& renderer : _renderers)
        if (renderer) bounds = bounds.Around(renderer->Bounds());
    CachedBounds = bounds;
    return bounds;
}

// --- how clearly it is seen ---

void PuppetController::CacheRenderers() {
    // A filled list is kept as it is, so renderers added below the puppet later aren't in it.
    // Particle systems are left out, as Fade stops and starts them instead.
    if (!_renderers.empty()) return;
    _renderers = Owner().FindAllBelow<Engine::Renderer>(true);
    std::erase_if(_renderers, [](const auto& renderer) { return Engine::RefCast<Engine::ParticleSystem>(renderer); });
}

void PuppetController::SetAlpha(float alpha) {
    Alpha = alpha;
    CacheRenderers();
    for (const auto& renderer : _renderers)
        if (renderer) renderer->SetAlpha(alpha);
    SetShadowsAlpha(alpha);
}

float PuppetController::GetShadowsAlpha() const {
    // The first shadow speaks for the rest, since SetShadowsAlpha gives them the same value.
    // Without shadows the answer is 0.
    const auto& shadows = _frontShadows.empty() ? _backShadows : _frontShadows;
    return shadows.empty() ? 0 : shadows.front()->CharacterAlpha();
}
void PuppetController::SetShadowsAlpha(float alpha) {
    for (const auto* shadows : {&_frontShadows, &_backShadows})
        for (const auto& shadow : *shadows)
            if (shadow) shadow->SetCharacterAlpha(alpha);
}

// Replaces a running fade by a new one. If the duration is 0, or is made so because nobody sees
// the puppet, the alpha is set at once and the returned tween is empty.
Engine::Tween PuppetController::Fade(float endValue, float duration, Engine::Ease ease, bool setDurationToZeroIfNotVisible) {
    using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual;
    if (!Lives()) return {};
    if (setDurationToZeroIfNotVisible && !IsVisible()) duration = 0;
    // Comes before the alpha is set, or an older fade would go on and write over it. The identity
    // given to the new tween lets the next call find it here.
    Engine::Tween::KillAll(&Owner());
    const auto particles = Engine::ParticleSystem::ActiveBelow(Owner());
    Engine::Tween tween;
    if (ApproximatelyEqual(duration, 0)) SetAlpha(endValue);
    else
        tween = Engine::Tween::To(
            this, [this] { return GetAlpha(); }, [this](float alpha) { SetAlpha(alpha); }, endValue, duration)
                    .SetEase(ease)
                    .SetLink(&Owner())
                    .SetIdentity(&Owner());
    // Fading to nothing stops new particles from coming; fading to any other value starts the
    // systems again.
    for (const auto& system : particles)
        if (ApproximatelyEqual(endValue, 0)) system->StopEmitting(false);
        else system->Play(false);
    return tween;
}

void PuppetController::FadeInNextFrame(float endValue, float duration) {
    CoroutineManager::ExecuteInFrames({this, [this, endValue, duration] { Fade(endValue, duration, Engine::Ease::InOutQuad, true); }}, 1);
}

// --- for fights ---

float PuppetController::GetBattleColliderBottomOffset(const Engine::Ref<Engine::Object>& root) const {
    // A root at height 3 with the collider's lower edge at 2.5 gives 0.5.
    return _battleCollider ? root->Position().Y - _battleCollider->Bounds().Y : 0;
}

void PuppetController::PlayBlood(int count) {
    // Blood comes from the rig on the side he shows, so it doesn't appear from the one turned
    // away.
    if (_frontEnabled && _frontBloodParticles) _frontBloodParticles->Emit(count);
    if (_backEnabled && _backBloodParticles) _backBloodParticles->Emit(count);
}

// --- back to the pool ---

Engine::Task<> PuppetController::ResetPuppet() {
    // Cleared first, so the former listener hears nothing of what the reset changes.
    OnVisibilityChanged = nullptr;
    SetFrontAnimatorController(_defaultFrontAnimatorController);
    SetBackAnimatorController(_defaultBackAnimatorController);
    _front->ResetPose();
    _back->ResetPose();
    FadeIn(0);
    if (const int layer = Engine::Layers::Find("Character"); layer >= 0) Owner().SetLayerWithDescendants(layer);
    // The next user may wear something of another size, so the bounds are measured anew when they
    // are next asked for.
    CachedBounds.reset();
    co_return;
}

}
