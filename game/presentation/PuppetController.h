#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/routine/Tween.h"
#include "game/util/PooledObject.h"

#include <vector>

namespace Engine {
class Animator;
class AnimatorController;
struct AnimatorName;
}

namespace Character {

enum class LookDirection;

// What the player sees of a character: a rig that shows the front and one that shows the back. One of them is seen at a time;
// both are drawn looking east, and mirrored they look west.
class PuppetController : public Util::Pooling::PooledObject {
public:
    // Tells the character that it came into view or left it.
    Engine::Callback<void(bool)> OnVisibilityChanged;

    Engine::Ref<Engine::Object> Front() const { return _front; }
    Engine::Ref<Engine::Object> Back() const { return _back; }
    Engine::Ref<Engine::Animator> FrontAnimator() const { return _frontAnimator; }
    Engine::Ref<Engine::Animator> BackAnimator() const { return _backAnimator; }
    // Of the rig that is seen.
    Engine::Ref<Engine::Animator> GetActiveAnimator() const { return _frontEnabled ? _frontAnimator : _backAnimator; }
    void SetFrontAnimatorController(Engine::Asset<Engine::AnimatorController> controller);
    void SetBackAnimatorController(Engine::Asset<Engine::AnimatorController> controller);
    void PlayAnimationState(Engine::AnimatorName state);

    LookDirection GetLookDirection() const;
    // Level directions keep the side that is seen, straight ones the mirroring.
    virtual void SetLookDirection(LookDirection direction);
    void TurnClockwise();
    void TurnCounterClockwise();
    bool IsFlipped() const;

    bool IsVisible() const { return true; }
    // Shown though nobody is near: whoever fights.
    bool ForceVisible() const { return _forceVisible; }
    void SetForceVisible(bool isForced);
    // What nobody sees may fade at once.
    Engine::Tween Fade(float alpha, float duration, Engine::Ease ease, bool atOnceWhenNotVisible);
    // To be built: so many drops.
    void PlayBlood(int /*drops*/) {}
    // How far the body in a fight reaches below the feet of this character; 0 without one.
    float GetBattleColliderBottomOffset(const Engine::Ref<Engine::Object>& root) const;
    void UpdateVisibility();

    // Where numbers and effects attach, where an attacker stands, and the body in a fight; each may be missing.
    Engine::Ref<Engine::Object> AboveCharacter() const { return _aboveCharacter; }
    Engine::Ref<Engine::Object> CenterOfCharacter() const { return _centerOfCharacter; }
    Engine::Ref<Engine::Object> LeftAttackPosition() const { return _leftAttackPosition; }
    Engine::Ref<Engine::Object> RightAttackPosition() const { return _rightAttackPosition; }
    Engine::Ref<Engine::Collider> BattleCollider() const { return _battleCollider; }

    // As the template has it, before it goes back to the pool.
    virtual Engine::Routine ResetPuppet();

protected:
    void OnCreated() override;
    // Its character gives it back, not its being switched off.
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct TransformData {
        Engine::Ref<Engine::Object> Transform;
        Engine::Vector3 Position;
        Engine::Quaternion Rotation;
        Engine::Vector3 Scale;
    };

    void RememberTransforms(const Engine::Ref<Engine::Object>& rig);
    void SetFlipped(bool isFlipped);
    void UpdateCorrectFlipObjects();

    Engine::Ref<Engine::Object> _front, _back;
    Engine::Ref<Engine::Animator> _frontAnimator, _backAnimator;
    std::vector<Engine::Ref<Engine::Object>> _frontObjectsToEnableNotFlipped, _frontObjectsToEnableFlipped;
    std::vector<Engine::Ref<Engine::Object>> _backObjectsToEnableNotFlipped, _backObjectsToEnableFlipped;
    LookDirection _lockToVerticalLookDirection{};  // its side stays; None: no lock
    Engine::Ref<Engine::Object> _aboveCharacter, _centerOfCharacter, _leftAttackPosition, _rightAttackPosition;
    Engine::Ref<Engine::Collider> _battleCollider;
    bool _resetAnimatorsOnDisable = false;

    bool _frontEnabled = true, _backEnabled = true, _forceVisible = false;
    Engine::Asset<Engine::AnimatorController> _defaultFrontAnimatorController, _defaultBackAnimatorController;
    std::vector<TransformData> _defaultTransformData;

    REFLECTED
};

}
