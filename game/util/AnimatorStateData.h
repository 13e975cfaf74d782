#pragma once
#include "game/core/save/SaveContainers.h"
#include "game/util/AnimatorStrings.h"

#include <string_view>

namespace Engine {
class Animator;
}

namespace Util::ExtensionMethods {

// A snapshot of an animator: its state and parameters, by the hashes of their names. Characters keep it while they have no
// figure, and saves keep it for good. Triggers are never part of it.
struct AnimatorStateData {
    int CurrentState = AnimatorStrings::Idle;
    float NormalizedTime = 0;  // in lengths of the state, whole loops included
    SaveMap<int, bool> BoolParameters = NewSaveMap<int, bool>();
    SaveMap<int, float> FloatParameters = NewSaveMap<int, float>();
    SaveMap<int, int> IntParameters = NewSaveMap<int, int>();

    void SetBool(int nameHash, bool value) { (*BoolParameters)[nameHash] = value; }
    void SetFloat(int nameHash, float value) { (*FloatParameters)[nameHash] = value; }
    void SetInt(int nameHash, int value) { (*IntParameters)[nameHash] = value; }
    void SetBool(std::string_view name, bool value) { SetBool(Engine::StableHash(name), value); }
    void SetFloat(std::string_view name, float value) { SetFloat(Engine::StableHash(name), value); }
    void SetInt(std::string_view name, int value) { SetInt(Engine::StableHash(name), value); }
};

struct AnimatorExtensionMethods {
    static Engine::Shared<AnimatorStateData> GetStateData(const Engine::Animator& animator);
    static void GetStateData(const Engine::Animator& animator, AnimatorStateData& data);
    // Also onto an animator with another controller: what it doesn't have, it ignores.
    static void RestoreState(Engine::Animator& animator, const AnimatorStateData& data);
};

}
