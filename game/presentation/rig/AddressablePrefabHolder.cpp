/*
 * Loads a template for a place on the rig and swaps it for the one that hangs there. A load takes
 * its turn from _loads, requests the asset, waits for a DressingTurn and then makes the instance,
 * which SetVisual and OnAssetLoaded hand to the subclass. The previous instance stays in a local
 * variable until its successor is in place.
 */
#include "game/presentation/rig/AddressablePrefabHolder.h"

#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"

REFLECT(Rig::PrefabHolder, Rig::AddressableRigPart)
END

namespace Rig {

// A crowd that comes into view is dressed over several frames.
class DressingTurn final : public Engine::WaitCondition {
public:
    // The counters are static, so all holders share 24 turns per frame, and the first call in a
    // new frame starts again from zero. If 60 wait and each asks once a frame, 24, 24 and 12 get
    // through.
    bool IsOver() override {
        constexpr int PerFrame = 24;
        static int frame = -1, made = 0;
        if (std::exchange(frame, Engine::Time::FrameNumber()) != Engine::Time::FrameNumber()) made = 0;
        return ++made <= PerFrame;
    }
};

Engine::Ref<Engine::Object> PrefabHolder::MakeInstance(const Engine::Asset<Engine::Template>& original) const {
    // Fits looks at the prototype, so a template of the wrong kind is turned down before anything
    // is made of it.
    return original && Fits(original->Prototype()) ? Engine::Instantiate(original, &Owner()) : nullptr;
}

Engine::Task<> PrefabHolder::LoadAssetReference(Reference assetReference, bool enableAfterLoad) {
    const auto turn = co_await _loads.Take();
    if (!turn || !Lives()) co_return;
    if (!assetReference || !assetReference->IsValid()) {
        UnloadAsset(true);
        co_return;
    }
    if (enableAfterLoad) Show();
    else Hide();
    const auto request = assetReference->Request<Engine::Template>();
    co_await request;
    co_await DressingTurn();
    // The holder may have gone during the waits.
    if (!Lives()) co_return;
    // If nothing could be made, _instance is now null: the part is hidden below, and the old
    // instance still goes.
    const auto before = std::exchange(_instance, MakeInstance(request.Result()));
    SetVisual(_instance);
    if (_instance) OnAssetLoaded();
    else
        Engine::Errors::Report(
            Engine::ArgumentError("\"" + assetReference->RuntimeKey() + "\" can't be shown"), Engine::PlaceOf(*this, "LoadAssetReference"));
    if (enableAfterLoad && _instance) Show();
    else Hide();
    if (!before) co_return;
    before->SetActive(false);
    before->Destroy();
}

Engine::Task<> PrefabHolder::UnloadAsset(bool hide) {
    if (hide) Hide();
    const auto before = std::exchange(_instance, nullptr);
    SetVisual(nullptr);
    // What is still seen makes way for the next one.
    for (const double end = Engine::Time::UnscaledNow() + 1; !hide && !_instance && Lives() && Engine::Time::UnscaledNow() < end;)
        co_await Engine::NextFrame();
    // Held only by this local variable by now, so it is destroyed even if the holder died
    // meanwhile.
    if (before) before->Destroy();
}

void PrefabHolder::OnAssetLoaded() { _instance->SetLayerWithDescendants(Owner().Layer()); }

}
