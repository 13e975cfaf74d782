#pragma once
#include "game/presentation/rig/AddressableRigPart.h"
#include "game/util/LoadTurns.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
}

namespace Rig {

// A piece of clothing: a picture on the rig that changes.
class ClothingPieceRenderer : public AddressableRigPart {
public:
    Engine::Ref<Engine::SpriteRenderer> Renderer() const { return _renderer; }
    void SetAlpha(float alpha) override;
    Engine::Task<> LoadAssetReference(Reference assetReference, bool enableAfterLoad) override;
    Engine::Task<> UnloadAsset(bool hide) override;

protected:
    void OnBuilt() override;

private:
    Engine::Ref<Engine::SpriteRenderer> _renderer;  // left out: the one beside it
    ::Util::LoadTurns _loads;
    int _change = 0;  // grows with whatever is put on or taken off

    REFLECTED
};

}
