#pragma once
#include "game/core/save/SaveContainers.h"

namespace Util::ExtensionMethods {

// A snapshot of an animator: its state and parameters, by the hashes of their names.
struct AnimatorStateData {
    int CurrentState = 0;
    float NormalizedTime = 0;
    SaveMap<int, bool> BoolParameters;
    SaveMap<int, float> FloatParameters;
    SaveMap<int, int> IntParameters;
};

}
