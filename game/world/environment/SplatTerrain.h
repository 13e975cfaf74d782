#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/scene/AssetStore.h"
#include "game/world/environment/SplatMapPixelData.h"

#include <vector>

namespace Engine {
class Material;
class MeshRenderer;
class SortingGroup;
class Texture;
}
namespace Util {
class TextureArrayScriptableObject;
}

namespace World {

// One of the textures that a terrain blends.
struct TextureData {
    Engine::AssetReference TextureReference, SpecularReference;
    Engine::Vector2 Tiling{1, 1}, Offset, Movement;

    bool HasSameTextures(const TextureData& other) const {
        return TextureReference == other.TextureReference && SpecularReference == other.SpecularReference;
    }

    REFLECTED
};

// Painted ground: a mesh whose shader blends up to twelve textures by the weights of three splat maps. The maps are in memory only
// between SetupMaterial and CleanupMaterial; a TerrainLoader calls them.
class SplatTerrain : public Engine::Component {
public:
    void SetupMaterial();
    void CleanupMaterial();

    // Where a map isn't loaded nothing weighs anything.
    SplatMapPixelData GetSplatDataAtUV(float u, float v) const;
    const Engine::Asset<Engine::Texture>& GetSplatmap(int index) const;  // from 0; none for others
    const std::vector<TextureData>& GetTextureData() const { return _textures; }
    // A copy that this terrain alone has; none without a mesh.
    Engine::Material* Material() const;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void Load(const Engine::AssetReference& reference, Engine::Asset<Engine::Texture>& texture, const char* property);
    void Store(Engine::Asset<Engine::Texture>& texture, const char* property, Engine::Asset<Engine::Texture> loaded);

    Engine::Ref<Engine::SortingGroup> _sortingGroup;
    Engine::Ref<Engine::MeshRenderer> _meshRenderer;
    Engine::Asset<::Util::TextureArrayScriptableObject> _textureArray;
    std::vector<TextureData> _textures = std::vector<TextureData>(8);
    Engine::AssetReference _reflectionAsset;
    Engine::Vector2 _reflectionTiling{1, 1}, _reflectionOffset, _reflectionMovement;
    Engine::Color _reflectionColor;
    float _specularPower = 255, _specularIntensity = 4, _cameraInfluence = 0.004f;
    Engine::AssetReference _splatMapAsset, _splatMapAsset2, _splatMapAsset3, _clearTextureReference;

    Engine::Asset<Engine::Texture> _reflection, _splatMap, _splatMap2, _splatMap3;
    std::vector<Engine::AssetRequest> _loadedHandles;
    bool _isBeingDestroyed = false;

    REFLECTED
};

// Loads a terrain while somebody stands in the trigger beside it.
class TerrainLoader : public Engine::Component {
protected:
    void OnTriggerEnter(Engine::Ref<Engine::Collider> other) override;
    void OnTriggerExit(Engine::Ref<Engine::Collider> other) override;

private:
    Engine::Ref<SplatTerrain> _splatTerrain;

    REFLECTED
};

}
