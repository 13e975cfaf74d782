#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/scene/AssetStore.h"

#include <vector>

namespace Engine {
class Texture;
}

namespace Util {

// The grounds of the terrain, as one texture of many layers.
class TextureArrayScriptableObject : public Engine::AssetObject {
public:
    // The layer of a texture; -1 for one that isn't in it.
    int GetIndex(const Engine::AssetReference& texture) const;
    const Engine::Asset<Engine::Texture>& TextureArray() const { return _textureArray; }

private:
    std::vector<Engine::AssetReference> _textures;  // in the order of the layers
    Engine::Asset<Engine::Texture> _textureArray;

    REFLECTED
};

}
