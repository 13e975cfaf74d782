/*
 * Builds tweens for virtual cameras and remembers which target a gliding camera will follow.
 * DOFollow notes the new target, frees the camera from its old one and hands over the new one at
 * the end of the glide; GetFutureFollowTarget answers from that note in between.
 */
#include "game/util/TweenExtensions.h"

#include "engine/draw/VirtualCamera.h"
#include "engine/object/Startup.h"
#include "game/util/TransformExtensions.h"

#include <unordered_map>

namespace Util::ExtensionMethods {

using Engine::Object;
using Engine::Ref;
using Engine::Tween;
using Engine::VirtualCamera;

// A second DOFollow for the same camera overwrites its entry.
static std::unordered_map<Ref<VirtualCamera>, Ref<Object>, Engine::RefHash, Engine::SameRef> followTargets;

void TweenExtensions::Init() { followTargets.clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &TweenExtensions::Init);

Tween TweenExtensions::AppendOnComplete(Tween tween, Engine::Callback<void()> callback) {
    // An inactive tween comes back unchanged, and the callback isn't registered.
    if (tween.IsActive()) tween.OnComplete(std::move(callback));
    return tween;
}

Tween TweenExtensions::DOOrthographicSize(Ref<VirtualCamera> camera, float endValue, float duration) {
    return Tween::To(
        camera, [camera] { return camera->OrthographicSize(); }, [camera](float size) { camera->SetOrthographicSize(size); }, endValue,
        duration)
        .SetLink(&camera->Owner());
}

Tween TweenExtensions::DOFollow(Ref<VirtualCamera> camera, Ref<Object> follow, float duration) {
    followTargets[camera] = follow;
    // A camera that still followed something would work against the glide.
    camera->SetTarget(nullptr);
    // The zero offset ends right at the target in X and Y, while the camera keeps its own Z.
    auto tween = TransformExtensions::DOMoveInTargetLocalSpace(camera->Owner(), follow, {}, duration, {.Z = false});
    // Somebody may have given it a target before the glide begins.
    tween.OnStart({camera, [camera] { camera->SetTarget(nullptr); }});
    tween.OnComplete({camera, [camera, follow] {
                          camera->ForgetPrevious();
                          camera->SetTarget(follow);
                          // Erased after the target is set, so it can be found in one place or the
                          // other throughout the handover.
                          followTargets.erase(camera);
                      }});
    return tween;
}

Ref<Object> TweenExtensions::GetFutureFollowTarget(Ref<VirtualCamera> camera) {
    const auto found = followTargets.find(camera);
    return found != followTargets.end() ? found->second : Ref<Object>();
}

}
