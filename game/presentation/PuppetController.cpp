#include "game/presentation/PuppetController.h"

#include "engine/animate/Animator.h"
#include "engine/draw/RendererTweens.h"
#include "engine/animate/AnimatorController.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"

REFLECT(Character::PuppetController, Util::Pooling::PooledObject)
    FIELD(_front)
    FIELD(_frontAnimator)
    FIELD(_frontObjectsToEnableNotFlipped)
    FIELD(_frontObjectsToEnableFlipped)
    FIELD(_back)
    FIELD(_backAnimator)
    FIELD(_backObjectsToEnableNotFlipped)
    FIELD(_backObjectsToEnableFlipped)
    FIELD(_lockToVerticalLookDirection)
    FIELD(_aboveCharacter)
    FIELD(_centerOfCharacter)
    FIELD(_leftAttackPosition)
    FIELD(_rightAttackPosition)
    FIELD(_battleCollider)
    FIELD(_resetAnimatorsOnDisable)
END

namespace Character {

using namespace LookDirectionExtensionMethods;
using enum LookDirection;

void PuppetController::OnCreated() {
    Component::OnCreated();
    RememberTransforms(_front);
    RememberTransforms(_back);
    _defaultFrontAnimatorController = _frontAnimator->Controller();
    _defaultBackAnimatorController = _backAnimator->Controller();
    _frontAnimator->SetKeepsStateOnDisable(!_resetAnimatorsOnDisable);
    _backAnimator->SetKeepsStateOnDisable(!_resetAnimatorsOnDisable);
    // It begins with its face to the camera.
    _backEnabled = false;
    UpdateVisibility();
    UpdateCorrectFlipObjects();
}

void PuppetController::OnEnabled() { Component::OnEnabled(); }
void PuppetController::OnDisabled() { Component::OnDisabled(); }

void PuppetController::RememberTransforms(const Engine::Ref<Engine::Object>& rig) {
    rig->Visit([&](Engine::Object& part) {
        _defaultTransformData.push_back({&part, part.LocalPosition(), part.LocalRotation(), part.LocalScale()});
        return true;
    });
}

// --- movements ---

void PuppetController::SetFrontAnimatorController(Engine::Asset<Engine::AnimatorController> controller) {
    _frontAnimator->SetController(std::move(controller));
}
void PuppetController::SetBackAnimatorController(Engine::Asset<Engine::AnimatorController> controller) {
    _backAnimator->SetController(std::move(controller));
}

void PuppetController::PlayAnimationState(Engine::AnimatorName state) {
    for (const auto& animator : {_backAnimator, _frontAnimator})
        if (animator->IsActiveAndEnabled()) animator->Play(state);
}

// --- where it looks ---

bool PuppetController::IsFlipped() const { return _front->LocalScale().X < 0; }

void PuppetController::SetFlipped(bool isFlipped) {
    for (const auto& rig : {_front, _back}) {
        Engine::Vector3 scale = rig->LocalScale();
        scale.X = isFlipped ? -std::abs(scale.X) : std::abs(scale.X);
        rig->SetLocalScale(scale);
    }
}

LookDirection PuppetController::GetLookDirection() const {
    if (_frontEnabled) return IsFlipped() ? SouthWest : SouthEast;
    return IsFlipped() ? NorthWest : NorthEast;
}

void PuppetController::SetLookDirection(LookDirection direction) {
    if (_lockToVerticalLookDirection != None)
        direction = GetNorthSouthComponent(_lockToVerticalLookDirection) == North ? ForceNorth(direction) : ForceSouth(direction);
    const bool isWest = direction == NorthWest || direction == SouthWest || direction == West;
    if (isWest || direction == NorthEast || direction == SouthEast || direction == East) SetFlipped(isWest);
    const LookDirection side = GetNorthSouthComponent(direction);
    if (side != None) _frontEnabled = side == South;
    _backEnabled = !_frontEnabled;
    UpdateCorrectFlipObjects();
    UpdateVisibility();
}

static void Turn(PuppetController& puppet, std::initializer_list<LookDirection> circle) {
    const auto* now = std::find(circle.begin(), circle.end(), puppet.GetLookDirection());
    puppet.SetLookDirection(now + 1 == circle.end() ? *circle.begin() : now[1]);
}
void PuppetController::TurnClockwise() { Turn(*this, {NorthEast, SouthEast, SouthWest, NorthWest}); }
void PuppetController::TurnCounterClockwise() { Turn(*this, {NorthEast, NorthWest, SouthWest, SouthEast}); }

void PuppetController::UpdateVisibility() {
    _front->SetActive(_frontEnabled);
    _back->SetActive(_backEnabled);
}

void PuppetController::SetForceVisible(bool isForced) {
    _forceVisible = isForced;
    UpdateVisibility();
}

Engine::Tween PuppetController::Fade(float alpha, float duration, Engine::Ease ease, bool atOnceWhenNotVisible) {
    return Engine::FadeBelow(Owner(), alpha, atOnceWhenNotVisible && !IsVisible() ? 0 : duration).SetEase(ease);
}

float PuppetController::GetBattleColliderBottomOffset(const Engine::Ref<Engine::Object>& root) const {
    return _battleCollider ? root->Position().Y - _battleCollider->Bounds().Y : 0;
}

void PuppetController::UpdateCorrectFlipObjects() {
    const auto show = [](const std::vector<Engine::Ref<Engine::Object>>& objects, bool isShown) {
        for (const auto& object : objects)
            if (object) object->SetActive(isShown);
    };
    const bool isFlipped = IsFlipped();
    show(_frontObjectsToEnableNotFlipped, !isFlipped);
    show(_frontObjectsToEnableFlipped, isFlipped);
    show(_backObjectsToEnableNotFlipped, !isFlipped);
    show(_backObjectsToEnableFlipped, isFlipped);
}

Engine::Routine PuppetController::ResetPuppet() {
    OnVisibilityChanged = nullptr;
    _frontAnimator->SetController(_defaultFrontAnimatorController);
    _backAnimator->SetController(_defaultBackAnimatorController);
    for (const TransformData& data : _defaultTransformData) {
        if (!data.Transform) continue;
        data.Transform->SetLocalPosition(data.Position);
        data.Transform->SetLocalRotation(data.Rotation);
        data.Transform->SetLocalScale(data.Scale);
    }
    if (const int layer = Engine::Layers::Find("Character"); layer >= 0) Owner().SetLayerWithDescendants(layer);
    co_return;
}

}
