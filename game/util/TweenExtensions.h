#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Tween.h"

namespace Engine {
class VirtualCamera;
}

namespace Util::ExtensionMethods {

struct TweenExtensions {
    // More callbacks for a tween that runs; those that it has are kept.
    static Engine::Tween AppendOnComplete(Engine::Tween tween, Engine::Callback<void()> callback);
    // Between two values as an ease would have it.
    static float GetValue(Engine::Ease ease, float min, float max, float t) { return min + (max - min) * Engine::Evaluate(ease, t); }

    static Engine::Tween DOOrthographicSize(Engine::Ref<Engine::VirtualCamera> camera, float endValue, float duration);
    // The camera glides to something that may move meanwhile, keeps its depth, and follows it from then on.
    static Engine::Tween DOFollow(Engine::Ref<Engine::VirtualCamera> camera, Engine::Ref<Engine::Object> follow, float duration);
    // What a gliding camera is on its way to; none for one that isn't.
    static Engine::Ref<Engine::Object> GetFutureFollowTarget(Engine::Ref<Engine::VirtualCamera> camera);
    static void Init();
};

}
