#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Task.h"
#include "engine/scene/AssetStore.h"

#include <optional>

namespace Rig {

// A piece of a person's rig that can be shown, hidden, faded, and given another picture: clothes, hair, a nose, what he holds.
class AddressableRigPart : public Engine::Component {
public:
    using Reference = std::optional<Engine::AssetReference>;

    bool ActiveSelf() const { return Owner().IsActive(); }
    // These do nothing once the part is gone.
    void SetActive(bool isActive);
    void Show() { SetActive(true); }
    void Hide();

    virtual void SetAlpha(float alpha) = 0;
    // One load at a time; of those that wait meanwhile only the newest is made. None takes away what is there. Art that can't be had is
    // reported, and the part hidden.
    virtual Engine::Task<> LoadAssetReference(Reference assetReference, bool enableAfterLoad) = 0;
    // What is there goes as soon as something else has come, at the latest after a second.
    virtual Engine::Task<> UnloadAsset(bool hide) = 0;

protected:
    virtual void OnAssetLoaded() {}

    int lastHiddenDuringFrame = 0;

    REFLECTED
};

}
