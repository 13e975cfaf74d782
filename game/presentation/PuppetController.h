#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "engine/routine/Task.h"
#include "engine/routine/Tween.h"
#include "game/util/PooledObject.h"

#include <optional>
#include <vector>

namespace Engine {
class Animator;
class AnimatorController;
class ParticleSystem;
class PuppetRig;
class Renderer;
struct AnimatorName;
}
namespace Util::Culling {
class CullingComponent;
}

namespace Character {

class CharacterShadow;
enum class LookDirection;

// What the player sees of a character: a rig that shows the front and one that shows the back. One of them is seen at a time;
// both are drawn looking east, and mirrored they look west. Characters share puppets: each takes one while he is near the screen.
class PuppetController : public Util::Pooling::PooledObject {
public:
    // A puppet's scale for each centimetre of its character's height.
    static constexpr float HeightToScale = 0.00095666666f;

    // --- its two rigs ---
    Engine::Ref<Engine::PuppetRig> Front() const { return _front; }
    Engine::Ref<Engine::PuppetRig> Back() const { return _back; }
    Engine::Ref<Engine::Animator> FrontAnimator() const { return _frontAnimator; }
    Engine::Ref<Engine::Animator> BackAnimator() const { return _backAnimator; }
    // Of the rig that is seen.
    Engine::Ref<Engine::Animator> GetActiveAnimator() const { return _frontEnabled ? _frontAnimator : _backAnimator; }
    void SetFrontAnimatorController(Engine::Asset<Engine::AnimatorController> controller);
    void SetBackAnimatorController(Engine::Asset<Engine::AnimatorController> controller);
    void PlayAnimationState(Engine::AnimatorName state);

    // --- where it looks ---
    LookDirection GetLookDirection() const;
    // Level directions keep the side that is seen, straight ones the mirroring.
    virtual void SetLookDirection(LookDirection direction);
    void SetLookDirection(Engine::Vector3 direction);
    void TurnClockwise();
    void TurnCounterClockwise();
    bool IsFlipped() const;

    // --- whether it is seen ---
    // Tells the character that it came into view or left it.
    Engine::Callback<void(bool)> OnVisibilityChanged;
    bool IsVisible() const;
    // It is shown though no camera of the world sees it: in a fight.
    bool ForceVisible() const { return _forceVisible; }
    void SetForceVisible(bool isForced);
    // For figures that the world's camera never sees, as in menus: they are always shown.
    bool DisableCulling() const { return _disableCulling; }
    void SetDisableCulling(bool isDisabled) { _disableCulling = isDisabled; }
    void UpdateVisibility();

    // --- how clearly it is seen ---
    float GetAlpha() const { return Alpha; }
    virtual void SetAlpha(float alpha);
    // None when the alpha was set at once. Takes the place of a fade that runs; particles end and begin with it.
    Engine::Tween Fade(float endValue, float duration, Engine::Ease ease, bool setDurationToZeroIfNotVisible);
    void FadeIn(float duration) { FadeInNextFrame(1, duration); }
    void FadeOut(float duration) { FadeInNextFrame(0, duration); }
    float GetShadowsAlpha() const;
    void SetShadowsAlpha(float alpha);
    float Alpha = 1;

    // --- its size ---
    // Around everything that is drawn. Measured once and remembered; whoever makes it larger empties CachedBounds.
    Engine::Rect GetBounds(bool useCache);
    std::optional<Engine::Rect> CachedBounds;
    Engine::Vector3 GetCullingPosition();
    float GetCullingRadius();
    void UpdateBoundingSphere();

    // --- for fights ---
    // Where numbers and effects attach, where an attacker stands, and the body in a fight; each may be missing.
    Engine::Ref<Engine::Object> AboveCharacter() const { return _aboveCharacter; }
    Engine::Ref<Engine::Object> CenterOfCharacter() const { return _centerOfCharacter; }
    Engine::Ref<Engine::Object> LeftAttackPosition() const { return _leftAttackPosition; }
    Engine::Ref<Engine::Object> RightAttackPosition() const { return _rightAttackPosition; }
    Engine::Ref<Engine::Collider> BattleCollider() const { return _battleCollider; }
    // How high the root stands above the lowest point of that body.
    float GetBattleColliderBottomOffset(const Engine::Ref<Engine::Object>& root) const;
    void PlayBlood(int count);

    // As the template has it, before it goes back to the pool.
    virtual Engine::Task<> ResetPuppet();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;
    // Its character gives it back, not its being switched off.
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetupCulling();
    Engine::Routine UpdateCullingRoutine();
    void OnCullingStateChanged(bool isVisible);
    void OnCullingSetup();
    void ShowCullingState(bool isVisible);
    void FadeInNextFrame(float endValue, float duration);
    void CacheRenderers();
    void UpdateCorrectFlipObjects();

    Engine::Ref<Engine::PuppetRig> _front, _back;
    Engine::Ref<Engine::Animator> _frontAnimator, _backAnimator;
    Engine::Ref<Engine::ParticleSystem> _frontBloodParticles, _backBloodParticles;
    std::vector<Engine::Ref<Engine::Object>> _frontObjectsToEnableNotFlipped, _frontObjectsToEnableFlipped;
    std::vector<Engine::Ref<Engine::Object>> _backObjectsToEnableNotFlipped, _backObjectsToEnableFlipped;
    LookDirection _lockToVerticalLookDirection{};  // its side stays; None: no lock
    Engine::Ref<Engine::Object> _aboveCharacter, _centerOfCharacter, _leftAttackPosition, _rightAttackPosition;
    Engine::Ref<Engine::Collider> _battleCollider;
    bool _disableCulling = false, _forceVisible = false;
    bool _resetAnimatorsOnDisable = false;

    Engine::Shared<::Util::Culling::CullingComponent> _cullingComponent;
    Engine::RoutineHandle _cullingCoroutine;
    bool _wasVisible = false;
    bool _frontEnabled = true, _backEnabled = true;
    Engine::Asset<Engine::AnimatorController> _defaultFrontAnimatorController, _defaultBackAnimatorController;
    std::vector<Engine::Ref<CharacterShadow>> _frontShadows, _backShadows;
    std::vector<Engine::Ref<Engine::Renderer>> _renderers;  // that fade with it

    REFLECTED
};

}
