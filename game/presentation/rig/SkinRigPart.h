#pragma once
#include "game/presentation/rig/AddressableRigPart.h"

namespace Engine {
class Renderer;
}

namespace Rig {

// A part of the body: its picture stays, its colour is that of the skin.
class SkinRigPart : public AddressableRigPart {
public:
    Engine::Ref<Engine::Renderer> Renderer() const { return _renderer; }
    void SetSkinColor(const Engine::Color& color);
    void SetAlpha(float alpha) override;
    Engine::Task<> LoadAssetReference(Reference, bool) override { return {}; }
    Engine::Task<> UnloadAsset(bool) override { return {}; }

protected:
    void OnBuilt() override;

private:
    Engine::Ref<Engine::Renderer> _renderer;  // left out: the one beside it

    REFLECTED
};

}
