#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <memory>
#include <span>
#include <string_view>

namespace Engine {

class AnimatorController;
struct AnimatorParameter;
struct AnimatorRun;

// The name of a state or parameter, or the number that stands for it in code and saves (StableHash).
struct AnimatorName {
    AnimatorName(int hash) : Hash(hash) {}
    AnimatorName(std::string_view name);
    AnimatorName(const char* name) : AnimatorName(std::string_view(name)) {}
    AnimatorName(const std::string& name) : AnimatorName(std::string_view(name)) {}
    int Hash;
};

// Both animate as long as their object is active.
enum class AnimatorCulling { AlwaysAnimate, CullCompletely };

// Moves the objects below it as its controller says. What the controller doesn't have, is ignored: old saves may name it.
//
// Placements that the current clip leaves alone go back to those of the template. All times are game time.
class Animator : public Component {
public:
    Animator();
    ~Animator() override;

    const Asset<AnimatorController>& Controller() const { return _controller; }
    // Begins anew, with all parameters at their defaults.
    void SetController(Asset<AnimatorController> controller);
    void Rebind();

    // Takes effect with the animator's next step, in this frame or the next one; a state that runs already begins again. There is
    // one layer, 0.
    void Play(AnimatorName state, int layer = 0, float normalizedTime = 0);

    struct State {
        int Hash = 0;              // of its name, the full path being the same
        float NormalizedTime = 0;  // in lengths of the movement, whole loops included
        float Length = 0;          // seconds
    };
    State CurrentState(int layer = 0) const;

    std::span<const AnimatorParameter> Parameters() const;
    float GetFloat(AnimatorName parameter) const;
    int GetInt(AnimatorName parameter) const { return static_cast<int>(GetFloat(parameter)); }
    bool GetBool(AnimatorName parameter) const { return GetFloat(parameter) != 0; }
    void SetFloat(AnimatorName parameter, float value);
    void SetInt(AnimatorName parameter, int value) { SetFloat(parameter, static_cast<float>(value)); }
    void SetBool(AnimatorName parameter, bool value) { SetFloat(parameter, value ? 1.0f : 0.0f); }
    // Stays set until a transition uses it.
    void SetTrigger(AnimatorName parameter) { SetBool(parameter, true); }
    void ResetTrigger(AnimatorName parameter) { SetBool(parameter, false); }

    // Without it, an object that is switched off forgets state and parameters.
    void SetKeepsStateOnDisable(bool keeps) { _keepsStateOnDisable = keeps; }
    AnimatorCulling Culling() const { return _culling; }
    void SetCulling(AnimatorCulling culling) { _culling = culling; }

    static void Install();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct DueEvent;
    static void RunAll();
    static void PoseLateOnes();

    void Reset();
    void Advance(float seconds, std::vector<DueEvent>& events);

    Asset<AnimatorController> _controller;
    bool _keepsStateOnDisable = false;
    AnimatorCulling _culling = AnimatorCulling::AlwaysAnimate;
    std::unique_ptr<AnimatorRun> _run;

    REFLECTED
};

}
